/*
 * Switches toggles on and off and keeps at most one of a group on. A click or a script ends in
 * SetOn, which has the group switch the others off; their own SetOn(false) goes no further into
 * the group. SetGroup keeps the list of members, and joining or being enabled settles a group in
 * which several are on.
 */
#include "engine/ui/widgets/toggle.h"

namespace tessel {

Toggle* ToggleGroup::GetActive() const
{
    for (auto member = m_Members.rbegin(); member != m_Members.rend(); ++member) // the latest, should more be on
        if (*member && (*member)->GetOn())
            return member->Get();
    return nullptr;
}

void ToggleGroup::SwitchAllOff()
{
    SwitchOffBut(nullptr);
}

void ToggleGroup::SwitchOffBut(const Toggle* kept)
{
    for (const Ref<Toggle>& member : std::vector(m_Members)) // their handlers may change the group
        if (member && member.Get() != kept)
            member->SetOn(false);
}

void Toggle::SetOn(bool on)
{
    if (std::exchange(m_On, on) == on)
        return;
    ShowMark();
    // m_On is already set, so handlers of the others find this toggle as the active one.
    if (on && m_Group)
        m_Group->SwitchOffBut(this);
    if (m_On == on) // else a handler has turned it back, and has told of that
        m_OnChanged(on);
}

void Toggle::SetGroup(ToggleGroup* group)
{
    // Members that no longer exist are dropped along with this one.
    if (m_Group)
        std::erase_if(m_Group->m_Members, [&](const Ref<Toggle>& member) { return !member || member.Get() == this; });
    m_Group = group;
    if (m_Group)
        m_Group->m_Members.emplace_back(this);
    if (IsRunning()) // a clone is not whole yet
        KeepOneOn();
}

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    ShowMark();
    KeepOneOn();
}

void Toggle::OnInput(PointerKind kind, const PointerData&)
{
    // In a group that must keep a choice, a click on the toggle that is on does nothing.
    if (kind == PointerKind::Click && !(m_On && m_Group && !m_Group->GetAllowNone()))
        SetOn(!m_On);
}

void Toggle::ShowMark()
{
    if (m_Mark)
        m_Mark->SetEnabled(m_On);
}

void Toggle::KeepOneOn()
{
    // The latest member that is on stays, which need not be this one.
    if (m_On && m_Group)
        m_Group->SwitchOffBut(m_Group->GetActive());
}

void DescribeToggle()
{
    Describe<ToggleGroup, Component>("ToggleGroup")
        .Stored("AllowNone", &ToggleGroup::GetAllowNone, &ToggleGroup::SetAllowNone)
        .Property("Active", &ToggleGroup::GetActive)
        .Method("SwitchAllOff", &ToggleGroup::SwitchAllOff);
    Describe<Toggle, Selectable>("Toggle")
        .Stored("On", &Toggle::GetOn, &Toggle::SetOn)
        .Stored("Mark", &Toggle::GetMark, &Toggle::SetMark)
        .Stored("Group", &Toggle::GetGroup, &Toggle::SetGroup)
        .Data("OnChanged", &Toggle::m_OnChanged);
}

} // namespace tessel
