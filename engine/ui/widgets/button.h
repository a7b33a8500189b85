// Tells of its clicks.
#pragma once
#include "engine/ui/template_listener.h"
#include "engine/ui/widgets/selectable.h"

namespace tessel {

// A Selectable with two lists of listeners for one click: m_OnClick is served first, then
// m_OnClickCB in its order.
class Button : public Selectable {
public:
    Event<> m_OnClick;
    std::vector<TemplateListener> m_OnClickCB;

protected:
    void OnInput(PointerKind kind, const PointerData&) override;
};

void DescribeButton();

} // namespace tessel
