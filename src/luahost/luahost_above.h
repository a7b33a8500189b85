// What the scripts' helpers ask of the folders above them. Each may be none.
#pragma once
#include "engine/core/delegate.h"

#include <functional>
#include <string>

namespace tessel {
class Clip;
class SceneObject;
} // namespace tessel

struct LuaHostAbove {
    // The handler hears of two fingers that move closer, or apart.
    std::function<void(tessel::Delegate<void(float)> handler)> m_BindPinchIn, m_BindPinchOut;

    std::function<void()> m_InitCameraShake, m_DisposeCameraShake;

    // For the handler of clip events on that object, when it has one.
    std::function<void(tessel::SceneObject&, tessel::Clip*)> m_OnClipAdded, m_OnClipRemoved;
    std::function<void(tessel::SceneObject&, const std::string& clip, float time)> m_TriggerByTime;

    std::function<void(tessel::SceneObject&)> m_AddFpsTool;
};
inline LuaHostAbove g_LuaHostAbove;
