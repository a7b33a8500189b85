/*
 * Keeps the row of shown items and turns places along the list into positions on the content.
 * SetUp comes first, and ReadViewPort before anything that compares with the viewport's edges.
 * Items enter and leave the row through the show and hide methods, which also keep each item's
 * m_ShownIn in step. Laying out again starts from the first shown item and moves the content
 * against the change, so that nothing jumps on screen, and m_Drag is told of the shift. Sizes come
 * from mItemPosMgr with the scroll-bar option, and otherwise from the shown items alone.
 */
#include "src/ui/scroll/list/item_layout.h"

#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include <algorithm>
#include <cmath>

using tessel::UiTransform;
using tessel::Vec3;

namespace {
constexpr int32_t kMostPositions = 10'000'000; // they take 160 MB
} // namespace

void AnchorAtStart(UiTransform& rect, const ListDirection& direction)
{
    rect.SetAnchorMin(direction.AtStart(rect.GetAnchorMin()));
    rect.SetAnchorMax(direction.AtStart(rect.GetAnchorMax()));
    rect.SetPivot(direction.AtStart(rect.GetPivot()));
}

void ItemLayout::SetUp(tessel::ScrollRect& scroll, ListDirection direction, float itemDefaultSize)
{
    mScrollRect = &scroll;
    mContainerTrans = scroll.GetContent();
    mViewPortRectTransform = scroll.GetView();
    m_Direction = direction;
    mItemPosMgr = UIDynamicScrollViewItemPosMgr(std::max(itemDefaultSize, 0.0f));
    // ScrollRange takes the viewport's m_End for its length, which holds only while its start lies
    // on its pivot.
    mViewPortRectTransform->SetPivot(direction.AtStart(mViewPortRectTransform->GetPivot()));
    AnchorAtStart(*mContainerTrans, direction);
}

void ItemLayout::ReadViewPort()
{
    if (!mViewPortRectTransform)
        return;
    const auto corners = mViewPortRectTransform->GetLocalCorners();
    m_ViewPortSpan = m_Direction.SpanOf(corners[0], corners[2]);
    // A viewport folded to less than nothing counts as empty, so the end is never before the
    // start.
    m_ViewPortSpan.m_End = std::max(m_ViewPortSpan.m_End, m_ViewPortSpan.m_Start);
}

tessel::Rect ItemLayout::ViewPortRect() const
{
    tessel::Rect rect = mViewPortRectTransform ? mViewPortRectTransform->GetLocalRect() : tessel::Rect();
    rect.width = std::max(rect.width, 0.0f); // the margins of a window that unfolds may leave less than nothing
    rect.height = std::max(rect.height, 0.0f);
    return rect;
}

// The content moves against the scrolling: with m_Sign -1 a distance of 100 gives the coordinate
// 100, with 1 it gives -100. A distance that is not finite leaves the content where it is, since
// it would spoil every later position.
void ItemLayout::SetScrolled(float distance) const
{
    if (!std::isfinite(distance))
        return;
    Vec3 position = mContainerTrans->GetLocalPosition();
    position[m_Direction.m_Axis] = -m_Direction.m_Sign * distance;
    mContainerTrans->SetLocalPosition(position);
}

// Negative when the content is shorter than the viewport, whose length is that of the last
// ReadViewPort.
float ItemLayout::ScrollRange() const
{
    return mContainerTrans->GetSize()[m_Direction.m_Axis] - m_ViewPortSpan.m_End;
}

ListSpan ItemLayout::SpanInViewPort(const Item& item) const
{
    tessel::Placement place = tessel::PlaceWithin(*mViewPortRectTransform, *item.GetTransform());
    // SizeOn is also what the strides are made of, so the span agrees with the layout.
    place.m_Size = {item.SizeOn(0), item.SizeOn(1)};
    const auto corners = tessel::CornersOf(place);
    return m_Direction.SpanOf(corners[0], corners[2]);
}

// Opens an empty slot and fills it; place may be the row's size, to append.
void ItemLayout::Show(Item& item, size_t place, double along)
{
    mItemList.emplace(mItemList.begin() + ptrdiff_t(place));
    ShowInHole(item, place, along);
}

// The slot must exist already, and what it holds is overwritten without being told.
void ItemLayout::ShowInHole(Item& item, size_t place, double along)
{
    item.m_ShownIn = &m_List;
    mItemList[place] = &item;
    Place(item, along);
    SetItemSize(item);
}

// The slot must hold an item and not a hole. Those behind it move up by one.
UIDynamicScrollViewItem* ItemLayout::Hide(size_t place)
{
    Item* item = mItemList[place].Get();
    mItemList.erase(mItemList.begin() + ptrdiff_t(place));
    item->m_ShownIn = nullptr;
    return item;
}

// The items are copied out before the row is cut, and may include holes, which stay null in the
// result.
ItemLayout::Items ItemLayout::HideFrom(size_t place)
{
    Items hidden(mItemList.begin() + ptrdiff_t(place), mItemList.end());
    mItemList.resize(place);
    for (const auto& item : hidden)
        if (item)
            item->m_ShownIn = nullptr;
    return hidden;
}

// The slot stays, so the places of the items behind it remain valid until CloseHoles.
UIDynamicScrollViewItem* ItemLayout::LeaveHole(size_t place)
{
    Item* item = std::exchange(mItemList[place], nullptr).Get();
    item->m_ShownIn = nullptr;
    m_HasHoles = true;
    return item;
}

