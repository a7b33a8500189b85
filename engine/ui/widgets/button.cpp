/*
 * Passes a click on to the button's listeners and describes both lists of them.
 */
#include "engine/ui/widgets/button.h"

namespace tessel {

void Button::OnInput(PointerKind kind, const PointerData&)
{
    if (kind != PointerKind::Click)
        return;
    // The loop runs over this copy and touches no member after m_OnClick.
    const auto listeners = m_OnClickCB; // a handler may end the button
    m_OnClick();
    for (const TemplateListener& listener : listeners)
        listener.Call();
}

void DescribeButton()
{
    Describe<Button, Selectable>("Button").Data("OnClick", &Button::m_OnClick).Data("OnClickCB", &Button::m_OnClickCB);
}

} // namespace tessel
