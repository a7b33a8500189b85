#include "src/luahost/script_manager.h"

#include "src/base/stand_in.h"

void ScriptManager::CreateLuaState(bool) { StandIn::Note("ScriptManager.CreateLuaState"); }
void ScriptManager::Update(float, float, float, float) {}
void ScriptManager::LateUpdate() {}
void ScriptManager::FixedUpdate(float) {}
void ScriptManager::OnApplicationPause(bool) { StandIn::Note("ScriptManager.OnApplicationPause"); }
void ScriptManager::OnApplicationFocus(bool) { StandIn::Note("ScriptManager.OnApplicationFocus"); }
void ScriptManager::OnApplicationQuit() { StandIn::Note("ScriptManager.OnApplicationQuit"); }
tessel::LuaState* ScriptManager::GetLuaState() { return nullptr; }
