/*
 * Turns the drags of one or two fingers into the position and scale of a content. OnBeginDrag and
 * OnEndDrag keep curTouchCount and _dict, and the count picks the mode: at one, OnDrag pans from
 * the anchor set by BeginPan; at two, OnFrame zooms from the stored records. OnLateFrame brings
 * the content back inside the view while no pan runs. Changes go through UpdateContentScale and
 * SetContentAnchoredPosition, which call the script callbacks only on a real change.
 */
#include "src/ui/scroll/scalable_scroll_rect.h"

#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

using tessel::PointerData;
using tessel::Vec2;

namespace {

constexpr float kNoWay = 0.001f; // units; below it lies the noise of rounding, which would never come to rest

float CityBlocks(Vec2 a, Vec2 b)
{
    return std::abs(a.x - b.x) + std::abs(a.y - b.y);
}

} // namespace

void ScalableScrollRect::Init(Vec2 scaleRange, float damping)
{
    _scaleRange = scaleRange;
    _damping = damping;
}

void ScalableScrollRect::SetViewport(tessel::UiTransform* rect)
{
    m_Viewport = rect;
    MarkLayout();
}

void ScalableScrollRect::UpdateContentScale(float scale)
{
    if (!m_Content)
        RefuseCall(*this, "it has no content to scale");
    // Comparing x is enough, since the scale is set below as one value for all axes.
    if (!std::isfinite(scale) || scale == m_Content->GetLocalScale().x)
        return;
    m_Content->SetLocalScale(tessel::Vec3(scale));
    Notify(*this, onContentScaleChanged, scale);
}

Vec2 ScalableScrollRect::CalculateOffset(Vec2 delta) const
{
    // The flags count as 1 or 0, so a locked axis gets no correction.
    return tessel::ScrollBounds::Measure(*ViewRect(), *m_Content).WayBack(delta) * Vec2(m_Horizontal, m_Vertical);
}

void ScalableScrollRect::SetContentAnchoredPosition(Vec2 position)
{
    if (!m_Content)
        return;
    const Vec2 now = m_Content->GetAnchoredPosition();
    position = {m_Horizontal ? position.x : now.x, m_Vertical ? position.y : now.y};
    // A way that is not a number fails the first comparison, hence the second test.
    if (const float way = CityBlocks(position, now); way < kNoWay || !std::isfinite(way))
        return;
    m_Content->SetAnchoredPosition(position);
    Notify(*this, OnContentPosChanged);
}

void ScalableScrollRect::OnBeginDrag(const PointerData& eventData)
{
    if (!eventData || !IsRunning())
        return;
    _dict[eventData->m_PointerId] = eventData; // the first finger too: it may rest while the second one zooms
    if (++curTouchCount == 1)
        BeginPan(eventData);
}

void ScalableScrollRect::BeginPan(const PointerData& event)
{
    isScale2Drag = false;
    if (!tessel::IsPrimary(event) || !IsWhole())
        return;
    m_PointerStartLocalCursor = tessel::LocalPointOf(*event, *ViewRect()).value_or(Vec2(0));
    m_ContentStartPosition = m_Content->GetAnchoredPosition();
}

void ScalableScrollRect::OnDrag(const PointerData& eventData)
{
    if (!eventData || curTouchCount == 0)
        return;
    _dict[eventData->m_PointerId] = eventData;
    if (!IsDragging())
        return;
    // One of two fingers has left. This move only sets a new anchor, since the old one belongs to
    // the earlier pan and would make the content jump.
    if (isScale2Drag)
        return BeginPan(eventData);
    const bool pans = tessel::IsPrimary(eventData) && IsWhole();
    if (const auto finger = pans ? tessel::LocalPointOf(*eventData, *ViewRect()) : std::nullopt) {
        const Vec2 wanted = m_ContentStartPosition + (*finger - m_PointerStartLocalCursor);
        // The correction is worked out for the wanted move, so the content stops right at the
        // edge. A content of 1000 units in a view of 600 has 200 to spare: from y 30 a finger
        // going up by 300 wants 330, the correction is -130 and it lands on 200.
        SetContentAnchoredPosition(wanted + CalculateOffset(wanted - m_Content->GetAnchoredPosition()));
    }
}

