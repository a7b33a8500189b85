// Owner of the game's Lua state; everything else reaches the scripts through it.
#pragma once
#include "engine/scene/transform.h"
#include "src/base/singleton.h"

namespace tessel {
class LuaState;
}

class ScriptManager : public BaseUtil::ASingleton<ScriptManager> {
public:
    tessel::Ref<tessel::Transform> Root; // parent of the objects that scripts make
    int GameStartType = 0;

    void CreateLuaState(bool needReload);
    void Update(float e, float unscaledE, float timeMS, float unscaledTimeMS); // all in milliseconds
    void LateUpdate();
    void FixedUpdate(float e);
    void OnApplicationPause(bool pauseStatus);
    void OnApplicationFocus(bool hasFocus);
    void OnApplicationQuit();
    tessel::LuaState* GetLuaState(); // none before it is created and after it is closed

private:
    friend class BaseUtil::NonPublicCtor<ScriptManager>;
    ScriptManager() = default;
};
