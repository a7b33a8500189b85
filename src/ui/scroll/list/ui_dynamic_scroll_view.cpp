/*
 * Sets up a list beside a ScrollRect, answers questions about the items it shows and lets drags
 * start and stop its snapping. InitListView prepares the layout, the scroll rect and the pools of
 * the usable templates, then sets the item count, which brings in the first items through the
 * handler. Questions look only at the items now shown, among which a destroyed one leaves a hole.
 * A drag or a press on the scroll bar clears the snap data, and its end asks for a new snap check.
 * Scripts may end the list during a call, so IsSetUp is asked again after they ran.
 */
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

// In the world a window that unfolds from nothing has no size yet.
tessel::Rect RectWithin(const UiTransform& view, const tessel::Transform& item)
{
    // Corners count from the left bottom clockwise, as in ItemCornerEnum, so 0 and 2 are the
    // opposite ones that span the rectangle.
    const auto corners = tessel::CornersOf(tessel::PlaceWithin(view, item));
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

// One sum tests all its values at once: an infinity or a NaN in any of them makes the sum infinite
// or NaN, and opposite infinities add up to NaN. mSnapVecThreshold is not part of it.
bool IsFinite(const UIDynamicScrollViewInitParam& p)
{
    return std::isfinite(p.mDistanceForRecycle0 + p.mDistanceForNew0 + p.mDistanceForRecycle1 + p.mDistanceForNew1 +
                         p.mSmoothDumpRate + p.mSnapFinishThreshold + p.mItemDefaultWithPaddingSize);
}

} // namespace

// These are the defaults of the struct, with an mSnapFinishThreshold of 0.01. A list that never
// got a record uses 0.1, so handing this one over unchanged still changes how its snaps end.
std::shared_ptr<UIDynamicScrollViewInitParam> UIDynamicScrollViewInitParam::CopyDefaultInitParam()
{
    return std::make_shared<UIDynamicScrollViewInitParam>();
}

// m_Param and m_Layout are declared before m_Snap and exist when the snap is built. m_Items comes
// later in the class, so the constructor of ItemSnap must not ask the list for its item count.
UIDynamicScrollView::UIDynamicScrollView() : m_Snap(std::make_unique<ItemSnap>(*this, m_Layout, m_Param)) {}

// The order matters: arguments are refused before anything changes, a missing scroll rect, content
// or viewport ends the call before the layout is touched, and the count comes last because setting
// it calls the handler, which needs the pools. A further call is logged as an error but still
// carried out, with the new handler and count.
void UIDynamicScrollView::InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                                       std::optional<InitParam> initParam)
{
    if (!onGetItemByIndex)
        RefuseCall(*this, "InitListView needs an item handler");
    if (initParam && !IsFinite(*initParam))
        RefuseCall(*this, "a value of the init record is not a finite number");
    // Without a record the values in force stay, which on a further call may be those of an
    // earlier record.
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

    // Compares the pivot that the viewport brought along, so it has to come before the layout is
    // set up.
    CheckViewPort(*scrollRect->GetView());

    ClearSnapData();
    m_Layout.SetUp(*scrollRect, ListDirection::Of(mArrangeType), m_Param.mItemDefaultWithPaddingSize);
    SetUpScrollRect(*scrollRect);
    // Only before the first set-up can items in the content be foreign copies. Later they are this
    // list's own, and its pools still count on them.
    if (!mListViewInited)
        RemoveCopiedItems();
    SetUpPools();
    m_Items.SetHandler(std::move(onGetItemByIndex));
    if (std::exchange(mListViewInited, true))
        tessel::Log::Error("UIDynamicScrollView.InitListView method can be called only once.");
    ResetListView();
    m_Items.mItemTotalCount = -1; // 0, or the same count again, is a new one, too
    SetListItemCount(itemTotalCount, true);
    if (!IsSetUp()) // its handler has ended it
        return;
    // These checks only report. They come last because CheckRow measures a row that the handler
    // has returned.
    CheckView(*this, *m_Layout.ViewPort());
    CheckRow();
}

