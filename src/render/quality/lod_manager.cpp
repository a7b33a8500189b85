/*
 * Picks a quality level and applies it to the screen size, the shaders, the shadows and the
 * registered controllers. SetGraphicLevel takes the current level or, when no score is saved,
 * measures the graphics and derives one; SetLODLevel makes it current and pushes it outward.
 * SetResolution fits the default screen size to the level's width cap and, a frame later, has the
 * scripts and panels told. OnDefaultScreen only notes a new default size and raises a flag, which
 * OnFrame turns into a call of SetResolution.
 */
#include "src/render/quality/lod_manager.h"

#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/device/screen.h"
#include "engine/lua/lua_state.h"
#include "engine/render/quality.h"
#include "engine/scene/time.h"
#include "engine/ui/debug_gui.h"
#include "src/app/android_platform_helper.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/luahost/script_manager.h"
#include "src/render/quality/lod_controller.h"
#include "src/render/quality/mobile_graphic.h"
#include "src/render/render_above.h"
#include "src/render/shadows/volume_shadow_setting.h"
#include "src/resource/renew.h"
#include "src/resource/resource_manager.h"
#include "src/sdk/modules/qova_api.h"

#include <algorithm>

using namespace tessel;

namespace {

// Indexed by the level itself: level 0 gets 400 and level 2 gets 300. A further level needs its
// own entry here.
constexpr int kShaderLodByLevel[] = {400, 350, 300};
constexpr const char* kScriptFunction = "ResolutionManager.CalculateBlack";

LODManager* s_Listening = nullptr; // under AndroidPlatformHelper::mResolutionChangeLock

std::string OneDecimal(float number) // ".5", "12.0"
{
    // Only a leading "0." is shortened, so -0.5 stays "-0.5".
    const std::string text = Format("{0:F1}", number);
    return text.starts_with("0.") ? text.substr(1) : text;
}

} // namespace

void LODManager::OnCreate()
{
    Instance(); // one that a scene has brought is found by this
    GetOwner()->KeepAcrossScenes();
    m_PerformanceScore = Preferences::GetFloat(RUN_PERFORMANCE);

    if (auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
        resources && resources->IsReady())
        m_SettingAsset = resources->SyncLoadAsset("lodsetting.asset", LoadType::Asset);
    // An asset that loads but lists no levels counts as a failure too, because setting() gives
    // null for it. The request is dropped here, so OnDestroy has nothing to dispose of.
    if (!setting()) {
        m_SettingAsset = nullptr;
        LogWrapper::LogError("[LODManager][GetLODLevelFromHardware] Load LODSetting Asset Failed");
    }

    // SetResolution starts from these sizes each time and not from the present screen. Otherwise
    // each call would shrink an already reduced size, and a level with a higher cap could not
    // bring the full one back.
    defualtScreenHeight = Screen::GetHeight();
    defualtScreenWidth = Screen::GetWidth();
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    // The first manager keeps the role. OnDestroy clears the pointer only for that one, so the end
    // of a second manager does not cut it off.
    if (!s_Listening)
        s_Listening = this;
}

void LODManager::OnDestroy()
{
    if (m_SettingAsset)
        m_SettingAsset->Dispose();
    // Taken so that a report made under this lock is finished before the object goes away.
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    if (s_Listening == this)
        s_Listening = nullptr;
}

LODSetting* LODManager::setting() const
{
    // The asset may be replaced here, so callers should use the returned pointer at once and ask
    // again later.
    Renew(m_SettingAsset, LoadType::Asset);
    auto* loaded = m_SettingAsset ? m_SettingAsset->ObjAs<LODSetting>() : nullptr;
    return loaded && !loaded->Setting.empty() ? loaded : nullptr;
}

void LODManager::SetGraphicLevel()
{
    int level = GetLODLevel();
    // Without settings a score could not be turned into a level, so nothing is measured or saved
    // and a later call can still do it.
    const bool measures = isNeedRunMobilePerformance() && setting();
    if (measures) {
        const double begin = Time::SinceStart();
        level = GetLODLevelFromHardware();
        m_TestSeconds = static_cast<float>(Time::SinceStart() - begin);
        LogWrapper::LogInfo("[LODManager][GetLODLevelFromHardware]", m_TestSeconds);
    }
    SetLODLevel(level);
    LogWrapper::LogInfo("[LODManager] performanceScore=", m_PerformanceScore);
    // Levels are passed on counting from 1, so level 0 goes out as 1.
    QOVA::QOVAAPI::SetDeviceLevel(GetLODLevel() + 1);
    // The text is made only after a measurement, with the time in milliseconds: 0.035 s reads as
    // [35.0].
    if (measures && Application::IsDevelopmentBuild())
        m_ScoreString = Format("[Graphic:{0}][{1}][Lod:{2}][{3}]", SystemInfo::GetGraphicsName(),
                               OneDecimal(m_PerformanceScore), GetLODLevel(), OneDecimal(m_TestSeconds * 1000));
}

bool LODManager::isNeedRunMobilePerformance()
{
    return !Preferences::Has(RUN_PERFORMANCE);
}

