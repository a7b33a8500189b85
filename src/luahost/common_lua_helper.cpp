/*
 * Gives scripts a set of unrelated host services, each a thin call into the engine, the resource
 * manager, the Android activity or a hook in g_LuaHostAbove. A hook is tested before it is called,
 * so where none is set nothing is done. The class keeps no state of its own: loans of clips live
 * on the target's object, in LentClips. Scripts reach the methods by the names that
 * DescribeCommonLuaHelper registers.
 */
#include "src/luahost/common_lua_helper.h"

#include "engine/assets/builtin_store.h"
#include "engine/core/clock.h"
#include "engine/data/date_time.h"
#include "engine/device/application.h"
#include "engine/device/system_info.h"
#include "engine/render/quality.h"
#include "engine/scene/scenes.h"
#include "src/app/android_platform_helper.h"
#include "src/app/app_config.h"
#include "src/app/game_immortal.h"
#include "src/luahost/lent_clips.h"
#include "src/luahost/luahost_above.h"
#include "src/resource/resource_manager.h"
#include "src/sdk/reports/ua_report_helper.h"

#include <algorithm>
#include <stdexcept>

using namespace tessel;

namespace {

// Turns a player that a script passed into a reference. Null ends in an exception here, before the
// player is touched, so the callers need no test of their own.
template <class T>
T& Needed(T* component)
{
    if (!component)
        throw std::runtime_error("a clip player is missing");
    return *component;
}

} // namespace

std::optional<std::string> CommonLuaHelper::GetConfig(const std::string& key,
                                                      const std::optional<std::string>& fallback)
{
    // Without a game instance or its configuration the answer is none, even if `fallback` holds a
    // value: the fallback is only handed on to a configuration that exists.
    AppConfig* config = GameImmortal::Instance() ? GameImmortal::Instance()->AppConf() : nullptr;
    return config ? config->GetGameConfig(key, fallback) : std::nullopt;
}

std::string CommonLuaHelper::GetLanguage()
{
    const std::string name = NameOf(Application::GetLanguage());
    LogWrapper::LogInfo("systemLanguage ", name);
    return name;
}

void CommonLuaHelper::PlayMovie(const std::string& path, Color background, int32_t control, int32_t scaling)
{
    Application::PlayMovie(path, background, control, scaling);
}

void CommonLuaHelper::InitCameraShake()
{
    if (g_LuaHostAbove.m_InitCameraShake)
        g_LuaHostAbove.m_InitCameraShake();
}

void CommonLuaHelper::CameraShakeDispose()
{
    if (g_LuaHostAbove.m_DisposeCameraShake)
        g_LuaHostAbove.m_DisposeCameraShake();
}

void CommonLuaHelper::SetShadowSettingActive(bool active)
{
    // The earlier setting is not kept: off and on again ends with hard shadows, whatever was set
    // before.
    Quality::SetShadows(active ? ShadowQuality::Hard : ShadowQuality::Off);
}

int32_t CommonLuaHelper::GetTick()
{
    // The cast keeps the low 32 bits: after 2,147,483,647 ms, nearly 25 days, comes
    // -2,147,483,648. A script that compares two ticks has to allow for that step.
    return static_cast<int32_t>(Clock::Nanoseconds() / 1'000'000);
}
int64_t CommonLuaHelper::GetMicrosecond()
{
    // A tick is a tenth of a microsecond: 10,000,000 ticks, one second, give 1,000,000.
    return DateTime::Now().m_Ticks / 10;
}
void CommonLuaHelper::GCCollect()
{
    BuiltinStore::UnloadUnused();
}

std::vector<Ref<Clip>> CommonLuaHelper::GetAllAnimationClip(ClipPlayer* player)
{
    std::vector<Ref<Clip>> clips;
    // A state without a clip adds an empty entry, so the list has as many entries as the player
    // has states.
    for (const auto& state : Needed(player).States())
        clips.push_back(state->m_Clip);
    return clips;
}

