// Plays recorded fingers through the device's input, frame by frame.
#pragma once
#include "engine/core/geometry.h"

#include <optional>
#include <vector>

namespace tessel {

struct FingerRecord {
    float m_Time; // seconds since the beginning
    int m_Finger;
    std::optional<Vec2> m_Position; // none: it is lifted
};

struct PointerPlayer {
    static constexpr float kFrame = 1.0f / 60;

    // Runs frames until every record has been played, and one more.
    static void Play(const std::vector<FingerRecord>& records);

    static void Tap(Vec2 at, float held = 0.05f);
    static void DoubleTap(Vec2 at);
    static void Drag(Vec2 from, Vec2 to, float seconds = 0.2f);
    // Two fingers, side by side.
    static void Pinch(Vec2 centre, float fromDistance, float toDistance, float seconds = 0.2f);
};

} // namespace tessel
