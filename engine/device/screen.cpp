/*
 * Answers questions about the screen from the shared Facts, and holds two things itself: the wish
 * to stay awake and a resolution that was asked for. SetResolution only notes its request;
 * ApplyResolution later writes it into the facts, so the getters report the old size until then.
 */
#include "engine/device/screen.h"

#include "engine/core/type.h"
#include "engine/device/descriptions.h"
#include "engine/device/facts.h"

#include <optional>
#include <tuple>
#include <utility>

namespace tessel {

namespace {
// Empty when nothing is pending. A second request before the next frame replaces the first.
std::optional<std::pair<int, int>> s_Asked;
bool s_NeverSleep = false;
} // namespace

int Screen::GetWidth()
{
    return Facts::Now().Screen.Width;
}
int Screen::GetHeight()
{
    return Facts::Now().Screen.Height;
}
float Screen::GetDpi()
{
    return Facts::Now().Screen.Dpi;
}

// An area equal to a default Rect counts as not given, and the whole screen stands in for it.
Rect Screen::GetSafeArea()
{
    Rect area = Facts::Now().Screen.SafeArea;
    return area == Rect() ? Rect{0, 0, float(GetWidth()), float(GetHeight())} : area;
}

bool Screen::GetNeverSleep()
{
    return s_NeverSleep;
}
void Screen::SetNeverSleep(bool never)
{
    s_NeverSleep = never;
}

// A size that is not positive is ignored and leaves an earlier request standing.
void Screen::SetResolution(int width, int height, bool)
{
    if (width > 0 && height > 0)
        s_Asked = {width, height};
}

void Screen::ApplyResolution()
{
    // Taking the request out applies it just once.
    if (auto asked = std::exchange(s_Asked, std::nullopt)) {
        auto& facts = Facts::Now().Screen;
        // The notch stays where it is on the glass.
        const float x = float(asked->first) / float(facts.Width), y = float(asked->second) / float(facts.Height);
        // Scaled while the facts still hold the old size: going from 1000 to 500 pixels of width,
        // x is 0.5 and an inset of 40 becomes 20.
        Rect& safe = facts.SafeArea;
        safe = {safe.x * x, safe.y * y, safe.width * x, safe.height * y};
        std::tie(facts.Width, facts.Height) = *asked;
    }
}

void DescribeScreen()
{
    Describe<Screen>("Screen")
        .StaticProperty("Width", &Screen::GetWidth)
        .StaticProperty("Height", &Screen::GetHeight)
        .StaticProperty("Dpi", &Screen::GetDpi)
        .StaticProperty("SafeArea", &Screen::GetSafeArea)
        .StaticProperty("NeverSleep", &Screen::GetNeverSleep, &Screen::SetNeverSleep)
        .Static("SetResolution", &Screen::SetResolution, Defaults(true));
}

} // namespace tessel
