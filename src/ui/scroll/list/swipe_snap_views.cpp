/*
 * Equips two list views with their snapping and, for the page view, fits the templates to the
 * screen before the list starts. The constructors put a swipe snap in place that borrows the
 * views' own fields, so values loaded later still reach it. In loop mode the page view also
 * changes how indices are wrapped and how shown items are looked up.
 */
#include "src/ui/scroll/list/swipe_snap_views.h"

#include "engine/ui/grid_layout.h"
#include "src/base/log/log_wrapper.h"
#include "src/luahost/script_manager.h"
#include "src/ui/scroll/list/swipe_snap.h"
#include "src/ui/scroll/scroll_errors.h"

#include <cmath>

namespace {

// A missing function, an answer without a number and an infinite or NaN one all give 0, which
// CheckItem takes as no size.
float AskScripts(const char* function) // 0 when they do not say
{
    const auto script = ScriptManager::GetFunction(function);
    const float size = script ? script->Invoke<std::optional<float>>().value_or(0) : 0;
    return std::isfinite(size) ? size : 0;
}

} // namespace

UIDynamicScrollViewWithSnapCondition::UIDynamicScrollViewWithSnapCondition()
{
    m_Snap = std::make_unique<SwipeSnap>(*this, m_Layout, m_Param, mItemSnapConditionPivot);
}

UIDynamicPageScrollView::UIDynamicPageScrollView()
{
    m_Snap = std::make_unique<PageSnap>(*this, m_Layout, m_Param, mItemSnapConditionPivot, mItemSnapVelocity);
}

void UIDynamicPageScrollView::InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                                           std::optional<InitParam> initParam)
{
    // The flag is set before the call, so the templates are sized once, even if a script starts
    // the list again meanwhile.
    if (!std::exchange(mHadCheckItem, true))
        CheckItem();
    // The scripts asked by CheckItem may have ended this view.
    if (Alive())
        UIDynamicScrollView::InitListView(itemTotalCount, std::move(onGetItemByIndex), initParam);
}

/// @calls ResolutionManager.RealWidth() -> number, ResolutionManager.RealHeight() -> number: the size of a page.
void UIDynamicPageScrollView::CheckItem()
{
    const float width = AskScripts("ResolutionManager.RealWidth");
    const float height = width > 0 ? AskScripts("ResolutionManager.RealHeight") : 0;
    if (height <= 0)
        return;
    LogWrapper::LogInfo("UIDynamicPageScrollView:CheckItem, realWidth=", width, " realHeight=", height);
    for (int i = 0; i < mItemPrefabDataList.Count(); ++i) {
        const tessel::SceneObject* prefab = mItemPrefabDataList.Get(i)->mItemPrefab.Get();
        // This resizes the template itself, so it has to happen before items are made from it.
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
    for (const auto& item : m_Layout.Shown())
        if (item && item->ItemIndex == itemIndex)
            return item.Get();
    return nullptr;
}

int32_t UIDynamicPageScrollView::HandleIndexForLoopScroll(int32_t oldIdx) const
{
    if (!m_ScrollLoopMode)
        return oldIdx;
    // With 5 items, -1 becomes 4 and 7 becomes 2. A negative index is raised by one round only, so
    // it must not lie below -5. The lower bound of 1 prevents a division by zero when there are no
    // items.
    return oldIdx < 0 ? oldIdx + std::max(m_LoopModeItemCount, 0) : oldIdx % std::max(m_LoopModeItemCount, 1);
}

void DescribeSwipeSnapViews()
{
    using Condition = UIDynamicScrollViewWithSnapCondition;
    using Page = UIDynamicPageScrollView;
    tessel::Describe<Condition, UIDynamicScrollView>("UIDynamicScrollViewWithSnapCondition")
        .Data("mItemSnapConditionPivot", &Condition::mItemSnapConditionPivot);
    // Its ScrollRect needs Inertia off, or a quick swipe turns several.
    tessel::Describe<Page, UIDynamicScrollView>("UIDynamicPageScrollView")
        .Data("mItemSnapConditionPivot", &Page::mItemSnapConditionPivot)
        .Data("mItemSnapVelocity", &Page::mItemSnapVelocity);
}