// Its pivot comes to lie where the list starts, and one of a fixed size moves with it.
void UIDynamicScrollView::CheckViewPort(const UiTransform& view) const
{
    const tessel::Vec2 is = view.GetPivot(), wanted = ListDirection::Of(mArrangeType).AtStart(is);
    // The product is the way the viewport would jump: a pivot half a size off on a fixed length of
    // 600 gives 300 and is reported. A viewport stretched exactly over its parent has a size delta
    // of 0, so its pivot does not matter. Less than 1 is let pass.
    if (glm::length((is - wanted) * view.GetSizeDelta()) >= 1)
        CheckPivot(*this, "the viewport", is, wanted);
}

// Across a list nothing but their pivot and the viewport's puts the rows into the view.
void UIDynamicScrollView::CheckRow() const
{
    // One row stands for all. If the handler gave none, there is nothing to measure.
    const Item* row = GetShownItemByIndex(0);
    if (!row)
        return;
    const int across = 1 - m_Layout.Direction().m_Axis;
    const auto corners = tessel::CornersOf(tessel::PlaceWithin(*m_Layout.ViewPort(), *row->GetTransform()));
    const auto view = m_Layout.ViewPort()->GetLocalCorners();
    // The overlap of row and viewport across the list, both in the viewport's own space. It is
    // negative when the row lies wholly beside the view.
    const float shown = std::min(corners[2][across], view[2][across]) - std::max(corners[0][across], view[0][across]);
    // The most that could be seen: a row wider than the view need only fill it. A row from 300 to
    // 700 in a view from 0 to 600 shows 300 of its possible 400 and is reported.
    const float whole = std::min(corners[2][across] - corners[0][across], view[2][across] - view[0][across]);
    tessel::Vec2 wanted = row->CachedRectTransform()->GetPivot();
    wanted[across] = m_Layout.ViewPort()->GetPivot()[across];
    if (shown < whole - 1)
        CheckPivot(*this, "\"" + row->ItemPrefabName + "\"", row->CachedRectTransform()->GetPivot(), wanted);
}

void UIDynamicScrollView::SetUpScrollRect(tessel::ScrollRect& scroll)
{
    // A bar with this mode is reported, but the set-up goes on with it.
    if (scroll.GetHorizontalBar() && scroll.GetHorizontalBarMode() == tessel::BarMode::HideAndWiden)
        LogFault(*this, "the horizontal scroll bar may not have the mode HideAndWiden");
    if (scroll.GetVerticalBar() && scroll.GetVerticalBarMode() == tessel::BarMode::HideAndWiden)
        LogFault(*this, "the vertical scroll bar may not have the mode HideAndWiden");
    const bool vertical = m_Layout.Direction().m_Axis == 1;
    // Relies on the numbers of ListItemArrangeType: the horizontal directions must stay above 1
    // and the vertical ones must not.
    scroll.SetHorizontal(int32_t(mArrangeType) > 1);
    scroll.SetVertical(vertical);

    auto& listener = m_Snap->mScrollBarClickEventListener;
    // Dropped first, so that a list whose scroll rect has no bar along its direction does not keep
    // the listener of an earlier set-up.
    listener = nullptr;
    if (tessel::Scrollbar* bar = vertical ? scroll.GetVerticalBar() : scroll.GetHorizontalBar()) {
        listener = UIDynamicScrollViewClickEventListener::Get(*bar->GetOwner());
        // While the bar is held no snap may pull against it, so a press clears the snap data. The
        // release asks for a check, as the end of a drag does.
        listener->SetPointerDownHandler({this, &UIDynamicScrollView::OnScrollBarDown});
        listener->SetPointerUpHandler({this, &UIDynamicScrollView::OnScrollBarUp});
    }
}

// A clone of a list that has run has copies of its items: they belong to no pool.
void UIDynamicScrollView::RemoveCopiedItems() const
{
    // A template may itself lie in the content and must survive, or its pool would have nothing to
    // clone.
    auto isTemplate = [this](const tessel::SceneObject* object) {
        return std::ranges::any_of(mItemPrefabDataList.Items(),
                                   [&](const auto& entry) { return entry->mItemPrefab.Get() == object; });
    };
    const auto found = ContainerTrans()->GetOwner()->AllInChildren<Item>(true);
    // Only direct children of the content count, so the items of another list nested in a row are
    // left alone. The list is made of references, which turn empty when an earlier round has
    // destroyed their item.
    for (const auto& item : ItemLayout::Items(found.begin(), found.end())) // their scripts may end others
        if (item && item->GetTransform()->GetParent() == ContainerTrans() && !item->ItemPrefabName.empty() &&
            !isTemplate(item->GetOwner()))
            tessel::DestroyNow(item->GetOwner());
}

