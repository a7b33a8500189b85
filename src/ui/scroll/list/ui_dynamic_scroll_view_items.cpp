// What a list shows: its count, refreshes, jumps, and the pass that keeps the viewport covered.
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int kStepLimit = 9999;   // of a pass
constexpr int kMostCrowded = 1000; // shown items with less than a unit of the viewport each: they would never fill it
constexpr float kMoveSlack = 100;  // between making and giving back, while jumping
} // namespace

bool UIDynamicScrollView::Prepare()
{
    if (!IsSetUp())
        return false;
    for (const auto& item : m_Layout.CloseHoles())
        m_Items.RecycleItemTmp(item.Get());
    return true;
}

void UIDynamicScrollView::PrepareOrRefuse()
{
    if (!Prepare())
        RefuseCall(*this, mListViewInited ? "its scroll rect, content or viewport is destroyed"
                                          : "it is not set up, InitListView comes first");
}

UIDynamicScrollView::Answer UIDynamicScrollView::Obtain(int32_t index)
{
    auto shown = [this] {
        const Item* first = GetShownItemByIndex(0);
        return std::pair(ShownItemCount(), first ? first->ItemIndex : 0);
    };
    const auto before = shown();
    const int32_t countBefore = ItemTotalCount();
    Item* item = m_Items.GetNewItemByIndex(index);
    const bool cutOff = ItemTotalCount() != countBefore && ItemTotalCount() >= 0 && index >= ItemTotalCount();
    if (Prepare() && shown() == before && !cutOff)
        return {item};
    m_Items.RecycleItemTmp(item);
    return {.m_Overtaken = true};
}

int32_t UIDynamicScrollView::IndexBeside(int32_t index, int32_t by) const
{
    const int64_t sum = int64_t(index) + by;
    return sum == int32_t(sum) ? HandleIndexForLoopScroll(int32_t(sum)) : -1;
}

void UIDynamicScrollView::RecycleAllItem()
{
    for (const auto& item : m_Layout.HideAll())
        m_Items.RecycleItemTmp(item.Get());
}

bool UIDynamicScrollView::MeasureAll() // false: the handler has set another count, or ended the list
{
    const int32_t count = ItemTotalCount();
    for (int32_t index = 1; index < count; ++index) {
        Item* item = m_Items.GetNewItemByIndex(index);
        m_Items.RecycleItemTmp(item);
        if (!Prepare() || ItemTotalCount() != count)
            return false;
        if (!item) {
            if (!m_Items.HasFailedFor(index))
                LogFault(*this, "no item " + std::to_string(index) + " to measure: the rest keep the default size");
            break;
        }
        m_Layout.SetItemSize(*item);
    }
    return true;
}

void UIDynamicScrollView::SetListItemCount(int32_t itemCount, bool resetPos)
{
    PrepareOrRefuse();
    if (m_ScrollLoopMode)
        m_LoopModeItemCount = itemCount;
    else if (itemCount >= 0 && itemCount == ItemTotalCount())
        return;
    ClearSnapData();
    // What fits and has sprung back is done with its drag: it does not follow it when it grows.
    if (!(m_Layout.ScrollRange() > 0) && std::abs(m_Layout.Scrolled()) < 0.1f)
        m_Snap->ForgetDrag();
    const int32_t count = m_Items.mItemTotalCount = m_ScrollLoopMode ? -1 : std::max(itemCount, -1);
    m_Layout.SetItemCount(count);
    if (SupportScrollBar() && mSetContentSizeInTime && !MeasureAll())
        return;

    m_Items.AskBeyondEnds();
    if (count == 0) {
        RecycleAllItem();
        m_Layout.UpdateContentSize();
        return m_Items.ClearAllTmpRecycledItem();
    }
    ForceSnapUpdateCheck();
    if (resetPos || m_Layout.Shown().empty())
        return MovePanelToItemIndex(0, 0);
    if (count - 1 < m_Layout.Shown().back()->ItemIndex)
        return MovePanelToItemIndex(count - 1, 0);
    m_Layout.UpdateContentSize();
    m_Layout.UpdateAllShownItemsPos();
}

void UIDynamicScrollView::OnItemSizeChanged(int32_t itemIndex)
{
    PrepareOrRefuse();
    const Item* item = GetShownItemByItemIndex(itemIndex);
    if (!item)
        return;
    m_Layout.SetItemSize(*item);
    m_Layout.UpdateContentSize();
    m_Layout.UpdateAllShownItemsPos();
}

