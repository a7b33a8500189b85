#include "src/ui/text/ui_link_selector_tmp.h"

#include "engine/device/input.h"
#include "engine/scene/component_faults.h"

using namespace tessel;

void UILinkSelectorTMP::OnStart()
{
    m_TargetTMP = GetOwner()->Get<UILocalizedTMP>();
    if (!m_TargetTMP)
        return LogFault(*this, "needs a UILocalizedTMP");
    if (Canvas* canvas = m_TargetTMP->GetCanvas())
        m_UICamera = canvas->GetRoot()->GetWorldCamera();
}

void UILinkSelectorTMP::OnPointerClick(const PointerData&)
{
    const auto id = m_TargetTMP ? m_TargetTMP->LinkAt(Input::GetMousePosition(), m_UICamera.Get()) : std::nullopt;
    if (id && m_LinkSelectHandler)
        m_LinkSelectHandler(*id);
}

void DescribeUILinkSelectorTMP()
{
    Describe<UILinkSelectorTMP, Component>("UILinkSelectorTMP")
        .Static(
            "OnLinkSelect", +[](UILinkSelectorTMP::OnLinkSelect function) { return function; })
        .Method("SetLinkSelectCallback", &UILinkSelectorTMP::SetLinkSelectCallback, Defaults(nullptr))
        .Method("OnPointerClick", &UILinkSelectorTMP::OnPointerClick, Defaults(nullptr));
}
