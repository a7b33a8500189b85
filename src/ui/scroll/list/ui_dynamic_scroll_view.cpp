#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include "src/base/log/log_wrapper.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_click_event_listener.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

using tessel::PointerData;
using tessel::UiTransform;
using tessel::Vec3;

namespace {

constexpr const char* kMissingTemplate = "an entry of mItemPrefabDataList has no template object";

void AnchorAtStart(UiTransform& rect, const ListDirection& direction)
{
    rect.SetAnchorMin(direction.AtStart(rect.GetAnchorMin()));
    rect.SetAnchorMax(direction.AtStart(rect.GetAnchorMax()));
    rect.SetPivot(direction.AtStart(rect.GetPivot()));
}

tessel::Rect WorldRectOf(const UiTransform& rect)
{
    const auto corners = rect.GetWorldCorners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

bool IsFinite(const UIDynamicScrollViewInitParam& p)
{
    return std::isfinite(p.mDistanceForRecycle0 + p.mDistanceForNew0 + p.mDistanceForRecycle1 + p.mDistanceForNew1 +
                         p.mSmoothDumpRate + p.mSnapFinishThreshold + p.mItemDefaultWithPaddingSize);
}

} // namespace

std::shared_ptr<UIDynamicScrollViewInitParam> UIDynamicScrollViewInitParam::CopyDefaultInitParam()
{
    return std::make_shared<UIDynamicScrollViewInitParam>();
}

void UIDynamicScrollView::InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                                       std::optional<InitParam> initParam)
{
    if (!onGetItemByIndex)
        RefuseCall(*this, "InitListView needs an item handler");
    if (initParam && !IsFinite(*initParam))
        RefuseCall(*this, "a value of the init record is not a finite number");
    m_Param = initParam.value_or(m_Param);
    auto* scrollRect = GetOwner()->Get<tessel::ScrollRect>();
    if (!scrollRect)
        return LogFault(*this, "cannot be set up, the object has no ScrollRect");
    if (!scrollRect->GetContent() || !scrollRect->GetView())
        return LogFault(*this, "cannot be set up, its ScrollRect needs a content and a viewport");
    if (m_Param.mDistanceForRecycle0 <= m_Param.mDistanceForNew0)
        tessel::Log::Error("mDistanceForRecycle0 should be bigger than mDistanceForNew0");
    if (m_Param.mDistanceForRecycle1 <= m_Param.mDistanceForNew1)
        tessel::Log::Error("mDistanceForRecycle1 should be bigger than mDistanceForNew1");

    ClearSnapData();
    mItemPosMgr = UIDynamicScrollViewItemPosMgr(std::max(m_Param.mItemDefaultWithPaddingSize, 0.0f));
    ResizePositions(); // a second set-up may come with the count that the list has
    m_Direction = ListDirection::Of(mArrangeType);
    mScrollRect = scrollRect;
    SetUpScrollRect();
    SetUpPools();
    mOnGetItemByIndex = std::move(onGetItemByIndex);
    if (std::exchange(mListViewInited, true))
        tessel::Log::Error("UIDynamicScrollView.InitListView method can be called only once.");
    ResetListView();
    SetListItemCount(itemTotalCount, true);
}

void UIDynamicScrollView::SetUpScrollRect()
{
    tessel::ScrollRect& scroll = *mScrollRect;
    mContainerTrans = scroll.GetContent();
    mViewPortRectTransform = scroll.GetView();
    if (scroll.GetHorizontalBar() && scroll.GetHorizontalBarMode() == tessel::BarMode::HideAndWiden)
        LogFault(*this, "the horizontal scroll bar may not have the mode HideAndWiden");
    if (scroll.GetVerticalBar() && scroll.GetVerticalBarMode() == tessel::BarMode::HideAndWiden)
        LogFault(*this, "the vertical scroll bar may not have the mode HideAndWiden");
    const bool vertical = m_Direction.m_Axis == 1;
    scroll.SetHorizontal(int32_t(mArrangeType) > 1);
    scroll.SetVertical(vertical);

    mScrollBarClickEventListener = nullptr;
    if (tessel::Scrollbar* bar = vertical ? scroll.GetVerticalBar() : scroll.GetHorizontalBar()) {
        mScrollBarClickEventListener = UIDynamicScrollViewClickEventListener::Get(*bar->GetOwner());
        mScrollBarClickEventListener->SetPointerDownHandler({this, &UIDynamicScrollView::OnScrollBarDown});
        mScrollBarClickEventListener->SetPointerUpHandler({this, &UIDynamicScrollView::OnScrollBarUp});
    }
    mViewPortRectTransform->SetPivot(m_Direction.AtStart(mViewPortRectTransform->GetPivot()));
    AnchorAtStart(*mContainerTrans, m_Direction);
}

