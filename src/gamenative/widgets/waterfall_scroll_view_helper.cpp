/*
 * Keeps a window of consecutive rows, _startIndex to _endIndex, alive around a scroll rect's
 * viewport. OnScrolled calls Forward to add rows below and release those far above, or Backward
 * for the opposite. Rows come from the pool or as clones of the template, pass through the
 * callbacks into the content, and return to the pool on release. An empty window has _endIndex one
 * below _startIndex. Callbacks may call back into the list or destroy it, so state is settled
 * before they run and checked again afterwards.
 */
#include "src/gamenative/widgets/waterfall_scroll_view_helper.h"

#include "engine/data/text.h"
#include "engine/scene/scene_object.h"
#include "src/gamenative/runtime/qovagn_logger.h"

#include <algorithm>
#include <cmath>

using tessel::Ref, tessel::SceneObject, tessel::UiTransform, tessel::Vec2;

namespace {

constexpr float kMarginBelow = 20; // pixels
// A row goes once the row after it also ends above the viewport, so the spare row that Backward
// makes there is not released at once by RecycleTop.
constexpr int kRowsKeptAbove = 2;

// A part already assigned wins over the child of that name. Hiding the pool hides the rows put
// into it; hiding the template is why CreateItem activates its clones.
void FindAndHide(Ref<SceneObject>& part, const tessel::Transform& list, const char* name, const char* whenMissing)
{
    if (const tessel::Transform* child = part ? nullptr : list.Find(name))
        part = child->GetOwner();
    if (part)
        part->SetActive(false);
    else
        QOVAGNLogger::LogError(whenMissing);
}

} // namespace

void WaterfallScrollViewHelper::OnCreate()
{
    if (_scrollRect) // Fill came before the first show
        return;
    _scrollRect = GetOwner()->Get<tessel::ScrollRect>();
    if (_scrollRect) {
        _scrollRect->m_OnScrolled.Add({this, &WaterfallScrollViewHelper::OnScrolled});
        _scrollRect->TellAnew(); // it may have grown since it was filled
    }
    FindAndHide(itemTemplate, *GetTransform(), "itemTemplate", "请正确设置Item模版对象");
    FindAndHide(itemPool, *GetTransform(), "Container_pool", "请正确设置ItemPool对象");
    if (const auto* rect = itemTemplate ? itemTemplate->Get<UiTransform>() : nullptr) {
        itemHeight = rect->GetLocalRect().height;
        if (m_Pitch == 0)
            SetItemDefaultHeight(itemHeight);
    }
}

void WaterfallScrollViewHelper::OnDestroy()
{
    ClearDelegate();
    if (_scrollRect)
        _scrollRect->m_OnScrolled.Remove({this, &WaterfallScrollViewHelper::OnScrolled});
}

void WaterfallScrollViewHelper::ClearDelegate()
{
    _itemInitDelegate = _itemFillDelegate = _itemRecycleDelegate = nullptr;
    _onReachTop = _onReachBottom = nullptr;
}

bool WaterfallScrollViewHelper::IsWhole() const
{
    // The pitch belongs to the test because Forward and Backward divide by it, and at 0 no number
    // of rows would fill the viewport.
    return Alive() && _scrollRect && _scrollRect->GetContent() && _scrollRect->GetView() && itemTemplate && m_Pitch > 0;
}

void WaterfallScrollViewHelper::SetItemCount(int count)
{
    _itemCount = std::max(count, 0);
    SizeContent();
    // With rows 18 to 23 shown, a count of 22 releases 23 and 22. A count of 10 releases all six,
    // and the empty window, then starting at 18, moves to 10.
    while (_endIndex >= std::max(_itemCount, _startIndex))
        RecycleItemForIndex(_endIndex--);
    if (_startIndex > _itemCount)
        MoveEmptyWindowTo(_itemCount);
    if (_scrollRect)
        _scrollRect->TellAnew(); // of itself it tells nothing as long as all rows fit
}

void WaterfallScrollViewHelper::SetItemDefaultHeight(float pitch)
{
    // NaN fails the first test and infinity the second; either leaves the former pitch in place.
    if (pitch > 0 && std::isfinite(pitch))
        m_Pitch = pitch;
    else
        QOVAGNLogger::LogError(
            tessel::Format("The rows of {0} need a height above 0, not {1}", GetOwner()->GetName(), pitch));
}

void WaterfallScrollViewHelper::SizeContent()
{
    // The last row counts with its own height: 3 rows 100 high at a pitch of 120 give 240 + 100 =
    // 340.
    if (IsWhole())
        _scrollRect->GetContent()->SetSize(1, ContentHeight());
}

void WaterfallScrollViewHelper::SetOffset(float offset)
{
    if (!IsWhole())
        return;
    UiTransform* content = _scrollRect->GetContent();
    content->SetAnchoredPosition({content->GetAnchoredPosition().x, offset});
}

