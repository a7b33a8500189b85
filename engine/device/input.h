// Touches, the mouse that follows the first of them, and keys. Whoever plays a device (tests, recorded taps) puts them
// in; they show in the next frame, one change a finger and frame, so that no quick tap is lost.
#pragma once
#include "engine/core/geometry.h"

namespace tessel {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };
enum class Key { None, Escape, Enter, Space, Tab, Back, A, D, S, W, F1, F2, F3, Up, Down, Left, Right };

struct Touch {
    int m_Finger = 0;
    Vec2 m_Position{0}, m_Delta{0};
    TouchPhase m_Phase = TouchPhase::Began;
};

struct Input {
    static int GetTouchCount();
    static Touch GetTouch(int index);
    static Vec2 GetMousePosition();
    static Vec2 GetScrollDelta();
    static bool KeyDown(Key key); // went down in this frame
    static bool AnyKeyDown();

    static void PutTouch(int finger, Vec2 position); // begins it, or moves it
    static void EndTouch(int finger, bool cancelled = false);
    static void PutScroll(Vec2 delta);
    static void PutKey(Key key);
    static void NewFrame(); // for the frame
    static void Reset();
};

} // namespace tessel
