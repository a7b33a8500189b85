/*
 * Keeps the state of a selectable entry and switches its collider and handlers to match. Clicks
 * are passed on with the item's index for a group to act on, while presses move it between normal
 * and press. In a template, touching the collider and checking for one wait until OnCreate.
 */
#include "src/ui/widgets/selection/ui_select_item.h"

#include "engine/scene/collider.h"
#include "engine/scene/scene_object.h"

const char* UISelectItem::StateConvStr::Conv(State state)
{
    constexpr const char* names[] = {"normal", "press", "selected"};
    // The names stand in the order of the enum, so 2 gives "selected"; 3 and values out of range
    // give "disable".
    return state >= normal && state < disable ? names[state] : "disable";
}

void UISelectItem::SetState(State stateValue)
{
    InitOnce();
    // A disabled item leaves that state through normal or press only, and disabling it twice tells
    // nobody.
    if (mState == disable && (stateValue == selected || stateValue == disable))
        return;
    switch (stateValue) {
    case normal:
        SwitchCollider(true);
        OnSelecedHandler(false);
        break;
    case press:
        OnPressHandler();
        break;
    case selected:
        if (disableWhenSelected)
            SwitchCollider(false);
        OnSelecedHandler(true);
        break;
    case disable:
        if (disableWhenDisable)
            SwitchCollider(false);
        OnDisableHandler();
        break;
    }
    // The virtual handlers above still see the old state, onStateChange the new one.
    mState = stateValue;
    // A state set after the index cancels the check that OnCreate would make.
    m_CheckIsDue = false;
    if (onStateChange)
        onStateChange(stateValue);
}

void UISelectItem::SetItemIndex(int32_t index)
{
    mItemIndex = index;
    m_CheckIsDue = !GetOwner()->IsInScene(); // a template fills its fields in any order
    if (isColliderItem && !m_CheckIsDue)
        CheckState();
    InitOnce();
}

void UISelectItem::CheckState()
{
    const auto* collider = GetOwner()->Get<tessel::Collider>();
    // A missing collider counts like one that is off; pressed and selected items are left as they
    // are.
    if (mState == normal && !(collider && collider->GetEnabled()))
        SetState(disable);
}

void UISelectItem::OnPointerClick(const tessel::PointerData&)
{
    if (!isColliderItem)
        return;
    InitOnce();
    if (selectItemHandler)
        selectItemHandler(mItemIndex);
}

void UISelectItem::OnPress(bool isPressed)
{
    // A release acts on a pressed item only, so one that was selected meanwhile stays selected.
    if (isColliderItem && mState == (isPressed ? normal : press))
        SetState(isPressed ? press : normal);
}

void UISelectItem::OnPointer(tessel::PointerKind kind, const tessel::PointerData& event)
{
    if (kind == tessel::PointerKind::Click)
        OnPointerClick(event);
}

void UISelectItem::OnCloned(tessel::Component& copy, tessel::CopyMap&) const
{
    auto& twin = static_cast<UISelectItem&>(copy);
    twin.mItemIndex = mItemIndex;
    twin.mState = mState;
    twin.m_CheckIsDue = m_CheckIsDue;
}

void UISelectItem::OnCreate()
{
    if (m_CheckIsDue && isColliderItem)
        CheckState();
    // Done without SetState, so a state that came with the template sets off neither the handlers
    // nor onStateChange.
    if ((mState == selected && disableWhenSelected) || (mState == disable && disableWhenDisable))
        SwitchCollider(false); // its template has only stored the state
}

void UISelectItem::OnDestroy()
{
    selectItemHandler = nullptr;
    onStateChange = nullptr;
}

void UISelectItem::InitOnce()
{
    // The flag is set before OnInit runs, so an OnInit that sets the state does not start it
    // again.
    if (!std::exchange(mInit, true))
        OnInit();
}

void UISelectItem::SwitchCollider(bool on)
{
    if (auto* collider = GetOwner()->IsInScene() ? GetOwner()->Get<tessel::Collider>() : nullptr)
        collider->SetEnabled(on);
}

void DescribeSelectItem()
{
    using I = UISelectItem;
    tessel::Describe<I::State>("UISelectItem.State")
        .Constant("normal", I::normal)
        .Constant("press", I::press)
        .Constant("selected", I::selected)
        .Constant("disable", I::disable);
    // The two statics hand a script's function straight back, so scripts can wrap it in the
    // delegate's name.
    tessel::Describe<I, tessel::Component>("UISelectItem")
        .Data("selectItemHandler", &I::selectItemHandler)
        .Data("onStateChange", &I::onStateChange)
        .Data("disableWhenSelected", &I::disableWhenSelected)
        .Data("disableWhenDisable", &I::disableWhenDisable)
        .Data("isColliderItem", &I::isColliderItem)
        .Property("state", &I::state, &I::SetState)
        .Property("itemIndex", &I::itemIndex, &I::SetItemIndex)
        .Static(
            "OnStateChange", +[](I::OnStateChange function) { return function; })
        .Static(
            "OnSelectItemTriggerHandler", +[](I::OnSelectItemTriggerHandler function) { return function; })
        .Method("OnPointerClick", &I::OnPointerClick)
        .Method("OnPress", &I::OnPress);
}