void WaterfallScrollViewHelper::Fill()
{
    OnCreate();
    // isFill is set only on a whole list, so a Fill that came too early can be repeated.
    if (!IsWhole() || std::exchange(isFill, true))
        return;
    MoveEmptyWindowTo(0);
    SetOffset(0);
    SizeContent();
    Forward();
}

void WaterfallScrollViewHelper::Clear()
{
    isFill = false;
    ClearItem();
}

void WaterfallScrollViewHelper::ClearItem()
{
    MoveEmptyWindowTo(0);
    if (!IsWhole())
        return;
    _scrollRect->Stop();
    _lastContentPositionY = Offset();
}

void WaterfallScrollViewHelper::SliderToIndex(int number)
{
    if (number < 1 || number > _itemCount)
        return;
    ClearItem();
    MoveEmptyWindowTo(number - 1);
    if (!IsWhole())
        return;
    // Rows near the end cannot reach the top: with 48 rows of 100 and a viewport of 450, row 48
    // begins at 4700 but the offset stops at 4350. Backward then adds the rows shown above it.
    const float _maxMove = std::max(ContentHeight() - ViewHeight(), 0.0f);
    SetOffset(std::min(_maxMove, TopOf(number - 1)));
    Forward();
    Backward();
}

// Releases the last shown object and fills the others anew under the numbers they had. The fill
// callback runs within this call, so the caller's data must have lost its entry already.
void WaterfallScrollViewHelper::DeleteItem(int number)
{
    if (number < 1 || number > _itemCount)
        return;
    --_itemCount;
    SizeContent();
    if (_endIndex < number - 1)
        return;
    RecycleItemForIndex(_endIndex--);
    _startIndex = std::min(_startIndex, _endIndex + 1);
    RefreshLayout(_startIndex + 1);
    Backward();
    Forward();
}

void WaterfallScrollViewHelper::RefreshLayout(int number)
{
    const int first = std::max(_startIndex + 1, number) - 1;
    if (first >= _itemCount || !RowAt(first))
        return;
    for (int index = first; index <= _endIndex; ++index) {
        SceneObject* row = RowAt(index);
        if (row && index > first)
            Place(*row, index);
        if (row && _itemFillDelegate)
            _itemFillDelegate(row, index + 1);
    }
    Forward();
}

void WaterfallScrollViewHelper::OnPointer(tessel::PointerKind, const tessel::PointerData&)
{
    if (IsWhole() && Offset() < 0 && _onReachTop)
        _onReachTop();
    if (IsWhole() && Offset() > ContentHeight() - ViewHeight() && _onReachBottom)
        _onReachBottom();
}

void WaterfallScrollViewHelper::OnScrolled(Vec2 position)
{
    if (!isFill || !IsWhole())
        return;
    const bool isStretched = position.y < 0 || position.y > 1; // it may show more all the same as it springs back
    // A short way back after scrolling up may lay the viewport's edge bare too: no margin is kept below then.
    const float offset = Offset(), moved = isStretched ? 0 : offset - _lastContentPositionY;
    // A bare edge counts however small the step: with index 5 shown last, a pitch of 100 and a
    // viewport of 450, index 6 is due once the offset passes 150.
    const bool forward =
        moved > MOVE_DELTA || (_endIndex < _itemCount - 1 && TopOf(_endIndex + 1) < offset + ViewHeight());
    const bool backward = moved < -MOVE_DELTA || (_startIndex > 0 && TopOf(_startIndex) > offset);
    // Kept while nothing is done, so that small moves add up: two of 15 pixels make 30, which is
    // above MOVE_DELTA.
    if (forward || backward)
        _lastContentPositionY = offset;
    if (forward)
        Forward();
    if (backward)
        Backward();
}

// A jump starts at the first row RecycleTop would keep: at offset 2050 and a pitch of 100 that is
// ceil(20.5) - 2 = 19. The index stays a double because a far offset may not fit an int.
void WaterfallScrollViewHelper::Forward()
{
    // After a jump, the rows on the way would only be made to be released.
    if (IsWhole())
        if (const double firstKept = std::ceil(Offset() / m_Pitch) - kRowsKeptAbove; firstKept > _endIndex + 1)
            MoveEmptyWindowTo(firstKept);
    const float margin = std::min(kMarginBelow, m_Pitch); // of the last row; it may stand that far into the viewport
    while (IsWhole() && _endIndex < _itemCount - 1 && TopOf(_endIndex) + margin < Offset() + ViewHeight())
        if (!CreateItem(++_endIndex))
            return;
    RecycleTop();
}

// A jump starts below the last row RecycleBottom would keep: at offset 500 with a viewport of 450
// and a pitch of 100 that is index 9, and the window grows from there up to index 4.
void WaterfallScrollViewHelper::Backward()
{
    if (IsWhole())
        if (const double lastKept = std::floor((Offset() + ViewHeight()) / m_Pitch); lastKept < _startIndex - 1)
            MoveEmptyWindowTo(lastKept + 1);
    while (IsWhole() && _startIndex > 0 && Offset() < TopOf(_startIndex + 1))
        if (!CreateItem(--_startIndex))
            return;
    RecycleBottom();
}

