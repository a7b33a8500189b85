// Turns touches into pointer events for the objects under them.
//
// A press chooses its targets: one for Down and Up, one for Click, one for the drag events, each the front-most hit or
// its nearest ancestor that handles that kind; all handlers on that object run. Enter and Exit go to every ancestor. A
// release sends Up, Click, EndDrag, Exit. A drag begins after 10 pixels: a Down target that is not the drag target gets
// its Up first, such a Click target no click. Clicks count 1, 2, 3… while presses of the same target follow each other
// within 0.3 s of real time.
#pragma once
#include "engine/core/type.h"
#include "engine/ui/canvas.h"

#include <map>
#include <memory>

namespace tessel {

enum class PointerKind : unsigned { // bits
    Enter = 1,
    Exit = 2,
    Drag = 4,
    Down = 8,
    Up = 16,
    Click = 32,
    Select = 64,
    Scroll = 128,
    UpdateSelected = 256,
    BeginDrag = 512,
    EndDrag = 1024,
    Submit = 2048,
    Deselect = 4096
};
constexpr unsigned operator|(PointerKind a, PointerKind b)
{
    return unsigned(a) | unsigned(b);
}
constexpr unsigned operator|(unsigned a, PointerKind b)
{
    return a | unsigned(b);
}
constexpr bool operator&(unsigned kinds, PointerKind kind)
{
    return kinds & unsigned(kind);
}

struct Hit {
    Ref<SceneObject> m_Object;
    Ref<Camera> m_Camera; // none: overlay
};

enum class PointerButton { Primary, Secondary, Middle };

struct PointerEvent {
    Camera* PressCamera() const { return m_Press.m_Camera.Get(); }

    int m_PointerId = 0;                             // the finger
    PointerButton m_Button = PointerButton::Primary; // of every touch
    Vec2 m_Position{0}, m_Delta{0}, m_ScrollDelta{0};
    int m_ClickCount = 0;
    bool m_EligibleForClick = false; // handlers may take it away
    Hit m_Press, m_Current;
};
// One from press to release, renewed every frame: handlers may keep it.
using PointerData = std::shared_ptr<PointerEvent>;

inline bool IsPrimary(const PointerData& event) // none is not
{
    return event && event->m_Button == PointerButton::Primary;
}
// Where the pointer is in a rectangle's own space, seen through the camera of its press.
std::optional<Vec2> LocalPointOf(const PointerEvent& event, const Transform& rect);

// For classes that have one operation for each step of a drag.
constexpr unsigned kDragKinds = PointerKind::BeginDrag | PointerKind::Drag | PointerKind::EndDrag;
template <class T>
void SendDrag(T& to, PointerKind kind, const PointerData& event)
{
    if (kind == PointerKind::BeginDrag)
        to.OnBeginDrag(event);
    else if (kind == PointerKind::Drag)
        to.OnDrag(event);
    else if (kind == PointerKind::EndDrag)
        to.OnEndDrag(event);
}

struct IPointerHandler {
    virtual ~IPointerHandler() = default;
    virtual unsigned PointerKinds() const = 0; // those that it handles
    virtual void OnPointer(PointerKind kind, const PointerData& event) = 0;
};
// Handles all kinds: nothing climbs past its object.
class EventTrigger : public Component, public IPointerHandler {
public:
    unsigned PointerKinds() const override { return ~0u; }
    void OnPointer(PointerKind, const PointerData&) override {}
};

class EventSystem : public Component {
public:
    static EventSystem* Current();               // the latest running one, or none: then nothing takes input
    static std::vector<Hit> HitsAt(Vec2 screen); // front to back
    void RaycastAll(const PointerData& event, SharedList<Hit> to) const // nothing for no event
    {
        to.Items() = event ? HitsAt(event->m_Position) : std::vector<Hit>();
    }
    bool IsOverUi(int pointer) const; // a finger that is down now

    // Runs the handlers of this kind on this very object; false: it has none.
    static bool Execute(SceneObject* object, const PointerData& event, PointerKind kind);

    SceneObject* GetSelected() const { return m_Selected.Get(); }
    void SetSelected(SceneObject* object); // a press elsewhere clears it

    void Process();           // for the frame
    void OnEnable() override; // takes over from the one before
    void OnDisable() override;

private:
    struct Finger {
        PointerData m_Event;
        Vec2 m_PressPosition{0};
        Ref<SceneObject> m_Down, m_Click, m_Drag, m_Over;
        bool m_Dragging = false;
    };
    struct LastPress {
        int m_Target = 0; // object id
        int64_t m_Time = 0;
        int m_Count = 0;
    };
    void Press(Finger& finger);
    void Move(Finger& finger);
    void Release(Finger& finger, bool cancelled);
    void HoverOver(Finger& finger, SceneObject* object);
    void SendScroll();
    void EndPresses(); // they get Up, EndDrag and Exit, no click

    std::map<int, std::shared_ptr<Finger>> m_Fingers;
    std::map<int, LastPress> m_LastPresses; // by finger
    Ref<SceneObject> m_Selected;
};

void DescribeEvents();

} // namespace tessel
