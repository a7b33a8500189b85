#include "src/ui/scroll/list/swipe_snap_views.h"

#include "engine/data/text.h"
#include "engine/scene/time.h"
#include "engine/ui/grid_layout.h"
#include "src/base/log/log_wrapper.h"
#include "src/luahost/script_manager.h"
#include "src/ui/scroll/scroll_errors.h"

#include <cmath>
#include <limits>

using tessel::Format;

namespace {

template <class... A>
void LogTrace(const char* form, const A&... values)
{
    LogWrapper::LogDebug([&] { return Format(form, values...); });
}

float AskScripts(const char* function) // 0 when they do not say
{
    const auto script = ScriptManager::GetFunction(function);
    const float size = script ? script->Invoke<std::optional<float>>().value_or(0) : 0;
    return std::isfinite(size) ? size : 0;
}

} // namespace

void ASwipeSnapView::OnBeginDrag(const tessel::PointerData& eventData)
{
    UIDynamicScrollView::OnBeginDrag(eventData);
    NoteDirection(eventData);
}

void ASwipeSnapView::OnDrag(const tessel::PointerData& eventData)
{
    UIDynamicScrollView::OnDrag(eventData);
    NoteDirection(eventData);
}

void ASwipeSnapView::NoteDirection(const tessel::PointerData& event)
{
    for (int axis : {0, 1})
        if (event && event->m_Delta[axis] != 0)
            mDragDir[axis] = event->m_Delta[axis];
}

// Walks towards the edge through which items come in, up to the last one whose snap point has crossed it.
UIDynamicScrollViewItem* ASwipeSnapView::FindSnapItem() const
{
    const float drag = m_Direction.m_Sign * mDragDir[m_Direction.m_Axis];
    if (drag == 0)
        return nullptr;
    const bool forward = drag < 0;
    const int32_t step = forward ? 1 : -1;
    const float share = mItemSnapConditionPivot[m_Direction.m_Axis], view = ViewPortSize();
    float edge = forward ? SpanInViewPort(*mItemList.front()).m_Start : SpanInViewPort(*mItemList.back()).m_End;
    float least = std::numeric_limits<float>::max();
    int32_t found = -1;
    for (int32_t place = forward ? 0 : ShownItemCount() - 1; const Item* item = GetShownItemByIndex(place);
         place += step) {
        const float point = edge + float(step) * share * SizeOf(*item), distance = forward ? view - point : point;
        TraceVisit(forward, point, distance, place);
        if (!(distance > 0 && distance < least))
            break;
        least = distance;
        found = place;
        edge += float(step) * StrideOf(*item);
    }
    if (found >= 0 && Traced() >= Trace::Moves)
        LogTrace("UIDynamicScrollViewWithSnapCondition:curIndex={0} isDraggind={1}", found, IsDraging());
    return GetShownItemByIndex(found);
}

void ASwipeSnapView::TraceVisit(bool forward, float point, float distance, int32_t place) const
{
    if (Traced() == Trace::Searches)
        LogTrace("UIDynamicScrollViewWithSnapCondition:viewport={0} item={1} curDist={2} i={3}{4}",
                 forward ? m_Direction.m_Sign * ViewPortSize() : 0, m_Direction.m_Sign * point, distance, place,
                 forward ? " scroll toTop" : "");
}

void ASwipeSnapView::OnSnapMoved(const SnapMove& move)
{
    if (Traced() >= Trace::Moves) {
        LogTrace("UIDynamicScrollViewWithSnapCondition:{0} mCurSnapData.mCurSnapVal={1} "
                 "mCurSnapData.mTargetSnapVal={2} mCurSnapNearestItemIndex={3} dt={4} "
                 "isDraggind={5}",
                 StepName(), mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal, CurSnapNearestItemIndex(),
                 move.m_Way, IsDraging());
        if (move.m_Finished)
            LogTrace("UIDynamicScrollViewWithSnapCondition:** Set SnapMoveFinish");
    }
    if (move.m_Finished)
        mDragDir = tessel::Vec2(0);
    if (move.m_OutsideRange) {
        LogTrace("UIDynamicScrollViewWithSnapCondition:pos {0} outside range, SnapStatus.SnapMoving, Set NoTargetSet, "
                 "mCurSnapNearestItemIndex={1}",
                 IsVertList() ? "y" : "x", CurSnapNearestItemIndex());
        mCurSnapData.mSnapStatus = SnapStatus::NoTargetSet;
    }
}

void UIDynamicPageScrollView::InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                                           std::optional<InitParam> initParam)
{
    if (!std::exchange(mHadCheckItem, true))
        CheckItem();
    if (Alive())
        UIDynamicScrollView::InitListView(itemTotalCount, std::move(onGetItemByIndex), initParam);
}

void UIDynamicPageScrollView::CheckItem()
{
    const float width = AskScripts("ResolutionManager.RealWidth");
    const float height = width > 0 ? AskScripts("ResolutionManager.RealHeight") : 0;
    if (height <= 0)
        return;
    LogWrapper::LogInfo("UIDynamicPageScrollView:CheckItem, realWidth=", width, " realHeight=", height);
    for (int i = 0; i < mItemPrefabDataList.Count(); ++i) {
        const tessel::SceneObject* prefab = mItemPrefabDataList.Get(i)->mItemPrefab.Get();
        if (auto* rect = prefab ? prefab->Get<tessel::UiTransform>() : nullptr)
            rect->SetSizeDelta({width, height});
        if (prefab && prefab->Get<tessel::GridLayout>())
            LogWrapper::LogError(TitleOf(*this) + ": the page \"" + prefab->GetName() +
                                 "\" does not need a GridLayout, delete it");
    }
}

UIDynamicScrollViewItem* UIDynamicPageScrollView::GetShownItemByItemIndex(int32_t itemIndex) const
{
    if (!m_ScrollLoopMode)
        return UIDynamicScrollView::GetShownItemByItemIndex(itemIndex);
    for (const auto& item : mItemList)
        if (item && item->ItemIndex == itemIndex)
            return item.Get();
    return nullptr;
}

int32_t UIDynamicPageScrollView::HandleIndexForLoopScroll(int32_t oldIdx) const
{
    if (!m_ScrollLoopMode)
        return oldIdx;
    return oldIdx < 0 ? oldIdx + std::max(m_LoopModeItemCount, 0) : oldIdx % std::max(m_LoopModeItemCount, 1);
}

float UIDynamicPageScrollView::NextSnapValue()
{
    return tessel::Lerp(mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal,
                        tessel::Time::Delta() * mItemSnapVelocity);
}

void DescribeSwipeSnapViews()
{
    using Condition = UIDynamicScrollViewWithSnapCondition;
    using Page = UIDynamicPageScrollView;
    tessel::Describe<Condition, UIDynamicScrollView>("UIDynamicScrollViewWithSnapCondition")
        .Data("mItemSnapConditionPivot", &Condition::mItemSnapConditionPivot);
    tessel::Describe<Page, UIDynamicScrollView>("UIDynamicPageScrollView")
        .Data("mItemSnapConditionPivot", &Page::mItemSnapConditionPivot)
        .Data("mItemSnapVelocity", &Page::mItemSnapVelocity);
}
