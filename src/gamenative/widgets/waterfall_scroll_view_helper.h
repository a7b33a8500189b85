// Makes a list of any length of the vertical scroll rect on its object: only the rows near the viewport exist, the
// others wait in a hidden pool. All rows have one pitch.
//
// Row numbers count from 1, indices from 0. The offset is how far the content has moved up.
#pragma once
#include "engine/ui/scroll_rect.h"

#include <map>

class WaterfallScrollViewHelper : public tessel::Component, public tessel::IPointerHandler {
public:
    using RowCallback = tessel::Delegate<void(tessel::SceneObject* row, int number)>;
    static constexpr int MOVE_DELTA = 20; // pixels of scrolling after which the rows are looked at

    int ItemCount() const { return _itemCount; }
    void SetItemCount(int count);                       // releases the rows beyond it
    float ItemDefaultHeight() const { return m_Pitch; } // the template's height at first
    void SetItemDefaultHeight(float pitch);             // refused unless above 0

    void Fill();      // shows the first rows and follows the scrolling from now on
    void Clear();     // the opposite
    void ClearItem(); // releases every row
    void SliderToIndex(int number);
    void DeleteItem(int number);
    void RefreshLayout(int number); // fills the shown rows from this one on again
    void RecycleItemForIndex(int index);

    void SetItemInitDelegate(RowCallback callback) { _itemInitDelegate = std::move(callback); } // once an object
    void SetItemFillDelegate(RowCallback callback) { _itemFillDelegate = std::move(callback); }
    void SetItemRecycleDelegate(RowCallback callback) { _itemRecycleDelegate = std::move(callback); }
    // A drag has ended beyond the list's end.
    void OnReachTop(tessel::Delegate<void()> callback) { _onReachTop = std::move(callback); }
    void OnReachBottom(tessel::Delegate<void()> callback) { _onReachBottom = std::move(callback); }
    void ClearDelegate();

    void OnCreate() override;
    void OnDestroy() override;
    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::EndDrag); }
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;

    tessel::Ref<tessel::SceneObject> itemTemplate, itemPool; // none: the children "itemTemplate" and "Container_pool"

private:
    bool IsWhole() const; // any callback may have destroyed a part
    float Offset() const { return _scrollRect->GetContent()->GetAnchoredPosition().y; }
    void SetOffset(float offset);
    float ViewHeight() const { return _scrollRect->GetView()->GetLocalRect().height; }
    float TopOf(int index) const { return float(index) * m_Pitch; } // below the content's top
    float ContentHeight() const { return TopOf(_itemCount - 1) + itemHeight; }
    void SizeContent();

    void OnScrolled(tessel::Vec2 position);
    void Forward();
    void Backward();
    void RecycleTop();
    void RecycleBottom();
    void MoveEmptyWindowTo(double index);

    tessel::SceneObject* FirstIdleRow() const;
    bool CreateItem(int index); // false: a callback has taken the list elsewhere
    void Place(tessel::SceneObject& row, int index);
    void RecycleItem(const tessel::Ref<tessel::SceneObject>& row, int index);
    tessel::SceneObject* RowAt(int index) const;

    RowCallback _itemInitDelegate, _itemFillDelegate, _itemRecycleDelegate;
    tessel::Delegate<void()> _onReachTop, _onReachBottom;
    tessel::Ref<tessel::ScrollRect> _scrollRect;
    std::map<int, tessel::Ref<tessel::SceneObject>> _onAirItemDict; // the shown rows by index
    int _startIndex = 0, _endIndex = -1;                            // the window: the first and the last of them
    int _itemCount = 0;
    float itemHeight = 0, m_Pitch = 0;
    float _lastContentPositionY = 0; // the offset when the rows were last looked at
    bool isFill = false;
};

void DescribeWaterfallScrollViewHelper();