void WaterfallScrollViewHelper::RecycleTop()
{
    while (IsWhole() && _startIndex <= _endIndex && TopOf(_startIndex + kRowsKeptAbove) < Offset())
        RecycleItemForIndex(_startIndex++);
}

void WaterfallScrollViewHelper::RecycleBottom()
{
    while (IsWhole() && _startIndex <= _endIndex && TopOf(_endIndex) > Offset() + ViewHeight())
        RecycleItemForIndex(_endIndex--);
}

void WaterfallScrollViewHelper::MoveEmptyWindowTo(double index)
{
    // Clamped before the cast, since converting a double beyond int's range is undefined. Window
    // and map are reset before the callbacks, so rows made by one of them are not released by this
    // loop.
    _startIndex = static_cast<int>(std::clamp<double>(index, 0, _itemCount));
    _endIndex = _startIndex - 1;
    for (const auto& [shown, row] : std::exchange(_onAirItemDict, {}))
        RecycleItem(row, shown);
}

// A row lies in the pool while it is filled, and stays there when its callback fails: it is taken all the same.
SceneObject* WaterfallScrollViewHelper::FirstIdleRow() const
{
    for (int i = 0; itemPool && i < itemPool->GetTransform()->ChildCount(); ++i) {
        SceneObject* row = itemPool->GetTransform()->Child(i)->GetOwner();
        if (std::ranges::none_of(_onAirItemDict, [&](const auto& shown) { return shown.second == row; }))
            return row;
    }
    return nullptr;
}

bool WaterfallScrollViewHelper::CreateItem(int index)
{
    SceneObject* idle = FirstIdleRow();
    const Ref<SceneObject> row = idle ? idle : Clone(*itemTemplate);
    // Entered before the callbacks run, so that FirstIdleRow passes over this row while it still
    // hangs in the pool.
    _onAirItemDict[index] = row;
    // Comparing the object too catches a callback that released this row and gave its index
    // another.
    auto isStillWanted = [&] { return row && row == RowAt(index) && IsWhole(); };
    if (!idle) {
        row->SetActive(true);
        if (_itemInitDelegate)
            _itemInitDelegate(row.Get(), index + 1);
    }
    if (!isStillWanted())
        return false;
    row->SetName("item_" + std::to_string(index));
    if (_itemFillDelegate)
        _itemFillDelegate(row.Get(), index + 1);
    if (!isStillWanted())
        return false;
    row->GetTransform()->SetParent(_scrollRect->GetContent(), false);
    row->GetTransform()->SetLocalScale(tessel::Vec3(1));
    Place(*row, index);
    return true;
}

void WaterfallScrollViewHelper::Place(SceneObject& row, int index)
{
    if (auto* rect = row.Get<UiTransform>())
        rect->SetAnchoredPosition({0, -TopOf(index)});
}

// Leaves the window's bounds to the caller. An index without a row is ignored.
void WaterfallScrollViewHelper::RecycleItemForIndex(int index)
{
    if (const auto shown = _onAirItemDict.extract(index))
        RecycleItem(shown.mapped(), index);
}

void WaterfallScrollViewHelper::RecycleItem(const Ref<SceneObject>& row, int index)
{
    if (row && _itemRecycleDelegate)
        _itemRecycleDelegate(row.Get(), index + 1);
    if (row && itemPool)
        row->GetTransform()->SetParent(itemPool->GetTransform(), false);
}

SceneObject* WaterfallScrollViewHelper::RowAt(int index) const
{
    const auto found = _onAirItemDict.find(index);
    return found == _onAirItemDict.end() ? nullptr : found->second.Get();
}

void DescribeWaterfallScrollViewHelper()
{
    using W = WaterfallScrollViewHelper;
    tessel::Describe<W, tessel::Component>("WaterfallScrollViewHelper")
        .Data("itemTemplate", &W::itemTemplate)
        .Data("itemPool", &W::itemPool)
        .Property("ItemCount", &W::ItemCount, &W::SetItemCount)
        .Property("ItemDefaultHeight", &W::ItemDefaultHeight, &W::SetItemDefaultHeight)
        .Method("Fill", &W::Fill)
        .Method("Clear", &W::Clear)
        .Method("ClearItem", &W::ClearItem)
        .Method("SliderToIndex", &W::SliderToIndex)
        .Method("DeleteItem", &W::DeleteItem)
        .Method("RefreshLayout", &W::RefreshLayout)
        .Method("RecycleItemForIndex", &W::RecycleItemForIndex)
        .Method("SetItemInitDelegate", &W::SetItemInitDelegate)
        .Method("SetItemFillDelegate", &W::SetItemFillDelegate)
        .Method("SetItemRecycleDelegate", &W::SetItemRecycleDelegate)
        .Method("OnReachTop", &W::OnReachTop)
        .Method("OnReachBottom", &W::OnReachBottom)
        .Method("ClearDelegate", &W::ClearDelegate);
}
