// Rectangles that take the size their content asks for.
#pragma once
#include "engine/ui/layout_queue.h"

namespace tessel {

// Asks for a size in place of the other components of its object.
class LayoutElement : public Component, public ILayoutElement {
    PROPERTY(float, PreferredWidth, -1) // negative: no wish
    PROPERTY(float, PreferredHeight, -1)

public:
    Vec2 GetPreferredSize() const override { return {m_PreferredWidth, m_PreferredHeight}; }
};

enum class FitMode { Free, Preferred };

// Gives its rectangle the preferred size of the text, layout or layout element beside it, in every frame.
class ContentFitter : public Component, public ILayoutElement {
    PROPERTY(FitMode, Horizontal, FitMode::Free)
    PROPERTY(FitMode, Vertical, FitMode::Free)

public:
    void Apply(); // now

    void OnEnable() override { LayoutQueue::Keep(this); }
    void Rebuild(LayoutStage stage) override;

private:
    void Fit(int axis);
};

void DescribeContentFitter();

} // namespace tessel
