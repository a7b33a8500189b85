// Snapping the way the player swiped: to the item that came into view last.
#pragma once
#include "src/ui/scroll/list/item_snap.h"

class SwipeSnap : public ItemSnap {
public:
    // `conditionPivot` is the share of an item that must have come in. All are borrowed.
    SwipeSnap(UIDynamicScrollView& list, ItemLayout& layout, const InitParam& param, const tessel::Vec2& conditionPivot)
        : ItemSnap(list, layout, param), mItemSnapConditionPivot(conditionPivot)
    {
    }
    void NoteDrag(const tessel::PointerData& event) override;
    void ForgetDrag() override { mDragDir = tessel::Vec2(0); }

protected:
    enum class Trace { RangeOnly, Moves, Searches }; // how much the debug log hears; each includes those before

    // A snap brings more items into view: it would go on from one to the next.
    bool MaySearch() const override
    {
        return mCurSnapData.mSnapStatus == SnapStatus::NoTargetSet ||
               mCurSnapData.mSnapStatus == SnapStatus::SnapMoveFinish;
    }
    Item* FindSnapItem() const override;
    void OnSnapMoved(const SnapMove& move) override;
    virtual Trace Traced() const;
    virtual const char* StepName() const { return "SmoothDamp"; }

private:
    void TraceVisit(bool forward, float point, float distance, int32_t place) const;

    const tessel::Vec2& mItemSnapConditionPivot;
    tessel::Vec2 mDragDir{0}; // the last movement on each axis since the last snap
};

// Moves at a fixed rate, in shares of the remaining way a second.
class PageSnap : public SwipeSnap {
public:
    PageSnap(UIDynamicScrollView& list, ItemLayout& layout, const InitParam& param, const tessel::Vec2& conditionPivot,
             const float& velocity)
        : SwipeSnap(list, layout, param, conditionPivot), mItemSnapVelocity(velocity)
    {
    }

protected:
    float NextSnapValue() override;
    Trace Traced() const override { return Trace::Searches; }
    const char* StepName() const override { return "Lerp"; }

private:
    const float& mItemSnapVelocity;
};
