// Where the items of a list lie: the shown ones in a row, on the content that moves behind the viewport. With the
// scroll-bar option every item of the list has its place on it, else only the shown ones.
//
// Lengths and places are measured along the list, from its start.
#pragma once
#include "src/ui/scroll/list/list_drag.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_item.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_item_pos_mgr.h"

class ItemLayout {
public:
    using Item = UIDynamicScrollViewItem;
    using Items = std::vector<tessel::Ref<Item>>;
    using IndexAndPos = UIDynamicScrollViewItemPosMgr::IndexAndPos;

    explicit ItemLayout(UIDynamicScrollView& list) : m_List(list) {}
    void SetUp(tessel::ScrollRect& scroll, ListDirection direction, float itemDefaultSize);
    bool IsSetUp() const { return mScrollRect && mContainerTrans && mViewPortRectTransform; }
    const ListDirection& Direction() const { return m_Direction; }
    tessel::ScrollRect* ScrollRect() const { return mScrollRect.Get(); }
    tessel::UiTransform* ContainerTrans() const { return mContainerTrans.Get(); }
    tessel::UiTransform* ViewPort() const { return mViewPortRectTransform.Get(); }

    void ReadViewPort(); // its edges are those of the last call
    const ListSpan& ViewPortSpan() const { return m_ViewPortSpan; }
    tessel::Rect ViewPortRect() const; // the present one
    float ViewPortSize() const { return ViewPortRect().Size()[m_Direction.m_Axis]; }
    float Scrolled() const { return -m_Direction.Along(mContainerTrans->GetLocalPosition()); }
    void SetScrolled(float distance) const;
    float ScrollRange() const;

    float SizeOf(const Item& item) const { return item.SizeOn(m_Direction.m_Axis); }
    float StrideOf(const Item& item) const { return SizeOf(item) + item.Gap(); }
    float AlongOf(const Item& item) const { return m_Direction.Along(item.GetTransform()->GetLocalPosition()); }
    double AlongBehindLast() const { return double(AlongOf(*mItemList.back())) + StrideOf(*mItemList.back()); }
    ListSpan SpanInViewPort(const Item& item) const;

    // The shown items, in the list's order. Whoever hides some gives them back.
    const Items& Shown() const { return mItemList; }
    void Show(Item& item, size_t place, double along);
    void ShowInHole(Item& item, size_t place, double along);
    Item* Hide(size_t place);
    Items HideAll() { return HideFrom(0); }
    // An item that is destroyed, or asked for anew, leaves a hole. Closing them keeps the first unbroken run.
    Item* LeaveHole(size_t place);
    void NoteHole() { m_HasHoles = true; }
    Items CloseHoles();

    // The sizes of all items. A list without end has none, nor has one that is too long.
    bool SupportScrollBar() const { return mSupportScrollBar; }
    void SetSupportScrollBar(bool support, int32_t itemCount);
    void SetItemCount(int32_t itemCount) { SetSupportScrollBar(mSupportScrollBar, itemCount); }
    void SetItemSize(const Item& item);
    IndexAndPos FirstInView(); // for an empty viewport
    void UpdateSomePositions();

    float GetContentPanelSize() const;
    void UpdateContentSize() { mContainerTrans->SetSize(m_Direction.m_Axis, GetContentPanelSize()); }
    void UpdateAllShownItemsPos();                                        // on screen they stay where they are
    void CheckIfNeedUpdataItemPos(int32_t firstIndex, int32_t lastIndex); // of those that the handler has
    void AdjustPanelPos();                                                // no gap at either end of the viewport

    ListDrag m_Drag;

private:
    void Place(Item& item, double along) const;
    Items HideFrom(size_t place);

    UIDynamicScrollView& m_List;
    tessel::Ref<tessel::ScrollRect> mScrollRect;
    tessel::Ref<tessel::UiTransform> mContainerTrans, mViewPortRectTransform;
    ListDirection m_Direction;
    ListSpan m_ViewPortSpan;
    Items mItemList;
    bool m_HasHoles = false;

    bool mSupportScrollBar = true;
    UIDynamicScrollViewItemPosMgr mItemPosMgr;
};

void AnchorAtStart(tessel::UiTransform& rect, const ListDirection& direction); // with its pivot
