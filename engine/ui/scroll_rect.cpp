/*
 * Moves the content by changing its anchored position, from a finger, a bar, code or its own
 * speed. A drag stores where finger and content began, and OnDrag works from that base rather than
 * adding up small steps. Once a frame OnLateFrame either glides or measures the finger's speed,
 * then remembers the position, updates the bars and reports changes. Bars and handlers may run
 * foreign code, so Alive is asked again between these steps.
 */
#include "engine/ui/scroll_rect.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <cmath>

namespace tessel {

namespace {

constexpr float kSpeedKept = 0.1f;     // after a second
constexpr float kLeastSpeed = 1;       // units a second
constexpr float kSpeedFollowing = 10;  // a second: the speed is that of the finger's last tenth of a second
constexpr float kReturnSeconds = 0.1f; // of a stretched end
constexpr float kStretch = 0.5f;       // of the finger's way beyond an end
constexpr float kNoWay = 0.001f;       // units; below it lies the noise of rounding

// Content that begins 50 before the view with a range of 200 is at 0.25. Without a range, or with
// one that is not a number, the axis number itself is the answer: 0 for left, 1 for top.
float PositionIn(const ScrollBounds& bounds, int axis)
{
    const float range = bounds.Range()[axis];
    if (!(range > kNoWay))
        return float(axis);
    return (axis == 0 ? bounds.m_View.x - bounds.m_Content.x : bounds.m_View.y - bounds.m_Content.y) / range;
}

// Within 0.01 of home it jumps there and drops the speed, so the return comes to an end. Near
// 1,000,000 neighbouring floats lie 0.0625 apart, and a smaller step would round away; nextafter
// then forces one step towards home.
float SpringBack(float position, float way, float& velocity, float seconds)
{
    const float home = position + way, next = SmoothDamp(position, home, velocity, kReturnSeconds, seconds);
    if (std::abs(home - next) < 10 * kNoWay || next == home) {
        velocity = 0;
        return home;
    }
    // Far down a long list the last steps are smaller than a float can tell.
    return next == position ? std::nextafter(position, home) : next;
}

} // namespace

UiTransform* ScrollRect::GetView() const
{
    return m_Viewport ? m_Viewport.Get() : dynamic_cast<UiTransform*>(GetTransform());
}

float ScrollRect::GetPosition(int axis) const
{
    return PositionIn(IsWhole() ? Measure() : ScrollBounds(), axis);
}

void ScrollRect::SetPosition(int axis, float position)
{
    if (!IsWhole())
        return;
    const ScrollBounds bounds = Measure();
    const Vec2 behind(bounds.m_View.x - bounds.m_Content.x, bounds.m_View.y - bounds.m_Content.y);
    Vec2 move(0);
    // With 50 behind the view's edge and a range of 200, position 0.5 asks for 100 behind, so the
    // content moves by 50 - 100 = -50.
    move[axis] = behind[axis] - position * bounds.Range()[axis];
    if (!std::isfinite(move[axis]))
        return;
    m_Velocity[axis] = 0;
    if (std::abs(move[axis]) > kNoWay)
        m_Content->SetAnchoredPosition(m_Content->GetAnchoredPosition() + move);
}

void ScrollRect::SetVelocity(Vec2 velocity)
{
    if (std::isfinite(velocity.x) && std::isfinite(velocity.y))
        m_Velocity = velocity;
}

void ScrollRect::Rebuild()
{
    if (m_Content)
        m_LastPosition = m_Content->GetAnchoredPosition();
}

void ScrollRect::MoveTo(Vec2 position)
{
    Vec2 at = m_Content->GetAnchoredPosition();
    for (int axis : {0, 1})
        if (MovesAlong(axis) && std::isfinite(position[axis]))
            at[axis] = position[axis];
    m_Content->SetAnchoredPosition(at);
}

bool ScrollRect::Leads(const PointerData& event) const
{
    return IsPrimary(event) && m_Finger == event->m_PointerId;
}

void ScrollRect::OnBeginDrag(const PointerData& event)
{
    if (!IsPrimary(event) || !IsRunning() || !IsWhole())
        return;
    // The first finger stops the glide. When a further finger takes over the lead, the speed
    // measured so far is kept.
    if (!std::exchange(m_Finger, event->m_PointerId))
        Stop();
    m_FingerAt = LocalPointOf(*event, *GetView()).value_or(Vec2(0));
    TakeBase();
}

void ScrollRect::TakeBase()
{
    m_FingerBase = m_FingerAt;
    m_ContentBase = m_Content->GetAnchoredPosition();
    // Content shown 30 beyond its end gets a base 60 beyond, since 1 / 0.5 - 1 = 1 adds the same
    // way again. OnDrag then halves the 60 back to 30, so the content does not jump when a finger
    // takes hold.
    if (m_Ends == ScrollEnds::Elastic) // where the finger would have taken it without the end's pull
        m_ContentBase -= Measure().WayBack() * (1 / kStretch - 1);
}

void ScrollRect::HoldHere()
{
    if (IsWhole())
        TakeBase();
    Rebuild();
}

void ScrollRect::OnDrag(const PointerData& event)
{
    const auto finger = Leads(event) && IsWhole() ? LocalPointOf(*event, *GetView()) : std::nullopt;
    if (!finger)
        return;
    m_FingerAt = *finger;
    const Vec2 wanted = m_ContentBase + (*finger - m_FingerBase);
    // A finger that leads 40 beyond an end leaves the content 0 beyond it when Clamped, 20 when
    // Elastic and 40 when Free.
    const float pull = m_Ends == ScrollEnds::Clamped ? 1 : m_Ends == ScrollEnds::Elastic ? 1 - kStretch : 0;
    MoveTo(wanted + Measure().WayBack(wanted - m_Content->GetAnchoredPosition()) * pull);
}

void ScrollRect::OnEndDrag(const PointerData& event)
{
    if (Leads(event))
        m_Finger.reset();
}

void ScrollRect::OnPointer(PointerKind kind, const PointerData& event)
{
    SendDrag(*this, kind, event);
}

void ScrollRect::Glide(float seconds)
{
    const ScrollBounds bounds = Measure();
    const Vec2 from = m_Content->GetAnchoredPosition(), back = bounds.WayBack();
    Vec2 to = from;
    for (int axis : {0, 1}) {
        float& velocity = m_Velocity[axis];
        if (!MovesAlong(axis)) {
            velocity = 0;
        } else if (m_Ends == ScrollEnds::Elastic && std::abs(back[axis]) > kNoWay) {
            to[axis] = SpringBack(from[axis], back[axis], velocity, seconds);
        } else {
            // The power makes the decay independent of the frame rate: 1000 units a second fall to
            // about 316 after half a second, in however many frames. Elastic content may run past
            // its end here; the spring takes over in the next frame.
            velocity = m_Inertia && std::abs(velocity) >= kLeastSpeed ? velocity * std::pow(kSpeedKept, seconds) : 0;
            to[axis] += velocity * seconds;
        }
    }
    if (m_Ends == ScrollEnds::Clamped) {
        // If the end is 5 away and the step is 8, the 3 beyond it are taken back and the speed on
        // that axis ends.
        const Vec2 beyond = bounds.WayBack(to - from);
        for (int axis : {0, 1})
            if (std::abs(beyond[axis]) > kNoWay) {
                to[axis] += beyond[axis];
                m_Velocity[axis] = 0;
            }
    }
    MoveTo(to);
}

void ScrollRect::OnLateFrame()
{
    if (!IsWhole())
        return;
    if (const float seconds = Time::UnscaledDelta(); seconds > 0) {
        if (!m_Finger)
            Glide(seconds);
        else if (m_Inertia)
            SetVelocity(glm::mix(m_Velocity, (m_Content->GetAnchoredPosition() - m_LastPosition) / seconds,
                                 Clamp01(seconds * kSpeedFollowing)));
    }
    Rebuild();
    const ScrollBounds bounds = Measure();
    const bool moved = std::exchange(m_Reported, bounds) != bounds;
    UpdateBar(0, bounds);
    UpdateBar(1, bounds);
    const Vec2 position(PositionIn(bounds, 0), PositionIn(bounds, 1));
    // The exchange stands first so that a request from TellAnew is used up even when the content
    // has moved. Such a request alone does not raise m_OnMoved.
    if ((!std::exchange(m_IsTold, true) || moved) && Alive())
        m_OnScrolled(position);
    if (moved && Alive())
        m_OnMoved(position);
}

void ScrollRect::OnEnable()
{
    ListenToBar(0, true);
    ListenToBar(1, true);
    Rebuild();
    // The first enabling takes the present bounds as reported, so that they do not count as a
    // move. Later ones keep the old bounds, and changes made meanwhile are reported.
    if (IsWhole() && m_Reported == ScrollBounds())
        m_Reported = Measure();
}

void ScrollRect::OnDisable()
{
    ListenToBar(0, false);
    ListenToBar(1, false);
    m_Finger.reset();
    Stop();
}

void ScrollRect::OnCloned(Component& copy, CopyMap&) const // its viewport has the room of our hidden bars
{
    // Starting from zero, the copy would add a hidden bar's room to a viewport that has it
    // already.
    static_cast<ScrollRect&>(copy).m_Widened = m_Widened;
}

void ScrollRect::SetBar(int axis, Scrollbar* bar)
{
    ListenToBar(axis, false);
    m_Bars[axis] = bar;
    ListenToBar(axis, IsRunning());
}

void ScrollRect::ListenToBar(int axis, bool listen)
{
    if (!m_Bars[axis])
        return;
    const Delegate<void(float)> follow(this, axis == 0 ? &ScrollRect::SetHorizontalPosition
                                                       : &ScrollRect::SetVerticalPosition);
    // Removing first keeps a bar that is listened to twice from calling twice.
    m_Bars[axis]->m_OnSet.Remove(follow);
    if (listen)
        m_Bars[axis]->m_OnSet.Add(follow);
}

void ScrollRect::UpdateBar(int axis, const ScrollBounds& bounds)
{
    const Ref<Scrollbar> bar = m_Bars[axis];
    if (!bar || !Alive())
        return;
    const BarMode mode = axis == 0 ? m_HorizontalBarMode : m_VerticalBarMode;
    const bool needed = bounds.Range()[axis] > kNoWay;
    const bool widens = mode == BarMode::HideAndWiden && !needed;
    // A horizontal bar gives its height, a vertical one its width, hence the other axis.
    WidenView(axis, widens ? bar->GetTransform()->GetSize()[1 - axis] : 0);
    if (mode != BarMode::Always)
        bar->GetOwner()->SetActive(needed);
    if (bar)
        bar->Show(PositionIn(bounds, axis), needed ? bounds.m_View.Size()[axis] / bounds.m_Content.Size()[axis] : 1);
}

void ScrollRect::WidenView(int axis, float by) // bars lie at the right and at the bottom
{
    // Just the difference to the room given before is applied: 20 widens once, the next 20 changes
    // nothing, and 0 takes it back.
    const float more = by - std::exchange(m_Widened[axis], by);
    if (more == 0 || !m_Viewport)
        return;
    const Vec2 growth = axis == 0 ? Vec2(0, more) : Vec2(more, 0);
    m_Viewport->SetSizeDelta(m_Viewport->GetSizeDelta() + growth);
    // The left and top edges stay in place. With pivot 0.5 and 20 more height the position sinks
    // by 10, so the bottom edge alone moves, by 20.
    m_Viewport->SetAnchoredPosition(m_Viewport->GetAnchoredPosition() + growth * (m_Viewport->GetPivot() - Vec2(0, 1)));
}

void DescribeScrollRect()
{
    using S = ScrollRect;
    DescribeEvent<Vec2>("Vector2Event");
    Describe<ScrollEnds>("ScrollEnds")
        .Constant("Elastic", ScrollEnds::Elastic)
        .Constant("Clamped", ScrollEnds::Clamped)
        .Constant("Free", ScrollEnds::Free);
    Describe<BarMode>("BarMode")
        .Constant("Always", BarMode::Always)
        .Constant("Hide", BarMode::Hide)
        .Constant("HideAndWiden", BarMode::HideAndWiden);
    // m_OnScrolled is left out of this description, which keeps it from scripts.
    Describe<S, Component>("ScrollRect")
        .Stored("Content", &S::GetContent, &S::SetContent)
        .Stored("Viewport", &S::GetViewport, &S::SetViewport)
        .Stored("Horizontal", &S::GetHorizontal, &S::SetHorizontal)
        .Stored("Vertical", &S::GetVertical, &S::SetVertical)
        .Stored("Inertia", &S::GetInertia, &S::SetInertia)
        .Stored("Ends", &S::GetEnds, &S::SetEnds)
        .Stored("HorizontalBar", &S::GetHorizontalBar, &S::SetHorizontalBar)
        .Stored("VerticalBar", &S::GetVerticalBar, &S::SetVerticalBar)
        .Stored("HorizontalBarMode", &S::GetHorizontalBarMode, &S::SetHorizontalBarMode)
        .Stored("VerticalBarMode", &S::GetVerticalBarMode, &S::SetVerticalBarMode)
        .Property("HorizontalPosition", &S::GetHorizontalPosition, &S::SetHorizontalPosition)
        .Property("VerticalPosition", &S::GetVerticalPosition, &S::SetVerticalPosition)
        .Property("Velocity", &S::GetVelocity, &S::SetVelocity)
        .Data("OnMoved", &S::m_OnMoved)
        .Method("Stop", &S::Stop)
        .Method("Rebuild", &S::Rebuild)
        .Method("OnBeginDrag", &S::OnBeginDrag)
        .Method("OnDrag", &S::OnDrag)
        .Method("OnEndDrag", &S::OnEndDrag);
}

} // namespace tessel
