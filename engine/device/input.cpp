/*
 * Turns touches, scrolling and keys that are put in at any moment into a state that stays the same
 * for a whole frame. The Put functions and EndTouch only fill waiting lists; NewFrame moves their
 * contents into what the Get functions and KeyDown report. Touches wait in a queue for each finger
 * and give up one change a frame, while scrolling and keys are taken over all at once.
 */
#include "engine/device/input.h"

#include "engine/core/type.h"
#include "engine/device/descriptions.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>
#include <utility>
#include <vector>

namespace tessel {

namespace {
struct Change {
    Vec2 m_Position{0};
    bool m_Ends = false, m_Cancelled = false;
};
std::map<int, std::deque<Change>> s_Coming; // by finger
std::vector<Touch> s_Touches;
Vec2 s_Mouse{0}, s_Scroll{0}, s_NextScroll{0};
std::set<Key> s_Keys, s_NextKeys;
} // namespace

int Input::GetTouchCount()
{
    return static_cast<int>(s_Touches.size());
}
Touch Input::GetTouch(int index)
{
    // An index out of range gives a default Touch, whose phase is Began, so callers should compare
    // with GetTouchCount first.
    return index >= 0 && index < GetTouchCount() ? s_Touches[index] : Touch();
}
Vec2 Input::GetMousePosition()
{
    return s_Mouse;
}
Vec2 Input::GetScrollDelta()
{
    return s_Scroll;
}
bool Input::KeyDown(Key key)
{
    return s_Keys.contains(key);
}
// A touch that began in this frame counts as a key.
bool Input::AnyKeyDown()
{
    return !s_Keys.empty() ||
           std::any_of(s_Touches.begin(), s_Touches.end(), [](auto& t) { return t.m_Phase == TouchPhase::Began; });
}

void Input::PutTouch(int finger, Vec2 position)
{
    s_Coming[finger].push_back({position});
}
void Input::EndTouch(int finger, bool cancelled)
{
    // The end carries no position of its own; the touch keeps its last one.
    s_Coming[finger].push_back({{}, true, cancelled});
}
void Input::PutScroll(Vec2 delta)
{
    // Scrolling adds up until the next frame: 1 and then 2 show as 3.
    s_NextScroll += delta;
}
void Input::PutKey(Key key)
{
    s_NextKeys.insert(key);
}

void Input::NewFrame()
{
    s_Scroll = std::exchange(s_NextScroll, Vec2(0));
    s_Keys = std::exchange(s_NextKeys, {});
    // Ended touches go before new changes are taken. Otherwise a finger that comes down again
    // would be found as its old touch and moved instead of begun.
    std::erase_if(s_Touches,
                  [](auto& t) { return t.m_Phase == TouchPhase::Ended || t.m_Phase == TouchPhase::Cancelled; });
    for (Touch& touch : s_Touches) {
        touch.m_Phase = TouchPhase::Stationary;
        touch.m_Delta = Vec2(0);
    }
    for (auto& [finger, changes] : s_Coming) {
        if (changes.empty())
            continue;
        Change change = changes.front();
        changes.pop_front();
        auto touch =
            std::find_if(s_Touches.begin(), s_Touches.end(), [f = finger](auto& t) { return t.m_Finger == f; });
        if (touch == s_Touches.end()) {
            // An end for a finger that is not down is dropped.
            if (!change.m_Ends)
                s_Touches.push_back({finger, change.m_Position, Vec2(0), TouchPhase::Began});
        } else if (change.m_Ends) {
            touch->m_Phase = change.m_Cancelled ? TouchPhase::Cancelled : TouchPhase::Ended;
        } else if (change.m_Position != touch->m_Position) {
            // A change to the same position falls through and leaves the touch Stationary.
            touch->m_Delta = change.m_Position - touch->m_Position;
            touch->m_Position = change.m_Position;
            touch->m_Phase = TouchPhase::Moved;
        }
    }
    // The front is the touch that has been down longest; of those begun in one frame, the lowest
    // finger number. With no touch left, the mouse stays where it was.
    if (!s_Touches.empty())
        s_Mouse = s_Touches.front().m_Position;
}

void Input::Reset()
{
    s_Coming.clear();
    s_Touches.clear();
    s_Keys.clear();
    s_NextKeys.clear();
    s_Mouse = s_Scroll = s_NextScroll = Vec2(0);
}

void DescribeInput()
{
    Describe<TouchPhase>("TouchPhase")
        .Constant("Began", TouchPhase::Began)
        .Constant("Moved", TouchPhase::Moved)
        .Constant("Stationary", TouchPhase::Stationary)
        .Constant("Ended", TouchPhase::Ended)
        .Constant("Cancelled", TouchPhase::Cancelled);
    Describe<Key>("Key")
        .Constant("None", Key::None)
        .Constant("Escape", Key::Escape)
        .Constant("Enter", Key::Enter)
        .Constant("Space", Key::Space)
        .Constant("Tab", Key::Tab)
        .Constant("Back", Key::Back)
        .Constant("A", Key::A)
        .Constant("D", Key::D)
        .Constant("S", Key::S)
        .Constant("W", Key::W)
        .Constant("F1", Key::F1)
        .Constant("F2", Key::F2)
        .Constant("F3", Key::F3)
        .Constant("Up", Key::Up)
        .Constant("Down", Key::Down)
        .Constant("Left", Key::Left)
        .Constant("Right", Key::Right);
    Describe<Touch>("Touch")
        .Data("finger", &Touch::m_Finger)
        .Data("position", &Touch::m_Position)
        .Data("delta", &Touch::m_Delta)
        .Data("phase", &Touch::m_Phase);
    // Scripts have their index checked by CheckIndex first, whereas C++ callers get a default
    // Touch.
    Describe<Input>("Input")
        .StaticProperty("TouchCount", &Input::GetTouchCount)
        .StaticProperty("MousePosition", &Input::GetMousePosition)
        .StaticProperty("ScrollDelta", &Input::GetScrollDelta)
        .Static(
            "GetTouch", +[](int index) { return Input::GetTouch(int(CheckIndex(index, Input::GetTouchCount()))); })
        .Static("KeyDown", &Input::KeyDown)
        .Static("AnyKeyDown", &Input::AnyKeyDown);
}

} // namespace tessel