void UIDynamicScrollView::RefreshItemByItemIndex(int32_t itemIndex)
{
    PrepareOrRefuse();
    Item* old = GetShownItemByItemIndex(itemIndex);
    if (!old)
        return;
    const Item& first = *m_Layout.Shown()[0];
    const int32_t firstIndex = first.ItemIndex, count = ShownItemCount();
    const float firstAlong = m_Layout.AlongOf(first), along = m_Layout.AlongOf(*old);
    const int32_t place = GetIndexInShownItemList(old);
    m_Items.RecycleItemTmp(m_Layout.LeaveHole(size_t(place)));

    Item* item = m_Items.GetNewItemByIndex(HandleIndexForLoopScroll(itemIndex));
    if (!IsSetUp() || ShownItemCount() != count || GetShownItemByIndex(place)) // the handler has closed the hole
        return m_Items.RecycleItemTmp(item);
    if (!item)
        return Refill(firstIndex, count, firstAlong);
    m_Layout.ShowInHole(*item, size_t(place), along);
    OnItemSizeChanged(item->ItemIndex);
    m_Items.ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::RefreshAllShownItem()
{
    PrepareOrRefuse();
    if (const Item* first = GetShownItemByIndex(0))
        RefreshAllShownItemWithFirstIndex(first->ItemIndex);
}

void UIDynamicScrollView::RefreshAllShownItemWithFirstIndex(int32_t firstItemIndex)
{
    PrepareOrRefuse();
    if (const Item* first = GetShownItemByIndex(0))
        Refill(firstItemIndex, ShownItemCount(), m_Layout.AlongOf(*first));
}

void UIDynamicScrollView::Refill(int32_t firstItemIndex, int32_t count, float along)
{
    RecycleAllItem();
    for (int32_t i = 0; i < count; ++i) {
        const Answer answer = Obtain(IndexBeside(firstItemIndex, i));
        if (answer.m_Overtaken)
            return;
        if (!answer.m_Item)
            break;
        m_Layout.Show(*answer.m_Item, size_t(i), i == 0 ? along : m_Layout.AlongBehindLast());
    }
    m_Layout.UpdateContentSize();
    m_Layout.UpdateAllShownItemsPos();
    m_Items.ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::RefreshAllShownItemWithFirstIndexAndPos(int32_t firstItemIndex, tessel::Vec3 pos)
{
    PrepareOrRefuse();
    const float along = m_Layout.Direction().Along(pos);
    if (!std::isfinite(along))
        RefuseCall(*this, "the position of the first item is not a finite number");
    RecycleAllItem();
    Item* item = Obtain(HandleIndexForLoopScroll(firstItemIndex)).m_Item;
    if (!item)
        return;
    m_Layout.Show(*item, 0, along);
    m_Layout.UpdateContentSize();
    m_Layout.UpdateAllShownItemsPos();
    UpdateListView(m_Param.mDistanceForRecycle0, m_Param.mDistanceForRecycle1, m_Param.mDistanceForNew0,
                   m_Param.mDistanceForNew1);
    m_Items.ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::OnFrame()
{
    if (!Prepare())
        return;
    m_Layout.m_Drag.BeginFrame(*ScrollRect(), m_Layout.Direction().m_Axis);
    m_Layout.UpdateSomePositions();
    m_Layout.ReadViewPort(); // not only a notch changes its size
    m_Snap->Update(false);
    if (IsSetUp())
        UpdateListView(m_Param.mDistanceForRecycle0, m_Param.mDistanceForRecycle1, m_Param.mDistanceForNew0,
                       m_Param.mDistanceForNew1);
    m_Items.ClearAllTmpRecycledItem();
    if (IsSetUp())
        m_Layout.m_Drag.EndFrame(ContainerTrans()->GetLocalPosition());
}

void UIDynamicScrollView::UpdateListView(float distanceForRecycle0, float distanceForRecycle1, float distanceForNew0,
                                         float distanceForNew1)
{
    PrepareOrRefuse();
    m_Items.BeginPass();
    const Margins margins{distanceForRecycle0, distanceForRecycle1, distanceForNew0, distanceForNew1};
    for (int step = 1; step < kStepLimit && !IsCrowded(); ++step)
        if (!UpdateStep(margins))
            return;
    tessel::Log::Error(
        (IsVertList() ? "UpdateListView Vertical while loop " : "UpdateListView  Horizontal while loop ") +
        std::to_string(kStepLimit) + " times! something is wrong!");
}

bool UIDynamicScrollView::IsCrowded() const
{
    if (ShownItemCount() <= kMostCrowded)
        return false;
    const ItemLayout::Items& items = m_Layout.Shown();
    const float taken = m_Layout.SpanInViewPort(*items.back()).m_End - m_Layout.SpanInViewPort(*items[0]).m_Start;
    return !(taken >= float(ShownItemCount()));
}

bool UIDynamicScrollView::UpdateStep(const Margins& margins) // one item goes or comes; false: none did
{
    if (ItemTotalCount() == 0) {
        RecycleAllItem();
        return false;
    }
    const ItemLayout::Items& items = m_Layout.Shown();
    if (items.empty())
        return StartList();
    const ListSpan view = m_Layout.ViewPortSpan(), first = m_Layout.SpanInViewPort(*items.front()),
                   last = m_Layout.SpanInViewPort(*items.back());
    if (view.m_Start - first.m_End > margins.m_Recycle0 && RecycleAt(0))
        return true;
    if (last.m_Start - view.m_End > margins.m_Recycle1 && RecycleAt(items.size() - 1))
        return true;
    if (last.m_End - view.m_End < margins.m_New1)
        if (const Answer answer = AddAtHighEnd(); answer.m_Item || answer.m_Overtaken)
            return answer.m_Item;
    return view.m_Start - first.m_Start < margins.m_New0 && AddAtLowEnd().m_Item;
}

bool UIDynamicScrollView::StartList()
{
    const auto start = m_Layout.FirstInView();
    Item* item = Obtain(HandleIndexForLoopScroll(start.m_Index)).m_Item;
    if (!item)
        return false;
    m_Layout.Show(*item, 0, start.m_Pos);
    m_Layout.UpdateContentSize();
    CheckIfNeedUpdataItemPos();
    return true;
}

bool UIDynamicScrollView::RecycleAt(size_t place)
{
    if (IsDraging() || m_Items.IsOfThisPass(*m_Layout.Shown()[place]))
        return false;
    m_Items.RecycleItemTmp(m_Layout.Hide(place));
    if (!SupportScrollBar()) {
        m_Layout.UpdateContentSize();
        CheckIfNeedUpdataItemPos();
    }
    return true;
}

UIDynamicScrollView::Answer UIDynamicScrollView::AddAtHighEnd()
{
    ItemSource::Known& known = m_Items.m_High;
    const int32_t last = m_Layout.Shown().back()->ItemIndex, next = IndexBeside(last, 1);
    if (last > known.m_Index)
        known = {last, true};
    if (next > known.m_Index && !known.m_AskBeyond)
        return {};
    const Answer answer = Obtain(next);
    if (answer.m_Item) {
        m_Layout.Show(*answer.m_Item, m_Layout.Shown().size(), m_Layout.AlongBehindLast());
        m_Layout.UpdateContentSize();
        CheckIfNeedUpdataItemPos();
        known.m_Index = std::max(known.m_Index, next);
    } else if (!answer.m_Overtaken) {
        if (mArrangeType != ListItemArrangeType::BottomToTop) // that one goes on asking for an index that it once got
            known.m_Index = last;
        known.m_AskBeyond = false;
        CheckIfNeedUpdataItemPos();
    }
    return answer;
}

UIDynamicScrollView::Answer UIDynamicScrollView::AddAtLowEnd()
{
    ItemSource::Known& known = m_Items.m_Low;
    const int32_t first = m_Layout.Shown().front()->ItemIndex, previous = IndexBeside(first, -1);
    if (first < known.m_Index)
        known = {first, true};
    if (previous < known.m_Index && !known.m_AskBeyond)
        return {};
    const Answer answer = Obtain(previous);
    if (answer.m_Item) {
        m_Layout.Show(*answer.m_Item, 0,
                      double(m_Layout.AlongOf(*m_Layout.Shown().front())) - m_Layout.StrideOf(*answer.m_Item));
        m_Layout.UpdateContentSize();
        CheckIfNeedUpdataItemPos();
        known.m_Index = std::min(known.m_Index, previous);
    } else if (!answer.m_Overtaken) {
        if (mArrangeType != ListItemArrangeType::BottomToTop)
            known.m_Index = first;
        known.m_AskBeyond = false;
    }
    return answer;
}

void UIDynamicScrollView::CheckIfNeedUpdataItemPos()
{
    m_Layout.CheckIfNeedUpdataItemPos(m_Items.m_Low.m_Index, m_Items.m_High.m_Index);
}

void UIDynamicScrollView::MovePanelToItemIndex(int32_t itemIndex, float offset)
{
    PrepareOrRefuse();
    ScrollRect()->Stop();
    ClearSnapData();
    m_Layout.ReadViewPort(); // a script may just have made room for the keyboard
    if (itemIndex < 0 || ItemTotalCount() == 0)
        return;
    m_Snap->ForgetDrag();
    const float view = ViewPortSize();
    offset = offset > 0 ? std::min(offset, view) : 0;
    RecycleAllItem();
    const int32_t index = ItemTotalCount() > 0 ? std::min(itemIndex, ItemTotalCount() - 1) : itemIndex;
    if (Item* item = Obtain(HandleIndexForLoopScroll(index)).m_Item) {
        m_Layout.SetScrolled(std::max(m_Layout.Scrolled(), 0.0f)); // a stretched start would add to the offset
        m_Layout.Show(*item, 0, double(m_Layout.Scrolled()) + offset);
        m_Layout.UpdateContentSize();
        UpdateListView(view + kMoveSlack, view + kMoveSlack, view, view);
        if (Prepare())
            m_Layout.AdjustPanelPos();
    }
    m_Items.ClearAllTmpRecycledItem();
}
