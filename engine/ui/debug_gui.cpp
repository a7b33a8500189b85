/*
 * Collects labels, buttons and sliders into one list while the Gui callbacks run, and answers them
 * from input stored beforehand. Draw empties the list, runs the callbacks and then drops that
 * input. The drop has to come last, or the controls would never see it.
 */
#include "engine/ui/debug_gui.h"

#include "engine/assets/texture.h"
#include "engine/data/text.h"
#include "engine/scene/frame.h"

#include <algorithm>

namespace tessel {

void DebugGui::Label(const Rect& rect, std::string text, const DebugStyle& style)
{
    s_Drawn.push_back({rect, std::move(text), style});
}

void DebugGui::Picture(const Rect& rect, const Texture& texture)
{
    Label(rect, texture.GetName());
}

bool DebugGui::Button(const Rect& rect, std::string text, const DebugStyle& style)
{
    // Compared before the text is moved away below. An empty text is no match, since s_Pressed is
    // empty when nothing is pressed.
    const bool isPressed = !text.empty() && text == s_Pressed;
    Label(rect, std::move(text), style);
    return isPressed;
}

float DebugGui::Slider(const Rect& rect, float value, float least, float most)
{
    // Counts on every call, moved or not, so that the numbers follow the drawing order.
    if (s_Sliders++ == s_Moved)
        value = std::clamp(s_MovedTo, least, most);
    Label(rect, Format("{0}", value));
    return value;
}

void DebugGui::Move(int slider, float value)
{
    s_Moved = slider;
    s_MovedTo = value;
}

void DebugGui::Draw()
{
    s_Drawn.clear();
    s_Sliders = 0;
    Frame::Call(Component::Gui);
    s_Pressed.clear();
    s_Moved = -1;
}

void DebugGui::Clear()
{
    s_Drawn.clear();
    s_Pressed.clear();
    s_Moved = -1;
}

} // namespace tessel
