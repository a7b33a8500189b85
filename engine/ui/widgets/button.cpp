#include "engine/ui/widgets/button.h"

namespace tessel {

void Button::OnInput(PointerKind kind, const PointerData&)
{
    if (kind == PointerKind::Click)
        m_OnClick();
}

void DescribeButton()
{
    Describe<Button, Selectable>("Button").Data("OnClick", &Button::m_OnClick);
}

} // namespace tessel
