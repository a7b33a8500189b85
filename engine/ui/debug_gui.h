// Labels and controls on top of everything, drawn anew in every frame by the OnGui callbacks, which alone may call
// them. Rectangles are in pixels from the top left. What was drawn is kept until the next frame, for tests and people
// to read.
#pragma once
#include "engine/core/geometry.h"

#include <string>
#include <vector>

namespace tessel {

class Texture;

struct DebugStyle {
    int m_FontSize = 14;
    Color m_Color = Color::White();
    int m_Alignment = 0; // as of texts: 0 upper left, 1 upper centre … 8 lower right
};

struct DebugGui {
    static void Label(const Rect& rect, std::string text, const DebugStyle& style = {});
    static void Picture(const Rect& rect, const Texture& texture);
    static bool Button(const Rect& rect, std::string text,
                       const DebugStyle& style = {});                            // true in the frame of its press
    static float Slider(const Rect& rect, float value, float least, float most); // the value, or where it was moved to

    // In place of fingers. Both count for the next frame only.
    static void Press(std::string button) { s_Pressed = std::move(button); }
    static void Move(int slider, float value); // counted from 0 in the order of drawing

    struct Item {
        Rect m_Rect;
        std::string m_Text; // of a slider its value, of a picture its name
        DebugStyle m_Style;
    };
    static const std::vector<Item>& Drawn() { return s_Drawn; }

    static void Draw();  // for the frame
    static void Clear(); // for the engine's stop

private:
    inline static std::vector<Item> s_Drawn;
    inline static std::string s_Pressed;
    inline static int s_Moved = -1, s_Sliders = 0;
    inline static float s_MovedTo = 0;
};

} // namespace tessel