void UIDynamicScrollView::SetUpPools()
{
    for (int i = 0; i < mItemPrefabDataList.Count(); ++i) { // new items run their scripts
        const ItemPrefabConfData entry = *mItemPrefabDataList.Get(i);
        if (!entry.mItemPrefab) {
            LogFault(*this, kMissingTemplate);
        } else if (mItemPoolDict.contains(entry.mItemPrefab->GetName())) {
            LogFault(*this, "a template named \"" + entry.mItemPrefab->GetName() + "\" exists already");
        } else if (FitTemplate(*entry.mItemPrefab)) {
            mItemPoolList.push_back(&mItemPoolDict[entry.mItemPrefab->GetName()]);
            mItemPoolList.back()->Init(entry, mContainerTrans.Get());
        }
    }
}

bool UIDynamicScrollView::FitTemplate(tessel::SceneObject& prefab) const
{
    auto* rect = prefab.Get<UiTransform>();
    if (!rect) {
        LogFault(*this, "the template \"" + prefab.GetName() + "\" has no UiTransform");
        return false;
    }
    AnchorAtStart(*rect, m_Direction);
    if (!prefab.Get<Item>())
        prefab.Add<Item>();
    return true;
}

void UIDynamicScrollView::ResetListView()
{
    PrepareOrRefuse();
    ReadViewPort();
    mContainerTrans->SetLocalPosition(Vec3(0));
    ForceSnapUpdateCheck();
}

std::shared_ptr<ItemPrefabConfData> UIDynamicScrollView::GetItemPrefabConfData(const std::string& prefabName) const
{
    for (int i = 0; i < mItemPrefabDataList.Count(); ++i) {
        const auto entry = mItemPrefabDataList.Get(i);
        if (!entry->mItemPrefab)
            LogFault(*this, kMissingTemplate);
        else if (entry->mItemPrefab->GetName() == prefabName)
            return entry.Share();
    }
    return nullptr;
}

void UIDynamicScrollView::OnItemPrefabChanged(const std::string& prefabName)
{
    PrepareOrRefuse();
    const auto entry = GetItemPrefabConfData(prefabName);
    const auto pool = mItemPoolDict.find(prefabName);
    if (!entry || pool == mItemPoolDict.end() || !FitTemplate(*entry->mItemPrefab))
        return;
    const Item* first = GetShownItemByIndex(0);
    const int32_t index = first ? first->ItemIndex : -1;
    const Vec3 position = first ? first->GetTransform()->GetLocalPosition() : Vec3(0);
    RecycleAllItem();
    ClearAllTmpRecycledItem();
    pool->second.DestroyAllItem();
    if (entry->mItemPrefab)
        pool->second.Init(*entry, mContainerTrans.Get());
    if (index >= 0 && IsSetUp())
        RefreshAllShownItemWithFirstIndexAndPos(index, position);
}

void UIDynamicScrollView::SetSupportScrollBar(bool support)
{
    mSupportScrollBar = support;
    ResizePositions();
}

tessel::Rect UIDynamicScrollView::ViewPortRect() const
{
    return mViewPortRectTransform ? mViewPortRectTransform->GetLocalRect() : tessel::Rect();
}