// Needs settings, which SetGraphicLevel has checked before it calls.
int LODManager::GetLODLevelFromHardware()
{
    m_PerformanceScore = MobileGraphic::GetGraphicScore();
    // From here on isNeedRunMobilePerformance() is false, so the test is not repeated while this
    // preference exists.
    Preferences::Set(RUN_PERFORMANCE, m_PerformanceScore);
    const int byScore = setting()->GetLODLevelUsePerformanceScore(m_PerformanceScore);
    const std::string name = SystemInfo::GetGraphicsName();
    const int byName = name.empty() ? -1 : setting()->GetLODLevelUseDeviceName(name);
    // A level found by the device's name beats the score. With byScore 1, a byName of 0 gives
    // level 0, while -1, for no name or no match, gives 1.
    return byName >= 0 ? byName : byScore;
}

int LODManager::GetLODLevel() const
{
    return setting() ? setting()->CurentLODLevel() : 0;
}

void LODManager::SetLODLevel(int level)
{
    if (!setting())
        return;
    LogWrapper::LogInfo([&] { return Format("SetLODLevel:{0}", level); });
    // This must come before the steps below, since they read the level and its record back from
    // the settings and do not use `level`.
    setting()->SetCurentLODLevel(level);
    // Only now: it saves the preferences, and a score that is saved without its level would never be measured again.
    OnCheckScreenLayout();
    SegGlobalLODState();
    // The values are copied, so a later edit of the level's record reaches the shadows only at the
    // next call.
    if (VolumeShadowSetting* shadows = VolumeShadowSetting::Load()) {
        const LODRenderSetting& now = setting()->GetCurentSetting();
        shadows->itemRTSize = now.ShadowItemRTSize;
        shadows->shadowDistance = now.ShadowDistance;
        shadows->enable = now.IsActorShowShadow;
    }
    for (const Ref<LODController>& controller : std::vector(m_LODControllers)) // one may end or bring others
        if (controller)
            controller->SetLODState(setting());
}

void LODManager::OnCheckScreenLayout()
{
    const Rect safe = Screen::GetSafeArea();
    // Zero stands for no ratio stored yet: the first usable one is kept and later calls leave it.
    // A safe area of 2000 by 1000 stores 2. An area without height is passed over, as it would be
    // the divisor.
    if (LocalDB::GetFloat(FIX_SAFEAREA_ANDROID_KEY, 0) == 0 && safe.height > 0)
        LocalDB::SetFloat(FIX_SAFEAREA_ANDROID_KEY, safe.width / safe.height);
}

void LODManager::SegGlobalLODState()
{
    const int level = GetLODLevel();
    SetResolution();
    Shader::SetGlobalMaxLod(kShaderLodByLevel[level]);
    // The tier runs against the level: kLowestLevel gives tier 0, and level 0 gives the highest
    // tier.
    Quality::SetGraphicsTier(LODSetting::kLowestLevel - level);
    Quality::SetSkinWeights(level < 1 ? 4 : 2);
}

void LODManager::SetResolution()
{
    int32_t width = defualtScreenWidth, height = defualtScreenHeight;
    const int32_t cap = setting() ? setting()->GetCurentSetting().MaxResolution : 0;
    LogWrapper::LogInfo([&] { return Format("LODManager.SetResolution setting.MaxResolution:{0}", cap); });
    LogWrapper::LogInfo(
        [&] { return Format("LODManager.SetResolution screenWidth:{0} screenHeight:{1}", width, height); });
    // Only the width is compared, and the height follows by the same ratio to keep the shape: 2400
    // by 1080 with a cap of 1280 becomes 1280 by 576. A cap of zero or less, or a screen no wider
    // than the cap, leaves the full size.
    if (cap > 0 && width > cap) {
        LogWrapper::LogInfo("LODManager.SetResolution defualtScreenWidth > setting.MaxResolution");
        const float ratio = static_cast<float>(cap) / static_cast<float>(width);
        width = static_cast<int32_t>(RoundHalfEven(ratio * static_cast<float>(width)));
        height = static_cast<int32_t>(RoundHalfEven(ratio * static_cast<float>(height)));
    }
    // The display shows what the screen has: there is one size.
    LogWrapper::LogInfo(Format("Screen.currentResolution:({0},{1})", Screen::GetWidth(), Screen::GetHeight()));
    LogWrapper::LogInfo(Format("Screen.width/height:({0},{1})", Screen::GetWidth(), Screen::GetHeight()));
    LogWrapper::LogInfo([&] { return Format("New Resolution w:{0} h:{1}", width, height); });
    Screen::SetResolution(width, height, Application::GetPlatform() != Platform::Windows);
    StartRoutine(ResolutionChangeTask());
}

Routine LODManager::ResolutionChangeTask()
{
    // The new size may not be readable in the frame that asked for it, so the listeners are told
    // one frame later.
    co_await NextFrame();
    LogWrapper::LogInfo("Android ResolutionChanged:", Screen::GetWidth(), ",", Screen::GetHeight());
    TellOfScreen();
}

