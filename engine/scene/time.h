// Time as the frame sees it, in seconds. Delta may be 0: never divide by it.
#pragma once
#include <cstdint>

namespace tessel {

struct Time {
    static float Delta();         // scaled, at most a third of a second after a stall; in a physics step that one's
    static float UnscaledDelta(); // as it was
    static float FixedStep();     // of a physics step
    static double Now();          // scaled, since the engine's start
    static double UnscaledNow();
    static double SinceSceneLoad();
    static double SinceStart(); // runs on inside a frame
    static int Frame();         // number of the frame; any thread

    static float GetScale();
    static void SetScale(float scale);   // 0 to 100
    static int GetTargetRate();          // frames a second
    static void SetTargetRate(int rate); // below 1: the device's own

    // For the frame.
    static void Restart();
    static void Advance(float unscaledDelta);
    static void NoteSceneLoad();
    static bool TakeFixedStep(); // true while the scaled time holds another physics step
};

} // namespace tessel
