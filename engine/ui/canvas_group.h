// Fades or switches off all that lies on its object and below it. Groups inside each other add up.
#pragma once
#include "engine/ui/canvas.h"

namespace tessel {

class CanvasGroup : public Component, public IHitFilter {
    PROPERTY(float, Alpha, 1)
    PROPERTY(bool, Interactable, true) // false: widgets are hit, but do not answer
    PROPERTY(bool, TakesHits, true)

public:
    // What the running groups on an object and above it make of it.
    static float AlphaOf(const Transform& at);
    static bool IsInteractable(const Transform& at);

    bool IsHitValid(Vec2, Camera*) override { return m_TakesHits; }
};

void DescribeCanvasGroup();

} // namespace tessel
