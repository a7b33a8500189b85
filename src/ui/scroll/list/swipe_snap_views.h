// Lists that snap the way the player swiped: to the item that came into view last, not to the nearest one. After a snap
// they rest until the next drag, whatever else moves them.
#pragma once
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

class ASwipeSnapView : public UIDynamicScrollView {
public:
    tessel::Vec2 mItemSnapConditionPivot{0}; // the share of an item that must have come in
};

class UIDynamicScrollViewWithSnapCondition : public ASwipeSnapView {
public:
    UIDynamicScrollViewWithSnapCondition();
};

// Its items are pages of the size that the scripts give the screen. In loop mode they repeat in both directions.
class UIDynamicPageScrollView : public ASwipeSnapView {
public:
    UIDynamicPageScrollView();
    float mItemSnapVelocity = 8; // shares of the remaining way a second

    void InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                      std::optional<InitParam> initParam) override;
    Item* GetShownItemByItemIndex(int32_t itemIndex) const override;

protected:
    int32_t HandleIndexForLoopScroll(int32_t oldIdx) const override;

private:
    void CheckItem();

    bool mHadCheckItem = false;
};

void DescribeSwipeSnapViews();
