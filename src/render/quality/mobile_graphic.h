// Measures the GPU: a few rounds of full-size blits, each ended by a read-back that waits for them.
#pragma once
#include <vector>

class MobileGraphic {
public:
    static constexpr float MAX_TIME = 0.45f; // seconds: no round begins that would end later
    static constexpr float MINTIME = 1e-8f;  // keeps the score finite

    static float GetGraphicScore() { return Run(); } // blits a second; stalls the main thread meanwhile

    inline static std::vector<float> allUsedTimes; // of every round so far, in seconds

private:
    static float Run();
};
