/*
 * Shows a tall column of rows through a few row objects that are used over and over. Init clears
 * the old rows and puts the content at its top end, AddRows clones as many rows as the view can
 * touch, and OnValueChanged then carries objects from one end of the window to the other as the
 * content moves. items and currentFirst describe that window together, so they change together.
 * onShowItem and the rows' scripts may call back into the view, which is why the loops check the
 * state again on each pass.
 */
#include "src/ui/scroll/tower_scroll_view.h"

#include "engine/scene/scene_object.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

namespace {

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
    CheckLowerEdge();
    // items is emptied before the first row is switched off, so scripts that run in this loop find
    // no half-destroyed rows there.
    for (const auto& row : std::exchange(items, {}))
        if (row) {
            row->SetActive(false);
            tessel::Destroy(row.Get());
        }
    if (!Content() || !itemGo) // the rows' scripts have run
        return;
    if (m_Focus)
        m_Focus->Kill();
    itemHeight = itemHeigh;
    totalHeight = std::max(height, 0);
    onShowItem = std::move(onShow);
    scroll->Stop();
    scroll->m_OnScrolled.Remove({this, &TowerScrollView::OnValueChanged});
    scroll->m_OnScrolled.Add({this, &TowerScrollView::OnValueChanged});
    scroll->TellAnew();

    totalCount = int32_t(std::ceil(double(totalHeight) / itemHeight));
    Content()->SetSize(1, float(totalHeight));
    SetLocalY(*Content(), std::min(ViewHeight() - float(totalHeight), 0.0f));
    currentFirst = totalCount - NeededRows();
    itemGo->SetActive(false);
    AddRows();
    if (Content())
        CheckView(*this, *scroll->GetView());
}

void TowerScrollView::CheckLowerEdge() const // heights count from there
{
    const tessel::UiTransform &view = *scroll->GetView(), &content = *Content();
    CheckPivot(*this, "the viewport", view.GetPivot(), {view.GetPivot().x, 0});
    CheckPivot(*this, "the content", content.GetPivot(), {content.GetPivot().x, 0});
    if (content.GetAnchorMin().y != 0 || content.GetAnchorMax().y != 0)
        WarnOfFault(*this, "the content's anchors should be at the lower edge, with y 0");
}

int32_t TowerScrollView::NeededRows() const // wherever the view stands, it touches one more than it holds
{
    // Rows of 250 in a view of 600 need ceil(2.4) + 1 = 4: a view from 240 to 840 touches rows 0
    // to 3. The cap at totalCount keeps currentFirst in Init from going below 0.
    const double fitting = std::ceil(std::max(0.0, double(ViewHeight())) / itemHeight);
    return int32_t(std::min(fitting + 1, double(totalCount)));
}

void TowerScrollView::AddRows() // their scripts may set all up anew
{
    while (Content() && itemGo && ShownCount() < NeededRows()) {
        const tessel::Ref<tessel::SceneObject> row = tessel::Clone(*itemGo, Content());
        if (!row)
            return;
        row->GetTransform()->SetLocalScale(tessel::Vec3(1));
        row->GetTransform()->SetLocalPosition(tessel::Vec3(0));
        // Rows are added above the window until it reaches the last index, then below it. Either
        // way the object goes to the end from which ShowItem takes it.
        const bool top = currentFirst + ShownCount() < totalCount;
        items.emplace(top ? items.end() : items.begin(), row);
        row->SetActive(true);
        // Switching the row on may have run another Init, which filled items with other objects;
        // this row must then not be shown.
        if (items.empty() || (top ? items.back() : items.front()) != row)
            return;
        ShowItem(top ? currentFirst + ShownCount() - 1 : --currentFirst, top);
    }
}

void TowerScrollView::ShowItem(int32_t idx, bool top) // with the object from the window's other end
{
    if (items.empty())
        return;
    // With 49 to 43 shown, index 42 takes the object of 49 from the front to the back, and the
    // others keep their order.
    std::rotate(items.begin(), top ? items.end() - 1 : items.begin() + 1, items.end());
    tessel::SceneObject* row = (top ? items.front() : items.back()).Get();
    if (!row)
        return;
    row->GetTransform()->SetSiblingIndex(top ? 0 : INT32_MAX);
    // Multiplied as floats, so a large index cannot overflow an int32_t.
    SetLocalY(*row->GetTransform(), float(idx) * float(itemHeight));
    Notify(*this, onShowItem, idx, row);
}

int32_t TowerScrollView::LowestInView() const
{
    const double y = Content()->GetLocalPosition().y;
    const double most = std::max(totalCount - ShownCount(), 0);
    // At the top of 5000 in rows of 100 the floor gives 44, held to 43 so that 7 rows end at index
    // 49. A position that is not finite leaves the window where it is.
    return std::isfinite(y) ? int32_t(std::clamp(std::floor(-y / itemHeight), 0.0, most)) : currentFirst;
}

void TowerScrollView::OnValueChanged(tessel::Vec2)
{
    AddRows(); // the view may have grown
    // At most one pass per row, even if onShowItem moves the content meanwhile. A jump from 41 to
    // 0 with 7 rows first sets currentFirst to 7, then shows 6 down to 0.
    for (int32_t left = ShownCount(); left > 0 && Content(); --left) {
        const int64_t first = LowestInView();
        // Rows that a jump has passed over are not shown on the way.
        currentFirst = int32_t(std::clamp<int64_t>(currentFirst, first - ShownCount(), first + ShownCount()));
        if (currentFirst == first)
            return;
        if (currentFirst < first)
            ShowItem(currentFirst++ + ShownCount(), true);
        else
            ShowItem(--currentFirst, false);
    }
}

void TowerScrollView::FocusPosY(float posY, bool anim)
{
    if (!Content() || itemHeight == 0)
        RefuseCall(*this, "it is not set up, Init comes first");
    if (std::isnan(posY))
        RefuseCall(*this, "the height to focus on is not a number");
    const float view = std::trunc(ViewHeight());
    // Height 2500 in a view of 600 gives 300 - 2500 = -2200, within the -4400 to 0 that a content
    // of 5000 allows. The min comes last: for a content lower than the view, view - totalHeight is
    // positive and the result must be 0.
    const float target = std::min(std::max(std::trunc(view / 2) - posY, view - float(totalHeight)), 0.0f);
    if (m_Focus)
        m_Focus->Kill();
    scroll->Stop();
    if (!anim) {
        SetLocalY(*Content(), target);
        return scroll->HoldHere();
    }
    scroll->LetGo();
    m_Focus = tessel::Tween::AnchoredY(Content(), target, kFocusSeconds);
    m_Focus->SetEase(tessel::Ease::CubicOut);
}

void TowerScrollView::OnFrame()
{
    if (m_Focus && scroll && scroll->IsHeld(1)) // the finger takes over
        m_Focus->Kill();
}

void DescribeTowerScrollView()
{
    tessel::Describe<TowerScrollView, tessel::Component>("TowerScrollView")
        .Data("scroll", &TowerScrollView::scroll)
        .Data("itemGo", &TowerScrollView::itemGo)
        .Data("items", &TowerScrollView::items) // a clone that is set up replaces its copies of them
        .Method("Init", &TowerScrollView::Init)
        .Method("FocusPosY", &TowerScrollView::FocusPosY);
}