// Drops the holes at the front, then cuts at the next one: from hole, A, B, hole, C the row keeps
// A, B and C is returned. If the holes were filled meanwhile, nothing is cut. The methods that
// walk the row follow every slot, so this comes before them.
ItemLayout::Items ItemLayout::CloseHoles()
{
    if (!std::exchange(m_HasHoles, false))
        return {};
    mItemList.erase(mItemList.begin(), std::ranges::find_if(mItemList, [](auto& item) { return bool(item); }));
    const auto hole = std::ranges::find_if(mItemList, [](auto& item) { return !item; });
    return HideFrom(size_t(hole - mItemList.begin()));
}

// A negative count stands for a list without end. When the option is off, the position manager is
// emptied.
void ItemLayout::SetSupportScrollBar(bool support, int32_t itemCount)
{
    mSupportScrollBar = support && itemCount >= 0 && itemCount <= kMostPositions;
    mItemPosMgr.SetItemMaxCount(mSupportScrollBar ? itemCount : 0);
}

void ItemLayout::SetItemSize(const Item& item)
{
    // The stride already includes the gap; the gap goes along so that the last one can be left out
    // of the content's size.
    if (mSupportScrollBar)
        mItemPosMgr.SetItemSize(item.ItemIndex, StrideOf(item), item.Gap());
}

ItemLayout::IndexAndPos ItemLayout::FirstInView()
{
    // A list pulled before its start begins at 0. Without the option nothing is known of the
    // items' places, so index 0 is put where the view is now.
    const float scrolled = std::max(Scrolled(), 0.0f);
    if (!mSupportScrollBar)
        return {0, scrolled};
    // Thrown past its end, the list begins at the last item, and does not walk there from the first.
    return mItemPosMgr.GetItemIndexAndPosAtGivenPos(std::min<double>(scrolled, mItemPosMgr.TotalSize() - 0.001));
}

void ItemLayout::UpdateSomePositions()
{
    if (mSupportScrollBar)
        mItemPosMgr.Update(false);
}

void ItemLayout::Place(Item& item, double along) const
{
    Vec3 position(0);
    position[m_Direction.m_Axis] = m_Direction.m_Sign * float(along);
    position[1 - m_Direction.m_Axis] = std::isfinite(item.StartPosOffset) ? item.StartPosOffset : 0;
    item.GetTransform()->SetLocalPosition(position);
}

float ItemLayout::GetContentPanelSize() const
{
    if (mSupportScrollBar)
        return float(mItemPosMgr.SizeWithoutLastGap());
    // Beginning at minus the last gap leaves that gap out: two items of 100 with gaps of 10 give
    // -10 + 110 + 110 = 210.
    double size = mItemList.empty() ? 0 : -mItemList.back()->Gap();
    for (const auto& item : mItemList)
        size += StrideOf(*item);
    return float(size);
}

void ItemLayout::UpdateAllShownItemsPos()
{
    if (mItemList.empty())
        return;
    const Vec3 before = mContainerTrans->GetLocalPosition();
    m_Drag.BeforeLayout(before);
    const float firstBefore = AlongOf(*mItemList.front());
    double along = mSupportScrollBar ? mItemPosMgr.GetItemPos(mItemList.front()->ItemIndex) : 0;
    for (const auto& item : mItemList) {
        Place(*item, along);
        along += StrideOf(*item);
    }
    // The scrolling changes by as much as the first item did. If it was at 300 with 350 scrolled
    // and is now at 0, 50 are scrolled, and it still begins 50 before the viewport.
    SetScrolled(float(double(Scrolled()) - firstBefore + AlongOf(*mItemList.front())));
    m_Drag.AfterLayout(*mScrollRect, mContainerTrans->GetLocalPosition() - before);
}

// New items are put beside their neighbours, while the content's size counts guesses for those never seen: at an end of
// the list the two must meet again.
void ItemLayout::CheckIfNeedUpdataItemPos(int32_t firstIndex, int32_t lastIndex)
{
    if (mItemList.empty())
        return;
    const Item &first = *mItemList.front(), &last = *mItemList.back();
    const float start = AlongOf(first), end = AlongOf(last) + SizeOf(last), size = GetContentPanelSize();
    // True when an item lies before 0 or behind the content's size, or when the list's first or
    // last item is shown but does not lie exactly at that end.
    if (start < 0 || (first.ItemIndex == firstIndex && start != 0) || end > size ||
        (last.ItemIndex == lastIndex && end != size))
        UpdateAllShownItemsPos();
}

void ItemLayout::AdjustPanelPos()
{
    if (mItemList.empty())
        return;
    // Sizes may have changed since the last layout, so the gaps are measured only after a fresh
    // one.
    UpdateAllShownItemsPos();
    Item& first = *mItemList.front();
    const float gapAtEnd = m_ViewPortSpan.m_End - SpanInViewPort(*mItemList.back()).m_End;
    if (ViewPortSize() >= GetContentPanelSize() || SpanInViewPort(first).m_Start > m_ViewPortSpan.m_Start) {
        Vec3 jump(0);
        // This is how far SetScrolled(0) moves the content, so it has to be worked out before that
        // call.
        jump[m_Direction.m_Axis] = m_Direction.m_Sign * Scrolled();
        SetScrolled(0);
        Place(first, 0);
        m_Drag.NoteJump(jump);
    } else if (gapAtEnd > 0) {
        // The first item is pushed on by the gap, and the layout below puts it back and takes the
        // gap off the scrolling. With 500 scrolled, the item at 400 and a gap of 30, that is 500 -
        // 430 + 400 = 470, and the last item meets the viewport's end.
        Place(first, double(AlongOf(first)) + gapAtEnd);
    } else {
        return;
    }
    UpdateAllShownItemsPos();
}