void CommonLuaHelper::AddAnimTo(ClipPlayer* source, ClipPlayer* target)
{
    LentClips::Lend(Needed(source), Needed(target));
}
void CommonLuaHelper::RemoveAnimTo(ClipPlayer* source, ClipPlayer* target)
{
    LentClips::TakeBack(Needed(source), Needed(target));
}

void CommonLuaHelper::TriggerAircraftAnimationEvent(ClipPlayer* player, const std::string& clip, float time)
{
    // The player is checked before the hook, so a missing one throws even where no hook is set.
    SceneObject& owner = *Needed(player).GetOwner();
    if (g_LuaHostAbove.m_TriggerByTime)
        g_LuaHostAbove.m_TriggerByTime(owner, clip, time);
}

std::string CommonLuaHelper::GetAssetLongName(const std::string& name)
{
    return ResourceManager::Instance()->LocalManifest()->GetLongName(name);
}

std::string CommonLuaHelper::GetObbAccessPath(const std::string& longName)
{
    return AndroidPlatformHelper::TesselActivityJavaObject()
        .Call("GetAssetOBBAccessPath", {longName})
        .To<std::string>();
}

int32_t CommonLuaHelper::GetNavAgentID(int32_t index)
{
    const std::vector<int> agents = SystemInfo::GetNavigationAgents();
    // The agents are fetched anew for each call and counted from 0: of three, the last has index
    // 2.
    return agents[CheckIndex(index, agents.size())];
}

void CommonLuaHelper::CopeTextToClipboard(const std::string& text)
{
    if (!text.empty())
        Application::SetClipboard(text);
}

void CommonLuaHelper::AddFpsTools()
{
    SceneObject* root = Scenes::Find("UIRoot");
    if (!root)
        throw std::runtime_error("there is no UIRoot");
    if (g_LuaHostAbove.m_AddFpsTool)
        g_LuaHostAbove.m_AddFpsTool(*root);
}

void CommonLuaHelper::ReportException(const std::string& message, const std::string& stack)
{
    // The stack goes into the report only; the log entry has just the message.
    UAReportHelper::UAReportException(6, "lua_exception", message, stack);
    LogWrapper::LogError(message);
}

void DescribeCommonLuaHelper()
{
    using H = CommonLuaHelper;
    // Scripts find the methods by these strings, so a changed one breaks its callers even though
    // the C++ still builds.
    Describe<H>("CommonLuaHelper")
        .New<>()
        .Method("GetConfig", &H::GetConfig)
        .Method("GetLanguage", &H::GetLanguage)
        .Method("IsDebug", &H::IsDebug)
        .Static("UseLogWrapper", &H::UseLogWrapper)
        .Method("UseGoogleObb", &H::UseGoogleObb)
        .Method("PlayMovie", &H::PlayMovie)
        .Method("InitCameraShake", &H::InitCameraShake)
        .Method("CameraShakeDispose", &H::CameraShakeDispose)
        .Method("SetShadowSettingActive", &H::SetShadowSettingActive)
        .Method("GetTick", &H::GetTick)
        // A plain number, in steps of 8: scripts cannot join, round or format the wide kind.
        .Method(
            "GetMicrosecond", +[](H& self) { return double(self.GetMicrosecond()); })
        .Method("GCCollect", &H::GCCollect)
        .Method("GetAllAnimationClip", &H::GetAllAnimationClip)
        .Method("AddAnimTo", &H::AddAnimTo)
        .Method("RemoveAnimTo", &H::RemoveAnimTo)
        .Method("TriggerAircraftAnimationEvent", &H::TriggerAircraftAnimationEvent)
        .Method("NewStringList", &H::NewStringList)
        .Method("GetAssetLongName", &H::GetAssetLongName)
        .Method("GetObbAccessPath", &H::GetObbAccessPath)
        .Method("GetNavAgentID", &H::GetNavAgentID)
        .Method("CopeTextToClipboard", &H::CopeTextToClipboard)
        .Method("SetRoleShaderLodLevel", &H::SetRoleShaderLodLevel)
        .Method("AddFpsTools", &H::AddFpsTools)
        .Method("ReportException", &H::ReportException);
}
