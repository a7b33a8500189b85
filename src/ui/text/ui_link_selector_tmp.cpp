/*
 * Passes clicks on the links of a UILocalizedTMP on the same object to a single callback. OnStart
 * finds that label, and a click asks its LinkAt for the link under the pointer, seen through the
 * root canvas's camera. Without a label, a link at that point or a callback, the click does
 * nothing.
 */
#include "src/ui/text/ui_link_selector_tmp.h"

#include "engine/device/input.h"
#include "engine/scene/component_faults.h"

using namespace tessel;

void UILinkSelectorTMP::OnStart()
{
    m_TargetTMP = GetOwner()->Get<UILocalizedTMP>();
    if (!m_TargetTMP)
        LogFault(*this, "needs a UILocalizedTMP");
}

void UILinkSelectorTMP::OnPointerClick(const PointerData&)
{
    Canvas* canvas = m_TargetTMP ? m_TargetTMP->GetCanvas() : nullptr;
    Camera* camera = canvas ? canvas->GetRoot()->GetWorldCamera() : nullptr; // a window gets its depth while it shows
    const auto id = m_TargetTMP ? m_TargetTMP->LinkAt(Input::GetMousePosition(), camera) : std::nullopt;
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
