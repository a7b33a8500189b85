// A list that a script fills, and the check that it is whole.
#pragma once
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/scroll_test_base.h"

// ShowList builds the view and defines the script's handler, but does not start the list with it;
// the test does that. The other helpers read the state of the shown items afterwards.
class ListTest : public ScrollViewTest {
protected:
    static constexpr float kGap = 4;

    // Scripts may replace size(index), and set before(index), which the handler calls first.
    void ShowList(ListItemArrangeType arrange = ListItemArrangeType::TopToBottom, const std::string& fields = "",
                  const std::string& type = "UIDynamicScrollView", float gap = kGap)
    {
        // The extra fields are pasted in as they are, so a text that is not empty has to end with
        // a comma.
        ShowView(R"({ "type": ")" + type + R"(", )" + fields + R"( "mArrangeType": )" + std::to_string(int(arrange)) +
                 R"(, "mItemPrefabDataList": [ { "mItemPrefab": { "ref": "View/Row" }, "mPadding": )" +
                 std::to_string(gap) + " } ] }");
        m_List = m_Root->GetInChildren<UIDynamicScrollView>();
        m_Direction = ListDirection::Of(arrange);
        m_Forward = Vec2(0);
        // A top-to-bottom list has sign -1, which gives (0, 1): the finger goes up to bring later
        // items.
        m_Forward[m_Direction.m_Axis] = -m_Direction.m_Sign;
        // The sizes differ between neighbours and repeat after five items: 40, 70, 100, 55, 85.
        // Defining the globals anew drops what an earlier script put in their place. A failed
        // ASSERT_EQ leaves only this function, and the test itself goes on.
        ASSERT_EQ(Run(R"(
            before, asked = nil, 0
            function size(index) return 40 + index * 7 % 5 * 15 end
            function handler(list, index)
                asked = asked + 1
                if before and before(index) == false then return nil end
                local item = list:NewListViewItem("Row")
                if size then item.CachedRectTransform:SetSize(list.IsVertList and 1 or 0, size(index)) end
                item.UserIntData1 = index
                return item
            end)"),
                  "");
    }
    ListSpan SpanOf(const UIDynamicScrollViewItem* item) const // on the screen, from the view's start edge
    {
        const auto corners = item->CachedRectTransform()->GetWorldCorners();
        const ListSpan span = m_Direction.SpanOf(corners[0], corners[2]);
        // Half a side before the view's middle, measured along the list, is its start edge. An
        // item flush with that edge therefore starts at 0 in each of the directions.
        const float start = m_Direction.Along(tessel::Vec3(kMiddle, 0)) - kSide / 2;
        return {span.m_Start - start, span.m_End - start};
    }
    float StartOf(int index) const
    {
        const auto* item = m_List->GetShownItemByItemIndex(index);
        // NAN makes every comparison of order or equality false, so an expected position fails for
        // an item that is not shown.
        return item ? SpanOf(item).m_Start : NAN;
    }
    // Needs at least one shown item.
    int First() const { return m_List->GetShownItemByIndex(0)->ItemIndex; }
    int Objects() const { return m_List->ContainerTrans()->ChildCount(); }

    // The shown items follow each other, show their own data and cover the view; no other one is active.
    testing::AssertionResult IsWhole(bool mayStretch = false) const
    {
        const int count = m_List->ShownItemCount();
        const auto active = m_List->ContainerTrans()->GetOwner()->AllInChildren<UIDynamicScrollViewItem>();
        // An empty list does not count as whole, and an active item that the list does not show is
        // a failure too.
        if (count == 0 || int(active.size()) != count)
            return testing::AssertionFailure() << count << " shown, " << active.size() << " active";
        const auto *first = m_List->GetShownItemByIndex(0), *last = m_List->GetShownItemByIndex(count - 1);
        for (int i = 1; i < count; ++i) {
            const auto *before = m_List->GetShownItemByIndex(i - 1), *item = m_List->GetShownItemByIndex(i);
            const float gap = SpanOf(item).m_Start - SpanOf(before).m_End;
            // Indices have to rise by one, so a loop that passes from its last item to its first
            // does not count as whole. The gap may be off by half a unit through rounding, and the
            // negated comparison also rejects NaN.
            if (item->ItemIndex != before->ItemIndex + 1 || item->UserIntData1 != item->ItemIndex ||
                !(std::abs(gap - kGap) < 0.51f))
                return testing::AssertionFailure()
                       << item->ItemIndex << " after " << before->ItemIndex << ", gap " << gap;
        }
        // With mayStretch, free space before item 0 is accepted, as when the content is pulled
        // beyond its end. Before any other item it remains a failure, because an earlier one
        // should fill it.
        if (!(SpanOf(first).m_Start < 0.51f) && !(mayStretch && first->ItemIndex == 0))
            return testing::AssertionFailure() << first->ItemIndex << " begins at " << SpanOf(first).m_Start;
        if (!(SpanOf(last).m_End > kSide - 0.51f) && !(mayStretch && last->ItemIndex == m_List->ItemTotalCount() - 1))
            return testing::AssertionFailure() << last->ItemIndex << " ends at " << SpanOf(last).m_End;
        return testing::AssertionSuccess();
    }

    tessel::Ref<UIDynamicScrollView> m_List;
    ListDirection m_Direction;
    Vec2 m_Forward{0}; // the way of a finger that brings later items
};

class ListInEachDirection : public ListTest, public testing::WithParamInterface<ListItemArrangeType> {
public:
    static auto All()
    {
        using enum ListItemArrangeType;
        return testing::Values(TopToBottom, BottomToTop, LeftToRight, RightToLeft);
    }
};