void ScalableScrollRect::OnEndDrag(const PointerData& eventData)
{
    if (eventData)
        _dict.erase(eventData->m_PointerId);
    // Taken before the count drops: only the step from two fingers to one asks for a new anchor.
    isScale2Drag = IsScaling();
    // An end without a begin, as after OnDisable, must not push the count below 0, or the next
    // first finger would not count as 1 and would not pan.
    curTouchCount = std::max(curTouchCount - 1, 0);
}

void ScalableScrollRect::OnPointer(tessel::PointerKind kind, const PointerData& event)
{
    tessel::SendDrag(*this, kind, event);
}

void ScalableScrollRect::OnFrame()
{
    // Only the pointers with ids 0 and 1 zoom; a pair with other ids leaves the scale alone.
    if (!IsScaling() || !m_Content || !_dict.contains(0) || !_dict.contains(1))
        return;
    const tessel::PointerEvent &a = *_dict[0], &b = *_dict[1];
    const float spread =
        CityBlocks(a.m_Position, b.m_Position) - CityBlocks(a.m_Position - a.m_Delta, b.m_Position - b.m_Delta);
    // With a width of 1000 and a damping of 0.25, fingers that part by 125 units add 125 / 250 =
    // 0.5.
    const float scale = spread / (m_Content->GetLocalRect().width * _damping) + m_Content->GetLocalScale().x;
    UpdateContentScale(std::min(std::max(scale, _scaleRange.x), _scaleRange.y)); // what is not a number stays so
}

void ScalableScrollRect::OnLateFrame()
{
    // Until the first rebuild has come through, the layout is brought up to date here, so that the
    // bounds measured below fit it.
    if (IsWhole() && !IsScaling() && !m_HasRebuiltLayout)
        tessel::Canvas::UpdateAll();
    // This also runs during a zoom, as a shrinking content can uncover an edge of the view.
    if (IsWhole() && !IsDragging())
        SetContentAnchoredPosition(m_Content->GetAnchoredPosition() + CalculateOffset(Vec2(0)));
}

void ScalableScrollRect::Rebuild(tessel::LayoutStage executing)
{
    if (executing == tessel::LayoutStage::After)
        m_HasRebuiltLayout = true;
}

void ScalableScrollRect::OnDisable() // hidden, it does not hear the end of its drags
{
    m_HasRebuiltLayout = isScale2Drag = false;
    curTouchCount = 0;
    _dict.clear();
    MarkLayout();
}

void DescribeScalableScrollRect()
{
    using S = ScalableScrollRect;
    // Four fields appear under two names, with and without the prefix; only viewport goes through
    // a setter, because a new one needs a layout.
    tessel::Describe<S, tessel::Component>("ScalableScrollRect")
        .Data("m_Viewport", &S::m_Viewport)
        .Data("m_Content", &S::m_Content)
        .Data("m_Horizontal", &S::m_Horizontal)
        .Data("m_Vertical", &S::m_Vertical)
        .Data("_scaleRange", &S::_scaleRange)
        .Data("_damping", &S::_damping)
        .Property("viewport", &S::viewport, &S::SetViewport)
        .Data("content", &S::m_Content)
        .Data("horizontal", &S::m_Horizontal)
        .Data("vertical", &S::m_Vertical)
        .Data("OnContentPosChanged", &S::OnContentPosChanged)
        .Data("onContentScaleChanged", &S::onContentScaleChanged)
        .Method("Init", &S::Init)
        .Method("UpdateContentScale", &S::UpdateContentScale)
        .Method("IsDragging", &S::IsDragging)
        .Method("IsScaling", &S::IsScaling)
        .Method("OnBeginDrag", &S::OnBeginDrag)
        .Method("OnDrag", &S::OnDrag)
        .Method("OnEndDrag", &S::OnEndDrag)
        .Method("Rebuild", &S::Rebuild)
        .Method("LayoutComplete", &S::LayoutComplete)
        .Method("GraphicUpdateComplete", &S::GraphicUpdateComplete);
}
