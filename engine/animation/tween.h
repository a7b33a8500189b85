// A number on its way, in scaled time unless told otherwise. The last value is exactly the end.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/routine.h"
#include "engine/scene/transform.h"

#include <functional>

namespace tessel {

class Material;
class Graphic;
class ScrollRect;
class Text;
class UiTransform;

enum class Ease { Linear, QuadraticOut, CubicOut };

class Tween : public Wait {
public:
    // Its first value comes in the next motion step.
    static std::shared_ptr<Tween> Number(double from, double to, float seconds, std::function<void(double)> set);
    // From where they are now. They end silently with their object.
    static std::shared_ptr<Tween> MoveLocalX(Transform* transform, float end, float seconds);
    static std::shared_ptr<Tween> MoveLocalY(Transform* transform, float end, float seconds);
    static std::shared_ptr<Tween> AnchoredY(UiTransform* rect, float end, float seconds);
    static std::shared_ptr<Tween> ScrollTo(ScrollRect* scroll, int axis, float position, float seconds);
    static std::shared_ptr<Tween> MaterialColor(Material* material, const std::string& name, Color end, float seconds);
    static std::shared_ptr<Tween> TextOf(Text* text, std::u16string end, float seconds); // writes over the old one
    static std::shared_ptr<Tween> ColorOf(Graphic* graphic, Color end, float seconds);
    static std::shared_ptr<Tween> BlendColorOf(Graphic* graphic, Color end, float seconds); // several add up
    static std::shared_ptr<Tween> FadeOf(Graphic* graphic, float end, float seconds);

    void SetEase(Ease ease) { m_Ease = ease; }
    void UseRealTime() { m_IsReal = true; } // it also goes on while the game is paused
    void LoopForever() { m_Loops = true; }  // each round from the start value; it never completes

    void OnComplete(Delegate<void()> complete) { m_OnComplete = std::move(complete); }
    void Complete();               // to the end at once, inside the call; nothing when it is over or loops
    void Kill() { m_Over = true; } // stays where it is, completes nothing
    bool IsOver(float) override { return m_Over; }

    // For all tweens, on top of the scale of time.
    static float GetTimeScale();
    static void SetTimeScale(float scale);

    static void StepAll(); // for the frame
    static void Clear();   // for the engine's stop

private:
    static std::shared_ptr<Tween> Of(Object* target, float from, float to, float seconds,
                                     std::function<void(double)> set);
    static std::shared_ptr<Tween> MoveLocal(Transform* transform, int axis, float end, float seconds);
    void Step(float seconds);

    std::function<void(double)> m_Set;
    Delegate<void()> m_OnComplete;
    double m_From = 0, m_To = 0, m_Seconds = 0, m_Passed = 0;
    std::optional<Ref<Object>> m_Target;
    Ease m_Ease = Ease::QuadraticOut;
    bool m_Loops = false, m_Over = false, m_IsReal = false;
};

void DescribeTween();

} // namespace tessel
