// The device's screen, in pixels.
#pragma once
#include "engine/core/geometry.h"

namespace tessel {

struct Screen {
    static int GetWidth(), GetHeight();
    static float GetDpi();
    static Rect GetSafeArea(); // origin bottom left
    static bool GetNeverSleep();
    static void SetNeverSleep(bool never);
    static void SetResolution(int width, int height, bool full); // takes effect at the begin of the next frame
    static void ApplyResolution();                               // for the frame
};

} // namespace tessel
