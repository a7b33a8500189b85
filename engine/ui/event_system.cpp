/*
 * Follows each finger from press to release and calls the pointer handlers of the objects under
 * it. Process reads the touches, finds the front-most hit and passes the finger to Press, Move or
 * Release, which send their events through Execute. Press picks the targets that the later steps
 * use. Handlers may destroy objects, switch event systems or end presses in the middle of this, so
 * targets are held as Ref and Release takes each out of the finger before calling its handlers. Of
 * several running systems the last in s_Running gets the input.
 */
#include "engine/ui/event_system.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/device/input.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/graphic.h"

#include <algorithm>
#include <limits>

namespace tessel {

namespace {

constexpr float kDragDistance = 10;               // pixels
constexpr int64_t kNextClickWithin = 300'000'000; // nanoseconds

std::vector<EventSystem*> s_Running;
std::vector<int> s_ToldDeaf; // ids of canvases, while one is running

bool Handles(const SceneObject& object, PointerKind kind)
{
    for (Component* component : object.Components())
        if (auto* handler = dynamic_cast<IPointerHandler*>(component))
            if (component->IsRunning() && handler->PointerKinds() & kind)
                return true;
    return false;
}

// The search goes up, not sideways: a press on a label inside a button finds no handler on the
// label and ends at the button.
SceneObject* FindHandler(SceneObject* object, PointerKind kind) // itself or the nearest ancestor
{
    for (Transform* at = object ? object->GetTransform() : nullptr; at; at = at->GetParent())
        if (Handles(*at->GetOwner(), kind))
            return at->GetOwner();
    return nullptr;
}

// One running filter that says no, on the graphic or any ancestor, is enough; the climb does not
// stop at the canvas.
bool FiltersAllow(const Transform* at, Vec2 screen, Camera* camera)
{
    for (; at; at = at->GetParent())
        for (Component* component : at->GetOwner()->Components())
            if (auto* filter = dynamic_cast<IHitFilter*>(component))
                if (component->IsRunning() && !filter->IsHitValid(screen, camera))
                    return false;
    return true;
}

// From the front, as many as are wanted.
std::vector<Hit> FindHits(Vec2 screen, size_t most)
{
    // Taken out while in use: a filter that asks for hits itself then finds an empty list and
    // cannot overwrite the one being walked.
    static std::vector<DrawnGraphic> s_Kept; // its memory, from touch to touch
    std::vector<DrawnGraphic> drawn = std::exchange(s_Kept, {});
    ListDrawnGraphics(drawn);
    std::vector<Hit> hits;
    const Camera* eye = nullptr;
    ScreenPoint seen(screen, eye);
    // The list runs from back to front, so the walk starts at its end; with most = 1 it stops at
    // the first graphic that counts.
    for (size_t i = drawn.size(); i-- > 0 && hits.size() < most;) {
        const DrawnGraphic& at = drawn[i];
        if (!at.m_Graphic->GetTakesHits())
            continue;
        if (at.m_Camera != eye)
            seen = ScreenPoint(screen, eye = at.m_Camera);
        const auto point = seen.LocalOn(at.m_Place);
        if (!point || !RectOf(at.m_Place).Contains(*point))
            continue;
        // A graphic without a running Raycaster on its canvas, or refused by a filter, is passed
        // over and does not cover what lies behind it.
        auto* raycaster = at.m_Canvas->GetOwner()->Get<Raycaster>();
        if (raycaster && raycaster->IsRunning() && FiltersAllow(at.m_Graphic->GetTransform(), screen, at.m_Camera))
            hits.push_back({at.m_Graphic->GetOwner(), at.m_Camera});
    }
    s_Kept = std::move(drawn);
    return hits;
}

Hit FrontMost(Vec2 screen)
{
    const std::vector<Hit> hits = FindHits(screen, 1);
    return hits.empty() ? Hit() : hits[0];
}

// For a touch that nobody answers: somebody may wait for it on a canvas that takes none. Each canvas is told once.
void TellDeafCanvases(Vec2 screen)
{
    const std::vector<DrawnGraphic> drawn = DrawnGraphics();
    for (size_t i = drawn.size(); i-- > 0;) {
        const DrawnGraphic& at = drawn[i];
        const SceneObject& canvas = *at.m_Canvas->GetOwner();
        const auto point = canvas.Get<Raycaster>() ? std::nullopt : ScreenToLocal(at.m_Place, screen, at.m_Camera);
        if (!point || !RectOf(at.m_Place).Contains(*point) ||
            std::ranges::find(s_ToldDeaf, canvas.Id()) != s_ToldDeaf.end())
            continue;
        for (const PointerKind kind : {PointerKind::Click, PointerKind::Down, PointerKind::Drag})
            if (const SceneObject* waits = FindHandler(at.m_Graphic->GetOwner(), kind)) {
                s_ToldDeaf.push_back(canvas.Id());
                Log::Warning("\"" + waits->GetName() + "\" feels no touch, since its canvas \"" + canvas.GetName() +
                             "\" has no Raycaster");
                break;
            }
    }
}

} // namespace

std::optional<Vec2> LocalPointOf(const PointerEvent& event, const Transform& rect)
{
    // A point that is not finite is handed on as none, so callers need not test for it.
    const auto point = ScreenToLocal(rect.Place(), event.m_Position, event.PressCamera());
    return point && std::isfinite(point->x) && std::isfinite(point->y) ? point : std::nullopt;
}

EventSystem* EventSystem::Current()
{
    return s_Running.empty() ? nullptr : s_Running.back();
}

std::vector<Hit> EventSystem::HitsAt(Vec2 screen)
{
    return FindHits(screen, std::numeric_limits<size_t>::max());
}

bool EventSystem::Execute(SceneObject* object, const PointerData& event, PointerKind kind)
{
    std::vector<std::pair<Ref<Component>, IPointerHandler*>> handlers; // they may change the object
    if (object && object->IsActiveInHierarchy())
        for (Component* component : object->Components())
            if (auto* handler = dynamic_cast<IPointerHandler*>(component); handler && handler->PointerKinds() & kind)
                handlers.emplace_back(component, handler);
    bool handled = false;
    // Asked again for each one, as an earlier handler may have destroyed or disabled it; the bare
    // handler pointer is used only after its Ref has been found alive.
    for (auto& [component, handler] : handlers)
        if (component && component->IsRunning()) {
            // Set before the call: a handler that throws still counts as having handled, and those
            // after it still run.
            handled = true;
            try {
                handler->OnPointer(kind, event);
            } catch (...) {
                Log::CurrentException("a pointer event of \"" + object->GetName() + "\"");
            }
        }
    return handled;
}

bool EventSystem::IsOverUi(int pointer) const
{
    auto finger = m_Fingers.find(pointer);
    return finger != m_Fingers.end() && finger->second->m_Event->m_Current.m_Object;
}

void EventSystem::SetSelected(SceneObject* object)
{
    if (m_Selected == object)
        return;
    auto event = std::make_shared<PointerEvent>();
    SceneObject* before = m_Selected.Get();
    // Stored before Deselect goes out, so its handlers already see the new selection. One of them
    // may select something else; the comparison below then keeps Select from an object that is no
    // longer selected.
    m_Selected = object;
    Execute(before, event, PointerKind::Deselect);
    if (m_Selected == object)
        Execute(object, event, PointerKind::Select);
}

void EventSystem::HoverOver(Finger& finger, SceneObject* object)
{
    SceneObject* before = finger.m_Over.Get();
    if (before == object)
        return;
    finger.m_Over = object;
    // Both lists are made before any handler runs, since handlers may move objects in the tree.
    // From A/B to its sibling A/C, B is left and C entered, while A, an ancestor of both, hears
    // nothing; with no new object the whole chain is left.
    const Transform* now = object ? object->GetTransform() : nullptr;
    std::vector<Ref<SceneObject>> left, entered;
    for (Transform* at = before ? before->GetTransform() : nullptr; at && !(now && now->IsChildOf(at));
         at = at->GetParent())
        left.emplace_back(at->GetOwner());
    for (Transform* at = object ? object->GetTransform() : nullptr; at; at = at->GetParent())
        if (!before || !before->GetTransform()->IsChildOf(at))
            entered.emplace_back(at->GetOwner());
    for (auto& one : left)
        Execute(one.Get(), finger.m_Event, PointerKind::Exit);
    for (auto& one : entered)
        Execute(one.Get(), finger.m_Event, PointerKind::Enter);
}

void EventSystem::Press(Finger& finger)
{
    const PointerData event = finger.m_Event;
    SceneObject* hit = event->m_Current.m_Object.Get();
    event->m_Press = event->m_Current;
    event->m_EligibleForClick = true;
    finger.m_PressPosition = event->m_Position;
    finger.m_Down = FindHandler(hit, PointerKind::Down);
    finger.m_Click = FindHandler(hit, PointerKind::Click);
    finger.m_Drag = FindHandler(hit, PointerKind::Drag);
    if (!finger.m_Down && !finger.m_Click && !finger.m_Drag)
        TellDeafCanvases(event->m_Position);

    LastPress& last = m_LastPresses[event->m_PointerId];
    const int64_t now = Clock::Nanoseconds();
    // Each press is measured from the one before it, not from the first: presses of one target at
    // 0, 0.2 and 0.4 s count 1, 2 and 3, and one at 0.9 s starts again at 1. A press without a
    // Click target never follows.
    const bool follows = finger.m_Click && finger.m_Click.Id() == last.m_Target && now - last.m_Time < kNextClickWithin;
    last = {finger.m_Click.Id(), now, follows ? last.m_Count + 1 : 1};
    event->m_ClickCount = last.m_Count;

    // The selection survives a press that leads to it. It is cleared before Down goes out, so a
    // Down handler may select its object and keep it selected.
    if (m_Selected && FindHandler(hit, PointerKind::Select) != m_Selected.Get())
        SetSelected(nullptr);
    HoverOver(finger, hit);
    Execute(finger.m_Down.Get(), event, PointerKind::Down);
}

void EventSystem::Move(Finger& finger)
{
    const PointerData event = finger.m_Event;
    HoverOver(finger, event->m_Current.m_Object.Get());
    if (event->m_Delta == Vec2(0) || !finger.m_Drag)
        return;
    if (!finger.m_Dragging) {
        if (glm::distance(event->m_Position, finger.m_PressPosition) < kDragDistance)
            return;
        finger.m_Dragging = true;
        // A drag target that is also the Click target keeps its click, so its release may send
        // both Click and EndDrag.
        if (!(finger.m_Click == finger.m_Drag))
            finger.m_Click = nullptr;
        // Taken out of the finger as well as told Up, so that Release does not send it a second
        // one.
        if (!(finger.m_Down == finger.m_Drag))
            Execute(std::exchange(finger.m_Down, nullptr).Get(), event, PointerKind::Up);
        Execute(finger.m_Drag.Get(), event, PointerKind::BeginDrag);
    }
    // The movement that begins the drag is sent as Drag too. If a BeginDrag handler ended the
    // presses, m_Drag is empty by now and Execute does nothing.
    Execute(finger.m_Drag.Get(), event, PointerKind::Drag);
}

void EventSystem::Release(Finger& finger, bool cancelled)
{
    const PointerData event = finger.m_Event;
    Execute(std::exchange(finger.m_Down, nullptr).Get(), event, PointerKind::Up);
    const Ref<SceneObject> click = std::exchange(finger.m_Click, nullptr);
    // The release has to lead to the same Click target as the press, though not to the same hit:
    // two children of one button will do. Earlier handlers can prevent the click by clearing
    // m_EligibleForClick.
    if (!cancelled && event->m_EligibleForClick && click &&
        FindHandler(event->m_Current.m_Object.Get(), PointerKind::Click) == click.Get())
        Execute(click.Get(), event, PointerKind::Click);
    event->m_EligibleForClick = false;
    const Ref<SceneObject> drag = std::exchange(finger.m_Drag, nullptr); // Move may be running: it begins no drag now
    if (std::exchange(finger.m_Dragging, false))
        Execute(drag.Get(), event, PointerKind::EndDrag);
    HoverOver(finger, nullptr);
}

void EventSystem::SendScroll()
{
    auto event = std::make_shared<PointerEvent>();
    event->m_Position = Input::GetMousePosition();
    event->m_ScrollDelta = Input::GetScrollDelta();
    if (event->m_ScrollDelta == Vec2(0))
        return;
    event->m_Current = FrontMost(event->m_Position);
    Execute(FindHandler(event->m_Current.m_Object.Get(), PointerKind::Scroll), event, PointerKind::Scroll);
}

void EventSystem::Process()
{
    // Asked anew for each touch, since a handler may have disabled this system or enabled another,
    // and the remaining touches are then not for it.
    for (int i = 0; i < Input::GetTouchCount() && Current() == this; ++i) {
        const Touch touch = Input::GetTouch(i);
        const bool begins = touch.m_Phase == TouchPhase::Began;
        if (begins)
            m_Fingers[touch.m_Finger] = std::make_shared<Finger>(Finger{.m_Event = std::make_shared<PointerEvent>()});
        auto found = m_Fingers.find(touch.m_Finger);
        if (found == m_Fingers.end()) // pressed while there was no input
            continue;
        const auto finger = found->second; // handlers may end all presses
        PointerEvent& event = *finger->m_Event;
        event.m_PointerId = touch.m_Finger;
        event.m_Position = touch.m_Position;
        event.m_Delta = touch.m_Delta;
        event.m_Current = FrontMost(touch.m_Position);
        if (begins) {
            Press(*finger);
        } else if (touch.m_Phase == TouchPhase::Ended || touch.m_Phase == TouchPhase::Cancelled) {
            // Removed first: a handler that ends the presses would otherwise release this finger a
            // second time and leave found invalid.
            m_Fingers.erase(found);
            Release(*finger, touch.m_Phase == TouchPhase::Cancelled);
        } else {
            Move(*finger);
        }
    }
    if (Current() == this)
        SendScroll();
    if (Current() == this && m_Selected)
        Execute(m_Selected.Get(), std::make_shared<PointerEvent>(), PointerKind::UpdateSelected);
}

void EventSystem::OnEnable()
{
    EventSystem* before = Current();
    // Becomes current before the other one lets go of its fingers, so the handlers of those
    // releases already see the new system.
    s_Running.push_back(this);
    if (before)
        before->EndPresses();
}

void EventSystem::OnDisable()
{
    std::erase(s_Running, this);
    if (s_Running.empty())
        s_ToldDeaf.clear();
    EndPresses();
}

void EventSystem::EndPresses()
{
    // The map is emptied before the first release: a handler that gets here again finds no finger
    // to release twice.
    for (auto& [id, finger] : std::exchange(m_Fingers, {}))
        Release(*finger, true);
}

void DescribeEvents()
{
    Describe<EventSystem, Component>("EventSystem")
        .Property("Selected", &EventSystem::GetSelected, &EventSystem::SetSelected)
        .Method("RaycastAll", &EventSystem::RaycastAll)
        .Method("IsOverUi", &EventSystem::IsOverUi)
        .Static("Current", &EventSystem::Current);
    Describe<PointerButton>("PointerButton")
        .Constant("Primary", PointerButton::Primary)
        .Constant("Secondary", PointerButton::Secondary)
        .Constant("Middle", PointerButton::Middle);
    Describe<PointerEvent>("PointerEvent")
        .New<>()
        .Data("button", &PointerEvent::m_Button)
        .Data("pointerId", &PointerEvent::m_PointerId)
        .Data("position", &PointerEvent::m_Position)
        .Data("delta", &PointerEvent::m_Delta)
        .Data("scrollDelta", &PointerEvent::m_ScrollDelta)
        .Data("clickCount", &PointerEvent::m_ClickCount)
        .Data("eligibleForClick", &PointerEvent::m_EligibleForClick)
        .Property("pressEventCamera", &PointerEvent::PressCamera);
    Describe<Hit>("RaycastResult").Data("gameObject", &Hit::m_Object);
    DescribeSharedList<Hit>("RaycastResultList");
}

} // namespace tessel