void LODManager::TellOfScreen()
{
    try {
        ScreenSizeChanged();
    } catch (const ScriptError&) { // the panels need the news all the same
        Log::CurrentException(kScriptFunction);
    }
    if (g_RenderAbove.m_ReanchorPanels)
        g_RenderAbove.m_ReanchorPanels();
}

/// @calls ResolutionManager.CalculateBlack(): the screen has another size, or its notch is elsewhere.
void LODManager::ScreenSizeChanged()
{
    // The function is kept between calls and looked up again once it is no longer alive. The
    // warning needs a Lua state, because without one a missing function is to be expected.
    if (!m_ScreenSizeChangedFunc || !m_ScreenSizeChangedFunc->Alive()) {
        const LuaState* lua = ScriptManager::HasInstance() ? ScriptManager::Instance()->GetLuaState() : nullptr;
        m_ScreenSizeChangedFunc = ScriptManager::GetFunction(kScriptFunction);
        if (lua && !m_ScreenSizeChangedFunc)
            LogWrapper::LogWarning(Format(
                "The scripts have no function {0}: they do not hear of the screen's new size.", kScriptFunction));
    }
    // The local copy keeps the function held even if the call leads to m_ScreenSizeChangedFunc
    // being replaced.
    if (const Script function = m_ScreenSizeChangedFunc)
        function->Invoke<void>();
}

void LODManager::OnDefaultScreen(int32_t w, int32_t h)
{
    // The lock that guards s_Listening is not taken here: the caller must hold it.
    if (!s_Listening)
        return;
    s_Listening->defualtScreenWidth = w;
    s_Listening->defualtScreenHeight = h;
    // Raised after both sizes are written, so that OnFrame finds the new ones when it sees the
    // flag.
    s_Listening->ResolutionChanged = true;
}

void LODManager::OnFrame()
{
    // The flag is cleared before SetResolution reads the sizes, so a report that comes in
    // meanwhile raises it again and is dealt with in the next frame.
    if (ResolutionChanged.exchange(false))
        SetResolution();
    // A phone that is turned round keeps its size, so the platform tells nothing; but its notch is on the other side.
    const Vec2 size(Screen::GetWidth(), Screen::GetHeight());
    const Rect safe = Screen::GetSafeArea(), before = std::exchange(m_SafeArea, safe);
    // The new size is stored on every frame, whatever the outcome. News goes out from here only if
    // the size is the same and the safe area has moved; after SetResolution, ResolutionChangeTask
    // tells it.
    if (std::exchange(m_ScreenSize, size) == size && before != safe)
        TellOfScreen();
}

void LODManager::OnGui()
{
    if (Application::IsDevelopmentBuild())
        DebugGui::Label({200, 0, 1000, 40}, m_ScoreString, {.m_FontSize = 18, .m_Color = {0, 1, 0, 1}});
}

void LODManager::Regist(LODController* controller)
{
    // A controller that is already listed is left as it is and gets no second SetLODState from
    // here.
    if (!controller || !HasInstance() || std::ranges::count(Instance()->m_LODControllers, Ref(controller)) > 0)
        return;
    Instance()->m_LODControllers.emplace_back(controller);
    // A latecomer gets the present state at once. Without settings it is only listed, and hears
    // from a later SetLODLevel.
    if (LODSetting* loaded = Instance()->setting())
        controller->SetLODState(loaded);
}

void LODManager::UnRegist(LODController* controller)
{
    // A controller may be destroyed after the manager, and then there is no list to leave.
    if (HasInstance())
        std::erase(Instance()->m_LODControllers, Ref(controller));
}

// The atomic fields are exposed through small functions that load and store them. A script that
// sets ResolutionChanged to true makes the next OnFrame call SetResolution, so it should write the
// default sizes first.
void DescribeLODManager()
{
    using M = LODManager;
    // The level goes from 0, the richest, to 2. It is neither App.LodLevel, which chooses between the versions of a
    // resource, nor Quality.Level, the engine's own index.
    Describe<M, Component>("LODManager")
        .StaticProperty("Instance", &M::Instance)
        .StaticProperty("HasInstance", &M::HasInstance)
        .Static("Regist", &M::Regist)
        .Static("UnRegist", &M::UnRegist)
        .Method("SetGraphicLevel", &M::SetGraphicLevel)
        .Method("SetLODLevel", &M::SetLODLevel)
        .Method("GetLODLevel", &M::GetLODLevel)
        .Method("SetResolution", &M::SetResolution)
        .Property("performanceScore", &M::performanceScore)
        .Property("setting", &M::setting)
        .Property("performaceTestTime", &M::performaceTestTime)
        .Property(
            "ResolutionChanged", +[](M& self) { return self.ResolutionChanged.load(); },
            +[](M& self, bool changed) { self.ResolutionChanged = changed; })
        .Property(
            "defualtScreenWidth", +[](M& self) { return self.defualtScreenWidth.load(); },
            +[](M& self, int32_t width) { self.defualtScreenWidth = width; })
        .Property(
            "defualtScreenHeight", +[](M& self) { return self.defualtScreenHeight.load(); },
            +[](M& self, int32_t height) { self.defualtScreenHeight = height; });
}