// A template's name is the key of its pool, so a second one with the same name gets none. A faulty
// entry is reported and skipped, and the others still work.
void UIDynamicScrollView::SetUpPools()
{
    for (int i = 0; i < mItemPrefabDataList.Count(); ++i) { // new items run their scripts
        // A copy of the entry, because scripts run by AddPool may change the settings list while
        // the entry is in use.
        const ItemPrefabConfData entry = *mItemPrefabDataList.Get(i);
        if (!entry.mItemPrefab) {
            LogFault(*this, kMissingTemplate);
        } else if (m_Items.FindPool(entry.mItemPrefab->GetName())) {
            LogFault(*this, "a template named \"" + entry.mItemPrefab->GetName() + "\" exists already");
        } else if (FitTemplate(*entry.mItemPrefab)) {
            m_Items.AddPool(entry, ContainerTrans());
        }
    }
}

// Changes the template itself despite the const: an Item component is added where it is missing,
// so that every clone already carries one. False means that no pool can be made of it.
bool UIDynamicScrollView::FitTemplate(tessel::SceneObject& prefab) const
{
    if (!prefab.Get<UiTransform>()) {
        LogFault(*this, "the template \"" + prefab.GetName() + "\" has no UiTransform");
        return false;
    }
    if (!prefab.Get<Item>())
        prefab.Add<Item>();
    return true;
}

// Takes the content back to its origin with the viewport read anew. InitListView calls it before
// the count is set, so that the first items are laid out from there.
void UIDynamicScrollView::ResetListView()
{
    PrepareOrRefuse();
    m_Layout.ReadViewPort();
    ContainerTrans()->SetLocalPosition(Vec3(0));
    ForceSnapUpdateCheck();
}

// The first entry with the name wins. Entries without a template are reported on the way to it,
// and null means that none matched.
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

// Replaces the pooled items of one template and shows the list again where it stood. Every item
// shown is recycled first, whatever its template, since those of this pool are about to be
// destroyed.
void UIDynamicScrollView::OnItemPrefabChanged(const std::string& prefabName)
{
    PrepareOrRefuse();
    const auto entry = GetItemPrefabConfData(prefabName);
    ItemPool* pool = m_Items.FindPool(prefabName);
    // Both are needed: an entry added to the settings after the set-up has no pool yet and is
    // reported like an unknown name.
    if (!entry || !pool)
        return m_Items.TellNoTemplate(prefabName);
    // Leaves before anything is recycled, so with an unfit new template the old items stay in
    // view.
    if (!FitTemplate(*entry->mItemPrefab))
        return;
    // Index and position are noted now because recycling takes the item away. -1 stands for an
    // empty view, or for a hole in the first place, and then nothing is refilled below.
    const Item* first = GetShownItemByIndex(0);
    const int32_t index = first ? first->ItemIndex : -1;
    const Vec3 position = first ? first->GetTransform()->GetLocalPosition() : Vec3(0);
    RecycleAllItem();
    pool->DestroyAllItem();
    // Asked again, since scripts of the destroyed items may have removed the template. For the
    // same reason the list must still be set up before it is refilled.
    if (entry->mItemPrefab)
        pool->Init(*entry, ContainerTrans());
    if (index >= 0 && IsSetUp())
        RefreshAllShownItemWithFirstIndexAndPos(index, position);
}

void UIDynamicScrollView::SetSupportScrollBar(bool support)
{
    m_Layout.SetSupportScrollBar(support, ItemTotalCount());
}

