// Tells of its clicks.
#pragma once
#include "engine/ui/widgets/selectable.h"

namespace tessel {

class Button : public Selectable {
public:
    Event<> m_OnClick;

protected:
    void OnInput(PointerKind kind, const PointerData&) override;
};

void DescribeButton();

} // namespace tessel
