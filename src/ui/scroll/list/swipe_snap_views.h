// Lists that snap the way the player swiped: to the item that came into view last, not to the nearest one. After a snap
// they rest until the next drag, whatever else moves them.
#pragma once
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

class ASwipeSnapView : public UIDynamicScrollView {
public:
    tessel::Vec2 mItemSnapConditionPivot{0}; // the share of an item that must have come in

    void OnBeginDrag(const tessel::PointerData& eventData) override;
    void OnDrag(const tessel::PointerData& eventData) override;

protected:
    enum class Trace { RangeOnly, Moves, Searches }; // how much the debug log hears; each includes those before

    Item* FindSnapItem() const override;
    void OnSnapMoved(const SnapMove& move) override;
    virtual Trace Traced() const = 0;
    virtual const char* StepName() const = 0;

private:
    void NoteDirection(const tessel::PointerData& event);
    void TraceVisit(bool forward, float point, float distance, int32_t place) const;

    tessel::Vec2 mDragDir{0}; // the last movement on each axis since the last snap
};

class UIDynamicScrollViewWithSnapCondition : public ASwipeSnapView {
protected:
    Trace Traced() const override { return IsVertList() ? Trace::Moves : Trace::RangeOnly; }
    const char* StepName() const override { return "SmoothDamp"; }
};

// Its items are pages of the size that the scripts give the screen. In loop mode they repeat in both directions.
class UIDynamicPageScrollView : public ASwipeSnapView {
public:
    float mItemSnapVelocity = 8; // shares of the remaining way a second

    void InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                      std::optional<InitParam> initParam) override;
    Item* GetShownItemByItemIndex(int32_t itemIndex) const override;

protected:
    int32_t HandleIndexForLoopScroll(int32_t oldIdx) const override;
    float NextSnapValue() override;
    Trace Traced() const override { return Trace::Searches; }
    const char* StepName() const override { return "Lerp"; }

private:
    void CheckItem();

    bool mHadCheckItem = false;
};

void DescribeSwipeSnapViews();
