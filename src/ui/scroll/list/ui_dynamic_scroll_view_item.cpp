#include "src/ui/scroll/list/ui_dynamic_scroll_view_item.h"

#include "engine/ui/canvas_group.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include <cmath>

tessel::UiTransform* UIDynamicScrollViewItem::CachedRectTransform() const
{
    if (!mCachedRectTransform)
        mCachedRectTransform = GetOwner()->Get<tessel::UiTransform>();
    return mCachedRectTransform.Get();
}

tessel::CanvasGroup* UIDynamicScrollViewItem::CachedCanvasGroup() const
{
    if (!mCachedCanvasGroup)
        mCachedCanvasGroup = GetOwner()->Get<tessel::CanvasGroup>();
    return mCachedCanvasGroup.Get();
}

float UIDynamicScrollViewItem::SizeOn(int axis) const
{
    const tessel::UiTransform* rect = CachedRectTransform();
    if (!rect)
        return 0;
    const bool stretched = rect->GetAnchorMin()[axis] != rect->GetAnchorMax()[axis]; // else no walk is needed
    const float size = stretched ? rect->GetSize()[axis] : rect->GetSizeDelta()[axis];
    return std::isfinite(size) ? size : 0;
}

float UIDynamicScrollViewItem::Gap() const
{
    return std::isfinite(Padding) ? Padding : 0;
}

float UIDynamicScrollViewItem::ItemSize() const
{
    return SizeOn(ParentListView && ParentListView->IsVertList() ? 1 : 0);
}

float UIDynamicScrollViewItem::Edge(int axis, bool greater) const
{
    if (!ParentListView)
        return 0;
    const ListDirection direction = ListDirection::Of(ParentListView->ArrangeType());
    if (direction.m_Axis != axis)
        return 0;
    const bool trailing = greater == (direction.m_Sign > 0);
    return GetTransform()->GetLocalPosition()[axis] + (trailing ? direction.m_Sign * SizeOn(axis) : 0);
}

void UIDynamicScrollViewItem::OnDying()
{
    if (m_ShownIn)
        m_ShownIn->OnItemDying();
    Component::OnDying();
}

void DescribeListItem()
{
    using I = UIDynamicScrollViewItem;
    tessel::Describe<I, tessel::Component>("UIDynamicScrollViewItem")
        .Data("ItemIndex", &I::ItemIndex)
        .Data("ItemId", &I::ItemId)
        .Data("ParentListView", &I::ParentListView)
        .Data("IsInitHandlerCalled", &I::IsInitHandlerCalled)
        .Data("ItemPrefabName", &I::ItemPrefabName)
        .Data("Padding", &I::Padding)
        .Data("DistanceWithViewPortSnapCenter", &I::DistanceWithViewPortSnapCenter)
        .Data("ItemCreatedCheckFrameCount", &I::ItemCreatedCheckFrameCount)
        .Data("StartPosOffset", &I::StartPosOffset)
        .Data("UserObjectData", &I::UserObjectData)
        .Data("UserIntData1", &I::UserIntData1)
        .Data("UserIntData2", &I::UserIntData2)
        .Data("UserStringData1", &I::UserStringData1)
        .Data("UserStringData2", &I::UserStringData2)
        .Property("CachedRectTransform", &I::CachedRectTransform)
        .Property("CachedCanvasGroup", &I::CachedCanvasGroup)
        .Property("ItemSize", &I::ItemSize)
        .Property("ItemSizeWithPadding", &I::ItemSizeWithPadding)
        .Property("TopY", &I::TopY)
        .Property("BottomY", &I::BottomY)
        .Property("LeftX", &I::LeftX)
        .Property("RightX", &I::RightX);
}
