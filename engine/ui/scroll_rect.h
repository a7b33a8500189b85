// Moves a content behind a viewport: with a finger, on by its own speed, by scroll bars or by code. It runs on unscaled
// time. It cuts nothing: that is a Mask's job.
#pragma once
#include "engine/ui/scroll_bounds.h"
#include "engine/ui/scrollbar.h"

namespace tessel {

enum class ScrollEnds { Elastic, Clamped, Free };
enum class BarMode { Always, Hide, HideAndWiden }; // while the content fits; the viewport may take the bar's room

class ScrollRect : public Component, public IPointerHandler {
    REFERENCE(UiTransform, Content)
    REFERENCE(UiTransform, Viewport) // none: its own rectangle
    PROPERTY(bool, Horizontal, true)
    PROPERTY(bool, Vertical, true)
    PROPERTY(bool, Inertia, true)
    PROPERTY(ScrollEnds, Ends, ScrollEnds::Elastic)
    PROPERTY(BarMode, HorizontalBarMode, BarMode::Always)
    PROPERTY(BarMode, VerticalBarMode, BarMode::Always)

public:
    UiTransform* GetView() const; // the viewport, or what stands for it
    Scrollbar* GetHorizontalBar() const { return m_Bars[0].Get(); }
    Scrollbar* GetVerticalBar() const { return m_Bars[1].Get(); }
    void SetHorizontalBar(Scrollbar* bar) { SetBar(0, bar); }
    void SetVerticalBar(Scrollbar* bar) { SetBar(1, bar); }

    // 0 at the left and at the bottom, 1 at the right and at the top, beyond while stretched. A content that fits is at
    // the left and at the top. Setting one stops the content on that axis; what is not a number is ignored.
    float GetPosition(int axis) const;
    void SetPosition(int axis, float position);
    float GetHorizontalPosition() const { return GetPosition(0); }
    float GetVerticalPosition() const { return GetPosition(1); }
    void SetHorizontalPosition(float position) { SetPosition(0, position); }
    void SetVerticalPosition(float position) { SetPosition(1, position); }

    Vec2 GetVelocity() const { return m_Velocity; } // units a second
    void SetVelocity(Vec2 velocity);
    void Stop() { m_Velocity = Vec2(0); }
    void Rebuild(); // forgets the way since the last frame: a jump is no speed

    // In the middle of a drag it takes a new base, and the content stays put. Of several fingers the latest leads.
    void OnBeginDrag(const PointerData& event);
    void OnDrag(const PointerData& event);
    void OnEndDrag(const PointerData& event);
    void LetGo() { m_Finger.reset(); } // the finger moves it no more, until the next drag
    void HoldHere();                   // after a jump: the finger moves it on from there, and the jump is no speed
    bool IsHeld(int axis) const { return m_Finger && MovesAlong(axis); }

    Event<Vec2> m_OnMoved; // both positions; once a frame (late, in step 9) after a move or a new size of any cause
    // The same just before, for the views that stand on it, out of the scripts' reach. A view that is set up asks to be
    // told anyhow: it may be left where the content was, or moved before it is first shown.
    Event<Vec2> m_OnScrolled;
    void TellAnew() { m_IsTold = false; }

    unsigned PointerKinds() const override { return kDragKinds; }
    void OnPointer(PointerKind kind, const PointerData& event) override;
    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;
    void OnCloned(Component& copy, CopyMap& copies) const override;

private:
    bool IsWhole() const { return m_Content && GetView(); }
    ScrollBounds Measure() const { return ScrollBounds::Measure(*GetView(), *m_Content); }
    bool MovesAlong(int axis) const { return axis == 0 ? m_Horizontal : m_Vertical; }
    bool Leads(const PointerData& event) const;
    void MoveTo(Vec2 position); // along the axes that it has
    void TakeBase();            // of the finger's way
    void Glide(float seconds);
    void SetBar(int axis, Scrollbar* bar);
    void ListenToBar(int axis, bool listen);
    void UpdateBar(int axis, const ScrollBounds& bounds);
    void WidenView(int axis, float by);

    Ref<Scrollbar> m_Bars[2];
    Vec2 m_Widened{0}; // by the room of each hidden bar
    Vec2 m_Velocity{0}, m_LastPosition{0};
    ScrollBounds m_Reported;
    bool m_IsTold = true;
    std::optional<int> m_Finger;
    Vec2 m_FingerAt{0}, m_FingerBase{0}, m_ContentBase{0};
};

void DescribeScrollRect();

} // namespace tessel
