/*
 * Turns gestures into timed finger records and feeds them to the input while stepping the engine
 * at a fixed frame length. Tap, DoubleTap, Drag and Pinch build their lists in time order and hand
 * them to Play, which puts and ends the touches and runs the frames. Each gesture ends by lifting
 * its fingers.
 */
#include "engine/testing/pointer_player.h"

#include "engine/device/input.h"
#include "engine/scene/engine.h"

#include <cmath>

namespace tessel {

void PointerPlayer::Play(const std::vector<FingerRecord>& records)
{
    size_t next = 0;
    for (int frame = 0; next < records.size(); ++frame) {
        // A record falls into the nearest frame: one at 0.05 s is due in frame 3, where 3.5 / 60
        // first exceeds it. The loop stops at the first record not yet due, so the list must be
        // sorted by time.
        for (; next < records.size() && records[next].m_Time <= (float(frame) + 0.5f) * kFrame; ++next)
            if (records[next].m_Position)
                Input::PutTouch(records[next].m_Finger, *records[next].m_Position);
            else
                Input::EndTouch(records[next].m_Finger);
        Engine::RunFrame(kFrame);
    }
    Engine::RunFrame(kFrame);
}

void PointerPlayer::Tap(Vec2 at, float held)
{
    Play({{0, 0, at}, {held, 0, {}}});
}

void PointerPlayer::DoubleTap(Vec2 at)
{
    Play({{0, 0, at}, {0.05f, 0, {}}, {0.15f, 0, at}, {0.2f, 0, {}}});
}

void PointerPlayer::Drag(Vec2 from, Vec2 to, float seconds)
{
    std::vector<FingerRecord> records;
    const int steps = static_cast<int>(std::lround(seconds / kFrame));
    for (int i = 0; i <= steps; ++i)
        records.push_back({float(i) * kFrame, 0, from + (to - from) * float(i) / float(steps)});
    // At 0.2 s there are 12 steps: positions go out in frames 0 to 12, the lift in frame 13.
    records.push_back({float(steps + 1) * kFrame, 0, {}});
    Play(records);
}

void PointerPlayer::Pinch(Vec2 centre, float fromDistance, float toDistance, float seconds)
{
    std::vector<FingerRecord> records;
    const int steps = static_cast<int>(std::lround(seconds / kFrame));
    // The round after the last step lifts both fingers in the same frame.
    for (int i = 0; i <= steps + 1; ++i)
        for (int finger : {0, 1}) {
            const float distance = fromDistance + (toDistance - fromDistance) * float(i) / float(steps);
            const Vec2 at = centre + Vec2(finger ? distance / 2 : -distance / 2, 0);
            records.push_back({float(i) * kFrame, finger, i > steps ? std::nullopt : std::optional(at)});
        }
    Play(records);
}

} // namespace tessel
