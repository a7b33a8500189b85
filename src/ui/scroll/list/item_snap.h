// How a list snaps: once it has slowed down, it eases an item's snap point onto the viewport's.
#pragma once
#include "src/ui/scroll/list/item_layout.h"

class UIDynamicScrollViewClickEventListener;
struct UIDynamicScrollViewInitParam;

class ItemSnap {
public:
    using Item = UIDynamicScrollViewItem;
    using InitParam = UIDynamicScrollViewInitParam;

    ItemSnap(UIDynamicScrollView& list, ItemLayout& layout, const InitParam& param); // borrowed
    virtual ~ItemSnap();

    void Update(bool immediate); // in each frame; `immediate` ends a move that runs, or would begin
    void SetSnapTargetItemIndex(int32_t itemIndex);
    void ClearSnapData();
    void ForceSnapUpdateCheck() { mLeftSnapUpdateExtraCount = 1; } // also when nothing moves
    void UpdateAllShownItemSnapData();
    int32_t CurSnapNearestItemIndex() const { return mCurSnapNearestItemIndex; }
    virtual void NoteDrag(const tessel::PointerData&) {}
    virtual void ForgetDrag() {} // a jump has ended its move: no snap follows

    tessel::Ref<UIDynamicScrollViewClickEventListener> mScrollBarClickEventListener; // held, nothing snaps

protected:
    enum class SnapStatus { NoTargetSet, TargetHasSet, SnapMoving, SnapMoveFinish };
    struct SnapData {
        SnapStatus mSnapStatus = SnapStatus::NoTargetSet;
        int32_t mSnapTargetIndex = 0;
        float mTargetSnapVal = 0, mCurSnapVal = 0; // the content's whole way, and that behind it
        bool mIsForceSnapTo = false;               // also when another item is nearer
        double m_Owed = 0;                         // what a position far down the list was too coarse to take
    };
    struct SnapMove {
        float m_Way;
        bool m_Finished, m_OutsideRange;
    };

    virtual bool MaySearch() const { return true; }
    virtual Item* FindSnapItem() const; // among the shown ones, or none
    virtual float NextSnapValue();
    virtual void OnSnapMoved(const SnapMove& move)
    {
        if (move.m_Finished) // a jump ends at another item than the last search found
            UpdateNearestItem();
    }

    UIDynamicScrollView& m_List;
    ItemLayout& m_Layout;
    SnapData mCurSnapData;
    int32_t mCurSnapNearestItemIndex = -1;

private:
    void UpdateNearestItem();
    bool CanSnap() const;
    void UpdateCurSnapData();
    Item* GetSnapTarget(int32_t itemIndex) const;
    void MoveSnap(bool immediate);
    float WayToSnapPoint(float itemStart, const Item& item) const;

    const InitParam& m_Param;
    tessel::Ref<Item> m_NearestItem;
    int32_t mLeftSnapUpdateExtraCount = 1; // searches to run although nothing moved
    float mLastSnapCheckPos = 0;
    float mSmoothDumpVel = 0;
};
