/*
 * Finds where a finger can hit a place, and explains why it cannot. Find goes through the drawn
 * graphics, keeps those at or below an object of the given name, and compares the middle of each
 * in turn with what the EventSystem hits there. WhyNot is for a name that Find has just failed on;
 * it searches the same graphics first, then the scenes. Others turns the question round and lists
 * what does answer. Nothing is kept between calls, so an answer holds for the moment of the call.
 */
#include "engine/testing/finger_aim.h"

#include "engine/device/screen.h"
#include "engine/scene/scenes.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"

#include <algorithm>
#include <map>

namespace tessel {

namespace {

std::string BareName(const SceneObject& object)
{
    constexpr std::string_view kOfClones = "(Clone)";
    const std::string& name = object.GetName();
    return name.ends_with(kOfClones) ? name.substr(0, name.size() - kOfClones.size()) : name;
}

std::string NameWithParent(const SceneObject& object)
{
    const Transform* parent = object.GetTransform()->GetParent();
    return (parent ? BareName(*parent->GetOwner()) + "/" : "") + BareName(object);
}

// Compares from the end of the path upwards: "Shop/Buy" checks this object against "Buy", then its
// parent against "Shop", where "Shop(Clone)" will do as well. Objects above the start of the path
// do not matter; a path longer than the chain of parents fails.
bool PathEndsWith(const Transform* at, std::string_view path)
{
    const size_t slash = path.rfind('/');
    // Without a slash, npos + 1 wraps to 0 and the whole path is the name.
    const std::string last(path.substr(slash + 1));
    const std::string& name = at->GetOwner()->GetName();
    if (name != last && name != last + "(Clone)")
        return false;
    return slash == path.npos || (at->GetParent() && PathEndsWith(at->GetParent(), path.substr(0, slash)));
}

const Transform* NamedAbove(const DrawnGraphic& drawn, const std::string& path)
{
    const Transform* at = drawn.m_Graphic->GetTransform();
    while (at && !PathEndsWith(at, path))
        at = at->GetParent();
    return at;
}

struct Spot { // the middle of a graphic, and what a finger hits there
    Vec2 m_At;
    bool m_IsOnScreen;
    const SceneObject* m_Hit;
};

Spot SpotOf(const DrawnGraphic& drawn)
{
    const Rect rect = ScreenRect(drawn.m_Place, drawn.m_Camera);
    const Vec2 middle = Vec2(rect.x, rect.y) + rect.Size() / 2.0f;
    if (!Rect{0, 0, float(Screen::GetWidth()), float(Screen::GetHeight())}.Contains(middle))
        return {middle, false, nullptr};
    const std::vector<Hit> hits = EventSystem::HitsAt(middle);
    return {middle, true, hits.empty() ? nullptr : hits[0].m_Object.Get()};
}

// The nearest object upwards with a running handler for a click, a press or a drag; one that
// handles other kinds alone is passed over.
const SceneObject* AnswererAbove(const SceneObject* object)
{
    for (const Transform* at = object ? object->GetTransform() : nullptr; at; at = at->GetParent())
        for (Component* component : at->GetOwner()->Components())
            if (auto* handler = dynamic_cast<IPointerHandler*>(component);
                handler && component->IsRunning() &&
                (handler->PointerKinds() & (PointerKind::Click | PointerKind::Down | PointerKind::Drag)))
                return at->GetOwner();
    return nullptr;
}

// Relies on Find having failed: a hit on the object itself would be named here as its own cover.
std::string WhyNotHit(const DrawnGraphic& drawn, const Spot& spot)
{
    if (!spot.m_IsOnScreen)
        return "lies outside the screen";
    if (spot.m_Hit)
        return "is covered by \"" + NameWithParent(*spot.m_Hit) + "\"";
    const SceneObject& canvas = *drawn.m_Canvas->GetOwner();
    const auto* raycaster = canvas.Get<Raycaster>();
    return raycaster && raycaster->IsRunning()
               ? "takes no hits"
               : "takes no hits: its canvas \"" + BareName(canvas) + "\" has no running Raycaster";
}

} // namespace

std::optional<Vec2> FingerAim::Find(const Value& place)
{
    // A point is taken as it stands, without a test of whether anything lies there.
    const std::string* path = place.As<std::string>();
    if (!path)
        return place.To<Vec2>();
    if (!EventSystem::Current())
        return {};
    for (const DrawnGraphic& drawn : DrawnGraphics())
        if (const Transform* named = NamedAbove(drawn, *path))
            if (const Spot spot = SpotOf(drawn); spot.m_Hit && spot.m_Hit->GetTransform()->IsChildOf(named))
                return spot.m_At;
    return {};
}

std::string FingerAim::WhyNot(const std::string& path)
{
    const std::string title = "\"" + path + "\" ";
    if (!EventSystem::Current())
        return title + "cannot be hit: there is no running EventSystem";
    for (const DrawnGraphic& drawn : DrawnGraphics())
        if (NamedAbove(drawn, path))
            return title + WhyNotHit(drawn, SpotOf(drawn));
    // Reached if no drawn graphic bears the name, so the object is hidden, has nothing to show, or
    // does not exist.
    for (const SceneObject* object : Scenes::All())
        if (PathEndsWith(object->GetTransform(), path))
            return title + (object->IsActiveInHierarchy() ? "shows nothing that a finger could hit" : "is hidden");
    return title + "is not there";
}

std::string FingerAim::Others()
{
    if (!EventSystem::Current())
        return "";
    constexpr size_t kMost = 20;
    std::vector<const SceneObject*> found;
    std::map<std::string, int> bearers;
    for (const DrawnGraphic& drawn : DrawnGraphics())
        if (const SceneObject* object = AnswererAbove(SpotOf(drawn).m_Hit);
            object && std::ranges::find(found, object) == found.end()) {
            found.push_back(object);
            ++bearers[BareName(*object)];
        }
    std::vector<std::string> named; // the rows of a list are one
    // A name borne by several objects gets its parent in front: two "Close" become "Shop/Close"
    // and "Bag/Close". Rows under one parent still read the same and are listed once.
    for (const SceneObject* object : found)
        if (const std::string name = bearers[BareName(*object)] > 1 ? NameWithParent(*object) : BareName(*object);
            std::ranges::find(named, name) == named.end())
            named.push_back(name);
    std::string names;
    for (size_t i = 0; i < std::min(named.size(), kMost); ++i)
        names += (i ? ", " : "") + named[i];
    if (named.size() > kMost)
        names += ", …";
    return names;
}

} // namespace tessel