// Shown items have consecutive indexes, so one that exists gives the place of all others. If the
// item at place 1 has index 7, index 9 lies at 9 - 7 + 1 = 3. The sum is made in 64 bits, so that
// extreme indexes do not overflow. An index out of view and a hole both give null.
UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByItemIndex(int32_t itemIndex) const
{
    const ItemLayout::Items& items = m_Layout.Shown();
    const auto known = std::ranges::find_if(items, [](const auto& item) { return bool(item); }); // past holes
    if (known == items.end())
        return nullptr;
    const int64_t place = int64_t(itemIndex) - (*known)->ItemIndex + (known - items.begin());
    return place >= 0 && place < ShownItemCount() ? items[size_t(place)].Get() : nullptr;
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByIndex(int32_t index) const
{
    return index >= 0 && index < ShownItemCount() ? m_Layout.Shown()[size_t(index)].Get() : nullptr;
}

// Only a place outside the shown ones is refused. A hole within them still gives null, so callers
// have to test the result.
UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByIndexWithoutCheck(int32_t index) const
{
    if (index < 0 || index >= ShownItemCount())
        RefuseCall(*this, "no item is shown at place " + std::to_string(index) + ", there are " +
                              std::to_string(ShownItemCount()));
    return GetShownItemByIndex(index);
}

int32_t UIDynamicScrollView::GetIndexInShownItemList(Item* item) const
{
    const ItemLayout::Items& items = m_Layout.Shown();
    const auto found = std::ranges::find(items, item, &tessel::Ref<Item>::Get);
    // Without the test of item, a null would match the first hole and get its place instead of -1.
    return item && found != items.end() ? int32_t(found - items.begin()) : -1;
}

// Each place is looked up anew, because the action may take items away: places that are gone by
// then, and holes, are passed over. The action is tested in every round, too, and an empty one
// does nothing.
void UIDynamicScrollView::DoActionForEachShownItem(const ItemAction& action, const tessel::Value& param) const
{
    const int32_t count = ShownItemCount(); // an action that makes the list grow does not keep this going
    for (int32_t i = 0; i < count && action; ++i)
        if (Item* item = GetShownItemByIndex(i))
            action(item, param);
}

Vec3 UIDynamicScrollView::GetItemCornerPosInViewPort(Item* item, ItemCornerEnum corner) const
{
    // The cast turns a negative corner into a huge number, so one comparison refuses values on
    // both sides of the range.
    if (!item || !IsSetUp() || unsigned(corner) >= 4)
        RefuseCall(*this, "GetItemCornerPosInViewPort needs a list that is set up, an item and one of its corners");
    return tessel::CornersOf(tessel::PlaceWithin(*m_Layout.ViewPort(), *item->GetTransform()))[size_t(corner)];
}

// A list without end has the count -1 and therefore no last item, and neither has an empty one.
bool UIDynamicScrollView::CheckAtLast() const
{
    const Item* last = IsSetUp() && ItemTotalCount() > 0 ? GetShownItemByItemIndex(ItemTotalCount() - 1) : nullptr;
    if (!last)
        return false;
    if (!ListDirection::IsKnown(mArrangeType)) {
        LogWrapper::LogError("UIDynamicScrollView.CheckAtLast, ArrangeType is error,", int32_t(mArrangeType));
        return false;
    }
    // Being among the shown items is not enough, since they are kept beyond the edge as well. In a
    // viewport of 600 a start at 599 counts as come in, one at 600 does not.
    return m_Layout.SpanInViewPort(*last).m_Start < ViewPortSize();
}

std::optional<tessel::SharedList<int32_t>> UIDynamicScrollView::GetVisibleItemIDsInScrollView()
{
    // Emptied before the early return, so that a caller who still holds the list does not see the
    // items of an earlier call. Whoever needs the old numbers must copy them.
    if (m_CachedVisibleItemIDs)
        m_CachedVisibleItemIDs->Clear();
    if (!IsSetUp() || m_Layout.Shown().empty())
        return m_CachedVisibleItemIDs;
    if (!m_CachedVisibleItemIDs)
        m_CachedVisibleItemIDs.emplace();
    const UiTransform& view = *m_Layout.ViewPort();
    // The shown items reach into the margins around the viewport, so each is tested against its
    // rectangle. Inactive items and holes are left out.
    for (const auto& item : m_Layout.Shown())
        if (item && item->GetOwner()->GetActive() &&
            RectWithin(view, *item->GetTransform()).Overlaps(view.GetLocalRect()))
            m_CachedVisibleItemIDs->Add(item->ItemIndex);
    return m_CachedVisibleItemIDs;
}

// Only the primary pointer drags the list and drops a snap under way, which would otherwise pull
// against the finger. The snap is told of every pointer, and after the callback.
void UIDynamicScrollView::OnBeginDrag(const PointerData& eventData)
{
    if (tessel::IsPrimary(eventData)) {
        m_Layout.m_Drag.Begin(*eventData);
        ClearSnapData();
        Notify(*this, mOnBeginDragAction);
    }
    m_Snap->NoteDrag(eventData);
}

// With a callback set, the scroll rect makes its step first, so the callback finds the content
// already moved.
void UIDynamicScrollView::OnDrag(const PointerData& eventData)
{
    if (tessel::IsPrimary(eventData)) {
        m_Layout.m_Drag.Follow(*eventData);
        if (mOnDragingAction && ScrollRect()) // a new layout by the callback takes a new base: this step must be made
            ScrollRect()->OnDrag(eventData);
        Notify(*this, mOnDragingAction);
    }
    m_Snap->NoteDrag(eventData);
}

// Lifting another pointer does not end the drag. The snap check is asked for last, after whatever
// the callback has done to the list.
void UIDynamicScrollView::OnEndDrag(const PointerData& eventData)
{
    if (!tessel::IsPrimary(eventData))
        return;
    m_Layout.m_Drag.End(*eventData);
    Notify(*this, mOnEndDragAction);
    ForceSnapUpdateCheck();
}

void UIDynamicScrollView::OnPointer(tessel::PointerKind kind, const PointerData& event)
{
    tessel::SendDrag(*this, kind, event);
}

void UIDynamicScrollView::OnCreate()
{
    // The event outlives any single list, so this entry has to be taken out again in OnDestroy.
    AnchorAreaPanel::onBangWidthChange.Add({this, &UIDynamicScrollView::ReadViewPort});
}

void UIDynamicScrollView::OnDisable() // a hidden list does not hear the end of its drag
{
    // Without this the list would still count as dragged when it is shown again. The check lets it
    // snap then, instead of resting between two items.
    if (m_Layout.m_Drag.Forget())
        ForceSnapUpdateCheck();
}

void UIDynamicScrollView::OnDestroy()
{
    // Must name the same object and method as OnCreate did, or the event would go on calling a
    // list that no longer exists.
    AnchorAreaPanel::onBangWidthChange.Remove({this, &UIDynamicScrollView::ReadViewPort});
    m_Items.SetHandler(nullptr);
    mOnBeginDragAction = mOnDragingAction = mOnEndDragAction = nullptr;
}

namespace {

// The strings are the names by which scripts reach these values, so they have to stay as they are
// even when a C++ name changes.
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

// Several settings are reachable under two names, as mArrangeType and ArrangeType, and both lead
// to the same field. Defaults fill arguments that a script leaves out: InitListView without a
// record keeps the values in force, SetListItemCount resets the position, and a corner not named
// is LeftBottom.
void DescribeDynamicScrollView()
{
    using L = UIDynamicScrollView;
    using tessel::Defaults;
    // Comes first because the methods described below take these types as arguments.
    DescribeListValues();
    tessel::Describe<UIDynamicScrollViewClickEventListener, tessel::Component>("UIDynamicScrollViewClickEventListener");
    // The viewport stretches over the view: one with a size of its own jumps when the list is set up. A row is measured
    // as the handler returns it: when its text decides on its size, call Apply of its ContentFitter before.
    tessel::Describe<L, tessel::Component>("UIDynamicScrollView")
        .Data("mItemPrefabDataList", &L::mItemPrefabDataList) // the rows' patterns: it needs one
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
        .Method("InitListView", &L::InitListView, Defaults(nullptr)) // the handler gets the list and an index from 0
        .Method("ResetListView", &L::ResetListView)
        .Method("SetListItemCount", &L::SetListItemCount, Defaults(true))
        .Method("GetItemPrefabConfData", &L::GetItemPrefabConfData)
        .Method("OnItemPrefabChanged", &L::OnItemPrefabChanged)
        .Method("NewListViewItem", &L::NewListViewItem) // by the name of a pattern's object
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
        // Pages and lists with a snap condition do not tell mOnSnapNearestChanged of it.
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