void UIDynamicScrollView::ReadViewPort(int32_t)
{
    if (!mViewPortRectTransform)
        return;
    const auto corners = mViewPortRectTransform->GetLocalCorners();
    m_ViewPortSpan = m_Direction.SpanOf(corners[0], corners[2]);
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByItemIndex(int32_t itemIndex) const
{
    const auto known = std::ranges::find_if(mItemList, [](const auto& item) { return bool(item); }); // past holes
    if (known == mItemList.end())
        return nullptr;
    const int64_t place = int64_t(itemIndex) - (*known)->ItemIndex + (known - mItemList.begin());
    return place >= 0 && place < ShownItemCount() ? mItemList[size_t(place)].Get() : nullptr;
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByIndex(int32_t index) const
{
    return index >= 0 && index < ShownItemCount() ? mItemList[size_t(index)].Get() : nullptr;
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByIndexWithoutCheck(int32_t index) const
{
    if (index < 0 || index >= ShownItemCount())
        RefuseCall(*this, "no item is shown at place " + std::to_string(index) + ", there are " +
                              std::to_string(ShownItemCount()));
    return GetShownItemByIndex(index);
}

int32_t UIDynamicScrollView::GetIndexInShownItemList(Item* item) const
{
    const auto found = std::ranges::find(mItemList, item, &tessel::Ref<Item>::Get);
    return item && found != mItemList.end() ? int32_t(found - mItemList.begin()) : -1;
}

void UIDynamicScrollView::DoActionForEachShownItem(const ItemAction& action, const tessel::Value& param) const
{
    const int32_t count = ShownItemCount(); // an action that makes the list grow does not keep this going
    for (int32_t i = 0; i < count && action; ++i)
        if (Item* item = GetShownItemByIndex(i))
            action(item, param);
}

Vec3 UIDynamicScrollView::GetItemCornerPosInViewPort(Item* item, ItemCornerEnum corner) const
{
    if (!item || !IsSetUp() || unsigned(corner) >= 4)
        RefuseCall(*this, "GetItemCornerPosInViewPort needs a list that is set up, an item and one of its corners");
    return tessel::CornersOf(tessel::PlaceWithin(*mViewPortRectTransform, *item->GetTransform()))[size_t(corner)];
}

ListSpan UIDynamicScrollView::SpanInViewPort(const Item& item) const
{
    tessel::Placement place = tessel::PlaceWithin(*mViewPortRectTransform, *item.GetTransform());
    place.m_Size = {item.SizeOn(0), item.SizeOn(1)};
    const auto corners = tessel::CornersOf(place);
    return m_Direction.SpanOf(corners[0], corners[2]);
}

bool UIDynamicScrollView::CheckAtLast() const
{
    const Item* last = IsSetUp() && mItemTotalCount > 0 ? GetShownItemByItemIndex(mItemTotalCount - 1) : nullptr;
    if (!last)
        return false;
    if (!ListDirection::IsKnown(mArrangeType)) {
        LogWrapper::LogError("UIDynamicScrollView.CheckAtLast, ArrangeType is error,", int32_t(mArrangeType));
        return false;
    }
    return SpanInViewPort(*last).m_Start < ViewPortSize();
}

std::optional<tessel::SharedList<int32_t>> UIDynamicScrollView::GetVisibleItemIDsInScrollView()
{
    if (m_CachedVisibleItemIDs)
        m_CachedVisibleItemIDs->Clear();
    if (!IsSetUp() || mItemList.empty())
        return m_CachedVisibleItemIDs;
    if (!m_CachedVisibleItemIDs)
        m_CachedVisibleItemIDs.emplace();
    const tessel::Rect view = WorldRectOf(*mViewPortRectTransform);
    for (const auto& item : mItemList)
        if (item && item->GetOwner()->GetActive() && WorldRectOf(*item->CachedRectTransform()).Overlaps(view))
            m_CachedVisibleItemIDs->Add(item->ItemIndex);
    return m_CachedVisibleItemIDs;
}

// Of several fingers the latest leads, as on the scroll rect.
void UIDynamicScrollView::OnBeginDrag(const PointerData& eventData)
{
    if (!tessel::IsPrimary(eventData))
        return;
    mIsDraging = true;
    *mPointerEventData = *eventData;
    ClearSnapData();
    Notify(*this, mOnBeginDragAction);
}

void UIDynamicScrollView::OnDrag(const PointerData& eventData)
{
    if (!tessel::IsPrimary(eventData))
        return;
    if (eventData->m_PointerId == mPointerEventData->m_PointerId)
        *mPointerEventData = *eventData;
    if (mOnDragingAction &&
        mScrollRect) // a new layout by the callback takes a new base: this step must be made by then
        mScrollRect->OnDrag(eventData);
    Notify(*this, mOnDragingAction);
}

void UIDynamicScrollView::OnEndDrag(const PointerData& eventData)
{
    if (!tessel::IsPrimary(eventData))
        return;
    if (eventData->m_PointerId == mPointerEventData->m_PointerId)
        mIsDraging = false;
    Notify(*this, mOnEndDragAction);
    ForceSnapUpdateCheck();
}

void UIDynamicScrollView::OnPointer(tessel::PointerKind kind, const PointerData& event)
{
    tessel::SendDrag(*this, kind, event);
}

void UIDynamicScrollView::OnCreate()
{
    AnchorAreaPanel::onBangWidthChange.Add({this, &UIDynamicScrollView::ReadViewPort});
}

void UIDynamicScrollView::OnDisable() // a hidden list does not hear the end of its drag
{
    if (std::exchange(mIsDraging, false))
        ForceSnapUpdateCheck();
    mNeedAdjustVec = false;
}

void UIDynamicScrollView::OnDestroy()
{
    AnchorAreaPanel::onBangWidthChange.Remove({this, &UIDynamicScrollView::ReadViewPort});
    mOnGetItemByIndex = nullptr;
    mOnBeginDragAction = mOnDragingAction = mOnEndDragAction = nullptr;
}

namespace {

void DescribeListValues()
{
    tessel::Describe<ListItemArrangeType>("ListItemArrangeType")
        .Constant("TopToBottom", ListItemArrangeType::TopToBottom)
        .Constant("BottomToTop", ListItemArrangeType::BottomToTop)
        .Constant("LeftToRight", ListItemArrangeType::LeftToRight)
        .Constant("RightToLeft", ListItemArrangeType::RightToLeft);
    tessel::Describe<ItemCornerEnum>("ItemCornerEnum")
        .Constant("LeftBottom", ItemCornerEnum::LeftBottom)
        .Constant("LeftTop", ItemCornerEnum::LeftTop)
        .Constant("RightTop", ItemCornerEnum::RightTop)
        .Constant("RightBottom", ItemCornerEnum::RightBottom);
    using P = UIDynamicScrollViewInitParam;
    tessel::Describe<P>("UIDynamicScrollViewInitParam")
        .New<>()
        .Static("CopyDefaultInitParam", &P::CopyDefaultInitParam)
        .Data("mDistanceForRecycle0", &P::mDistanceForRecycle0)
        .Data("mDistanceForNew0", &P::mDistanceForNew0)
        .Data("mDistanceForRecycle1", &P::mDistanceForRecycle1)
        .Data("mDistanceForNew1", &P::mDistanceForNew1)
        .Data("mSmoothDumpRate", &P::mSmoothDumpRate)
        .Data("mSnapFinishThreshold", &P::mSnapFinishThreshold)
        .Data("mSnapVecThreshold", &P::mSnapVecThreshold)
        .Data("mItemDefaultWithPaddingSize", &P::mItemDefaultWithPaddingSize);
}

} // namespace

void DescribeDynamicScrollView()
{
    using L = UIDynamicScrollView;
    using tessel::Defaults;
    DescribeListValues();
    tessel::Describe<UIDynamicScrollViewClickEventListener, tessel::Component>("UIDynamicScrollViewClickEventListener");
    tessel::Describe<L, tessel::Component>("UIDynamicScrollView")
        .Data("mItemPrefabDataList", &L::mItemPrefabDataList)
        .Data("mArrangeType", &L::mArrangeType)
        .Stored("mSupportScrollBar", &L::SupportScrollBar, &L::SetSupportScrollBar)
        .Data("mSetContentSizeInTime", &L::mSetContentSizeInTime)
        .Data("m_ScrollLoopMode", &L::m_ScrollLoopMode)
        .Data("mItemSnapEnable", &L::mItemSnapEnable)
        .Data("mViewPortSnapPivot", &L::mViewPortSnapPivot)
        .Data("mItemSnapPivot", &L::mItemSnapPivot)
        .Data("mOnBeginDragAction", &L::mOnBeginDragAction)
        .Data("mOnDragingAction", &L::mOnDragingAction)
        .Data("mOnEndDragAction", &L::mOnEndDragAction)
        .Data("mOnSnapItemFinished", &L::mOnSnapItemFinished)
        .Data("mOnSnapNearestChanged", &L::mOnSnapNearestChanged)
        .Data("ArrangeType", &L::mArrangeType)
        .Data("ItemSnapEnable", &L::mItemSnapEnable)
        .Data("SetContentSizeInTime", &L::mSetContentSizeInTime)
        .Property("SupportScrollBar", &L::SupportScrollBar, &L::SetSupportScrollBar)
        .Property(
            "ItemPrefabDataList", +[](L& list) { return list.mItemPrefabDataList; })
        .Property("IsVertList", &L::IsVertList)
        .Property("ItemTotalCount", &L::ItemTotalCount)
        .Property("IsDraging", &L::IsDraging)
        .Property("CurSnapNearestItemIndex", &L::CurSnapNearestItemIndex)
        .Property("ContainerTrans", &L::ContainerTrans)
        .Property("ScrollRect", &L::ScrollRect)
        .Property("ShownItemCount", &L::ShownItemCount)
        .Property("ViewPortSize", &L::ViewPortSize)
        .Property("ViewPortWidth", &L::ViewPortWidth)
        .Property("ViewPortHeight", &L::ViewPortHeight)
        .Static(
            "GetItemByIndexHandler", +[](L::GetItemByIndexHandler function) { return function; })
        .Method("InitListView", &L::InitListView, Defaults(nullptr))
        .Method("ResetListView", &L::ResetListView)
        .Method("SetListItemCount", &L::SetListItemCount, Defaults(true))
        .Method("GetItemPrefabConfData", &L::GetItemPrefabConfData)
        .Method("OnItemPrefabChanged", &L::OnItemPrefabChanged)
        .Method("NewListViewItem", &L::NewListViewItem)
        .Method("GetShownItemByItemIndex", &L::GetShownItemByItemIndex)
        .Method("GetShownItemByIndex", &L::GetShownItemByIndex)
        .Method("GetShownItemByIndexWithoutCheck", &L::GetShownItemByIndexWithoutCheck)
        .Method("GetIndexInShownItemList", &L::GetIndexInShownItemList)
        .Method("DoActionForEachShownItem", &L::DoActionForEachShownItem, Defaults(nullptr))
        .Method("OnItemSizeChanged", &L::OnItemSizeChanged)
        .Method("RefreshItemByItemIndex", &L::RefreshItemByItemIndex)
        .Method("RefreshAllShownItem", &L::RefreshAllShownItem)
        .Method("RefreshAllShownItemWithFirstIndex", &L::RefreshAllShownItemWithFirstIndex)
        .Method("RefreshAllShownItemWithFirstIndexAndPos", &L::RefreshAllShownItemWithFirstIndexAndPos)
        .Method("MovePanelToItemIndex", &L::MovePanelToItemIndex)
        .Method("FinishSnapImmediately", &L::FinishSnapImmediately)
        .Method("UpdateAllShownItemSnapData", &L::UpdateAllShownItemSnapData)
        .Method("ClearSnapData", &L::ClearSnapData)
        .Method("SetSnapTargetItemIndex", &L::SetSnapTargetItemIndex)
        .Method("ForceSnapUpdateCheck", &L::ForceSnapUpdateCheck)
        .Method("UpdateListView", &L::UpdateListView)
        .Method("OnBeginDrag", &L::OnBeginDrag)
        .Method("OnDrag", &L::OnDrag)
        .Method("OnEndDrag", &L::OnEndDrag)
        .Method("GetItemCornerPosInViewPort", &L::GetItemCornerPosInViewPort, Defaults(ItemCornerEnum::LeftBottom))
        .Method("CheckAtLast", &L::CheckAtLast)
        .Method("GetVisibleItemIDsInScrollView", &L::GetVisibleItemIDsInScrollView);
}
