// A number on its way, in scaled time and slower towards its end. The last value is exactly the end.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/routine.h"
#include "engine/scene/transform.h"

#include <functional>

namespace tessel {

class Tween : public Wait {
public:
    // Its first value comes in the next motion step.
    static std::shared_ptr<Tween> Number(float from, float to, float seconds, std::function<void(float)> set);
    // From where it is now. Ends silently with the transform.
    static std::shared_ptr<Tween> MoveLocalY(Transform* transform, float end, float seconds);

    void OnComplete(Delegate<void()> complete) { m_OnComplete = std::move(complete); }
    void Kill() { m_Over = true; } // stays where it is, completes nothing
    bool IsOver(float) override { return m_Over; }

    static void StepAll(); // for the frame
    static void Clear();   // for the engine's stop

private:
    void Step();

    std::function<void(float)> m_Set;
    Delegate<void()> m_OnComplete;
    float m_From = 0, m_To = 0, m_Seconds = 0, m_Passed = 0;
    bool m_Over = false;
};

} // namespace tessel
