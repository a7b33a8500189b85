#include "src/ui/scroll/list/ui_dynamic_scroll_view_click_event_listener.h"

#include "engine/scene/scene_object.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/scroll/scroll_errors.h"

using tessel::PointerKind;

UIDynamicScrollViewClickEventListener* UIDynamicScrollViewClickEventListener::Get(tessel::SceneObject& obj)
{
    return &GameObjectHelper::GetOrAdd<UIDynamicScrollViewClickEventListener>(obj);
}

unsigned UIDynamicScrollViewClickEventListener::PointerKinds() const
{
    return PointerKind::Click | PointerKind::Down | PointerKind::Up;
}

void UIDynamicScrollViewClickEventListener::OnPointer(PointerKind kind, const tessel::PointerData& event)
{
    if (kind == PointerKind::Click)
        return Notify(*this, event->m_ClickCount == 2 ? mDoubleClickedHandler : mClickedHandler, GetOwner());
    mIsPressed = kind == PointerKind::Down;
    Notify(*this, mIsPressed ? mOnPointerDownHandler : mOnPointerUpHandler, GetOwner());
}
