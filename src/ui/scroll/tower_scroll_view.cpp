#include "src/ui/scroll/tower_scroll_view.h"

#include "engine/scene/scene_object.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kBelowView = 100; // the window begins this far under the view
constexpr float kFocusSeconds = 0.4f;

void SetLocalY(tessel::Transform& transform, float y)
{
    const tessel::Vec3 at = transform.GetLocalPosition();
    transform.SetLocalPosition({at.x, y, at.z});
}

} // namespace

void TowerScrollView::Init(int32_t height, int32_t itemHeigh, ShowCallback onShow)
{
    if (!scroll)
        scroll = GetOwner()->Get<tessel::ScrollRect>();
    if (!Content())
        return LogFault(*this, "cannot be set up, it needs a ScrollRect with a content");
    if (!itemGo)
        return LogFault(*this, "cannot be set up, it needs a row template in itemGo");
    if (itemHeigh <= 0)
        return LogFault(*this, "cannot be set up, its rows need a height above 0");
    itemHeight = itemHeigh;
    totalHeight = std::max(height, 0);
    onShowItem = std::move(onShow);
    scroll->m_OnMoved.Add({this, &TowerScrollView::OnValueChanged});

    totalCount = int32_t(std::ceil(double(totalHeight) / itemHeight));
    Content()->SetSize(1, float(totalHeight));
    const double fitting = std::ceil(std::max(0.0, double(ViewHeight())) / itemHeight);
    const auto shownCount = int32_t(std::min(fitting + 1, double(totalCount)));
    SetLocalY(*Content(), std::min(ViewHeight() - float(totalHeight), 0.0f));

    currentFirst = totalCount - shownCount;
    items.clear();
    itemGo->SetActive(false);
    while (ShownCount() < shownCount && Content() && itemGo) {
        tessel::SceneObject* row = tessel::Clone(*itemGo, Content());
        row->GetTransform()->SetLocalScale(tessel::Vec3(1));
        row->GetTransform()->SetLocalPosition(tessel::Vec3(0));
        items.emplace_back(row);
        row->SetActive(true);
        ShowItem(currentFirst + ShownCount() - 1, true);
    }
}

void TowerScrollView::ShowItem(int32_t idx, bool top) // with the object from the window's other end
{
    if (items.empty())
        return;
    std::rotate(items.begin(), top ? items.end() - 1 : items.begin() + 1, items.end());
    tessel::SceneObject* row = (top ? items.front() : items.back()).Get();
    if (!row)
        return;
    row->GetTransform()->SetSiblingIndex(top ? 0 : INT32_MAX);
    SetLocalY(*row->GetTransform(), float(idx) * float(itemHeight));
    Notify(*this, onShowItem, idx, row);
}

void TowerScrollView::OnValueChanged(tessel::Vec2)
{
    if (!Content() || !std::isfinite(Content()->GetLocalPosition().y))
        return;
    const double wanted = (std::trunc(-Content()->GetLocalPosition().y) - kBelowView) / itemHeight;
    const auto first = int32_t(std::clamp(wanted, 0.0, double(std::max(totalCount - ShownCount(), 0))));
    // Rows that a jump has passed over are not shown on the way.
    currentFirst = int32_t(std::clamp<int64_t>(currentFirst, first - ShownCount(), int64_t(first) + ShownCount()));
    for (int32_t left = std::abs(first - currentFirst); left > 0 && currentFirst != first; --left)
        if (currentFirst < first)
            ShowItem(currentFirst++ + ShownCount(), true);
        else
            ShowItem(--currentFirst, false);
}

void TowerScrollView::FocusPosY(float posY, bool anim)
{
    if (!Content() || itemHeight == 0)
        RefuseCall(*this, "it is not set up, Init comes first");
    if (std::isnan(posY))
        RefuseCall(*this, "the height to focus on is not a number");
    const float view = std::trunc(ViewHeight());
    const float target = std::min(std::max(std::trunc(view / 2) - posY, view - float(totalHeight)), 0.0f);
    if (m_Focus)
        m_Focus->Kill();
    if (!anim)
        return SetLocalY(*Content(), target);
    m_Focus = tessel::Tween::AnchoredY(Content(), target, kFocusSeconds);
    m_Focus->SetEase(tessel::Ease::CubicOut);
}

void DescribeTowerScrollView()
{
    tessel::Describe<TowerScrollView, tessel::Component>("TowerScrollView")
        .Data("scroll", &TowerScrollView::scroll)
        .Data("itemGo", &TowerScrollView::itemGo)
        .Method("Init", &TowerScrollView::Init)
        .Method("FocusPosY", &TowerScrollView::FocusPosY);
}
