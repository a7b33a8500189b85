/*
 * Start-up runs within OnStart: StartServices makes the managers one after another and ends in
 * Inited or Error. From then on OnFrame moves m_State forward: Inited hands the login screens, if
 * any, to the hot update, CheckHotUpdate waits until the scripts can run, and UpdateLua steps
 * them. Work in a frame goes through Guard, so that a manager that throws does not stop the ones
 * behind it. At the end OnQuit comes before OnDestroy, or OnDestroy comes alone, and both share
 * TellScriptsOfQuit. s_Instance marks the one component that has started all this and may take it
 * down.
 */
#include "src/boot/game_main.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/device/screen.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/app/android_platform_helper.h"
#include "src/app/engine_game_helper.h"
#include "src/app/game_immortal.h"
#include "src/app/local_db.h"
#include "src/base/log/debug_helper.h"
#include "src/base/tasks/task_manager.h"
#include "src/base/time/time_helper.h"
#include "src/boot/debug_overlays.h"
#include "src/hotupdate/before_hot_update_logic.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/k4v_patch_manager.h"
#include "src/login/ui_login_controller.h"
#include "src/luahost/lua_script_loader.h"
#include "src/luahost/script_manager.h"
#include "src/net/message/net_center.h"
#include "src/net/transport/log_net.h"
#include "src/render/quality/lod_manager.h"
#include "src/resource/resource_loader.h"
#include "src/resource/settings/resource_config.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/sdk_manager.h"
#include "src/sdk/services/custom_http_dns_service.h"
#include "src/ui/core/input/input_manager.h"
#include "src/ui/core/ui_helper.h"

#include <ctime>
#include <filesystem>

using tessel::Application, tessel::Time;

GameMain::GameMain() = default;
GameMain::~GameMain() = default;

void GameMain::OnStart()
{
    if (s_Instance) {
        LogWrapper::LogError("There is a GameMain already. This one does nothing.");
        return SetEnabled(false);
    }
    try {
        StartServices();
    } catch (...) {
        // The order in StartServices decides what an exception costs. Before Inited it ends in
        // Error. After it the state stays Inited and the next frame goes on, but the steps behind
        // the one that threw are skipped: if SetGraphicLevel throws, SetOffline never runs and
        // m_Offline stays false.
        tessel::Log::CurrentException("the client's start");
        if (m_State == EGameMainState::Invalid) // what comes after Inited is no reason to keep the player out
            Fail("the start ended with an error: " + tessel::TextOf(std::current_exception()));
    }
}

// A failure here undoes nothing. What was already made stays until OnDestroy takes it down, and
// that works because s_Instance is set before the first step that can call Fail.
bool GameMain::StartServices()
{
    LogWrapper::SetConsole(!DebugHelper::HasInited()); // until the log is set up
    if (ResourceConfig::s_SpeedStatistics) {
        LogWrapper::LogProf(
            [] { return tessel::Format("Tessel start -> GameMain start {0}s", float(Time::SinceStart())); });
        // Starts the watch, so that the first Note below measures from here. Without it m_Watch
        // stays empty and Note writes nothing.
        SpeedStatistics();
    }
    s_Instance = this;
    BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running; // singletons may be made from here on
    if (!TaskManager::Instance())
        return Fail("the boot scene has no TaskManager beside its GameMain");
    m_AppConfig = std::make_unique<AppConfig>();
    if (!m_AppConfig->IsLoaded())
        return Fail("there is no usable configuration: " + m_AppConfig->Failure());
    BaseUtil::SingletonManager::OnApplicationStart();
    GameImmortal::Instance();
    Note("GameImmortal.Instance  {0}s");
    SetUpLog();
    if (!CheckEdition())
        return Fail("AppConfig.GameVersion != Application.identifier[app_config.json::GameVersion error]");
    // On unless the configuration says otherwise, and only the exact text "true" counts: "True" or
    // "1" switches it off. MatMissCheck further down has the opposite default and is off when
    // absent.
    LogNet::enable_net_log_debug = m_AppConfig->GetGameConfig("NetDebugLog", "true") == "true";
    Note("LogLevel Set  {0}s");
    LogCommandLineArgs();
    const std::string dataPath = Application::GetDataPath();
    Note("get Application.dataPath  {0}s");
    LogWrapper::LogProf([&] { return "[dataPath] " + dataPath; });

    K4vPatchManager::Instance();
    Note("Load patches {0}s");
    SDKManager::Instance()->Init();
    Note("SDKManager Init  {0}s");
    if (!ResourceManager::Instance()->Init())
        return Fail("ResourceManager Init Failed");
    Note("ResourceManager construct {0}s");
    NetCenter::Instance()->Init();
    Note("NetCenter Init {0}s");
    // The scripts get this object's transform as their root. OnDestroy relies on that when it
    // destroys the children before the managers end.
    ScriptManager::Instance()->SetRoot(GetTransform());
    ScriptManager::Instance()->GameStartType = Type;
    InputManager::Instance();
    GetOwner()->KeepAcrossScenes();
    Application::SetRunInBackground(true);
    tessel::Screen::SetNeverSleep(true);
    // OnDestroy sets this to true, so a second start in the same process has to take it back.
    GlobalData::bApplicationQuit = false;
    Note("Other Setting  {0}s");
    SetState(EGameMainState::Inited);

    LODManager::Instance()->SetGraphicLevel(); // from here on there is one, for the changes that come next
    AndroidPlatformHelper::InitConfigurationChangedCallBack();
    if (m_AppConfig->GetGameConfig("MatMissCheck", "") == "true")
        GetOwner()->Add<RefrenceChecker>();
    SetOffline();
    return true;
}

void GameMain::SetState(EGameMainState state)
{
    // exchange returns the old state, so a call that changes nothing leaves no line in the log.
    if (std::exchange(m_State, state) != state)
        LogWrapper::LogDebug([&] { return tessel::Format("[GameMain] state {0}", int(state)); });
}

// Called while the scripts run, this stops their steps: the state goes back to waiting, and
// WaitForScripts calls CreateLuaState again once the hot update is ready.
void GameMain::SwitchToCheckHotUpdateState()
{
    if (m_State != EGameMainState::Error && m_State != EGameMainState::Quitting) // those two are final
        SetState(EGameMainState::CheckHotUpdate);
}

// The result is always false, so that a caller in StartServices can set the state, keep the reason
// and leave in one statement.
bool GameMain::Fail(const std::string& reason)
{
    SetState(EGameMainState::Error);
    m_Failure = reason;
    LogWrapper::LogFatal(reason);
    return false;
}

void GameMain::SetUpLog()
{
    const bool isDevelopment = EngineGameHelper::IsDevelopmentBuild();
    // The kind of build picks both the key and its default. A release build whose configuration
    // lacks ReleaseLogLevel gets "None", a development build without DebugLogLevel gets "Debug".
    DebugHelper::InitLogWrapper(*m_AppConfig->GetGameConfig(isDevelopment ? "DebugLogLevel" : "ReleaseLogLevel",
                                                            isDevelopment ? "Debug" : "None"));
    LogWrapper::LogDebug("Bundle ID:" + Application::GetPackageId());
    LogWrapper::LogDebug("OBB On");
    LogWrapper::LogDebug("qovaconfig.ini EnableLevel");
    if (BaseUtil::LogHelper::EnableLevel(LogWrapper::Level::All)) {
        LogWrapper::LogDebug("qovaconfig.ini open log");
        // The blank at the end of the last key is part of it.
        QOVA::QOVAAPI::UpdateConfigs(
            {{"LOG_LEVEL", "0"}, {"LOG_CONSOLE_OUTPUT_ENABLE", "1"}, {"LOG_FILE_OUTPUT_ENABLE ", "1"}});
    }
}

bool GameMain::CheckEdition()
{
    static const std::map<std::string, std::string> s_Editions{{"com.corvane.nalvora", AppConfig::QOVA_GV},
                                                               {"com.pelmora.nalvorahmt", AppConfig::HMT_GV},
                                                               {"com.ostrevo.nalvoraus", AppConfig::USA_GV}};
    // A package that is not in the table may carry any edition. For one that is, the texts must be
    // equal to the letter, capitals included.
    auto edition = s_Editions.find(Application::GetPackageId());
    return edition == s_Editions.end() || AppConfig::GameVersion() == edition->second;
}

void GameMain::LogCommandLineArgs()
{
    const auto arguments = Application::GetArguments();
    std::string line;
    // Joined by blanks first, then one by one below: in "a b c" nobody could tell whether "b c"
    // was a single argument.
    for (auto& argument : arguments)
        line += (line.empty() ? "" : " ") + argument;
    LogWrapper::LogWarning("CommandLine :", line);
    for (auto& argument : arguments)
        LogWrapper::LogWarning("CommandLineArgs :", argument);
}

int64_t GameMain::GetUnixTimestamp(tessel::DateTime date)
{
    const auto [year, month, day] = date.GetDate();
    std::tm local{};
    // std::tm counts years from 1900 and months from 0, so 5 March 2024 becomes 124, 2 and 5.
    // mktime reads the fields as local time and returns -1 for a moment it cannot express.
    local.tm_year = year - 1900;
    local.tm_mon = month - 1;
    local.tm_mday = day;
    local.tm_hour = date.Hour();
    local.tm_min = date.Minute();
    local.tm_sec = date.Second();
    local.tm_isdst = -1; // as it was on that day
    return std::mktime(&local);
}

void GameMain::ClearLocalDBWhenFirstStart()
{
    // A missing folder is no error for std::filesystem. A folder that could not be looked at does
    // set one, and then the stored data is kept, since nothing proves that this is a first start.
    if (std::error_code error; !std::filesystem::exists(ResourceConfig::ABPath(), error) && !error)
        LocalDB::ClearDB();
}

// One released version goes into single-player mode at a moment that the scripts have stored.
void GameMain::SetOffline()
{
    m_Offline = false;
    const auto version = EngineGameHelper::GetCurrentAppVersion();
    // The whole text is compared, so "1.43" is another version. Without a known version the game
    // stays online and nothing is logged.
    if (!version || version->ToString() != "1.43.0") {
        if (version)
            LogWrapper::LogDebug("[GameMain][SetOffline] Application.version = " + version->ToString());
        return;
    }
    const int64_t now = BaseUtil::TimeHelper::NowSeconds();
    // A missing entry and a text that is no number both become 0, which means that no moment is
    // set.
    const int64_t begin = tessel::ToNumber<int64_t>(LocalDB::GetString("SingleTime", "")).value_or(0);
    LogWrapper::LogDebug("[GameMain][SetOffline] unixTimestamp = " + std::to_string(now));
    LogWrapper::LogDebug("[GameMain][SetOffline] single_offline_time = " + std::to_string(begin));
    // A begin of 1000000000 lies behind the clock and gives true, 99999999999 lies ahead and gives
    // false. This is worked out once per start: a moment that passes during play counts from the
    // next start on.
    m_Offline = begin > 0 && now >= begin;
}

bool GameMain::GetOffline()
{
    LogWrapper::LogDebug(std::string("[GameMain][GetOffline] m_Offline = ") + (m_Offline ? "True" : "False"));
    return m_Offline;
}

void GameMain::SpeedStatistics()
{
    // A second call does not disturb a running watch. After the scripts have started the watch is
    // empty again, and a call then begins a new measurement.
    if (ResourceConfig::s_SpeedStatistics && !m_Watch)
        m_Watch = tessel::Clock::Nanoseconds();
}

void GameMain::Note(const char* pattern)
{
    if (!ResourceConfig::s_SpeedStatistics || !m_Watch)
        return;
    // The time since the previous line, not since the start: 250,000,000 nanoseconds appear as
    // 0.2500. The number is formatted first, because the pattern has room only for a plain {0}.
    const double seconds = double(tessel::Clock::Nanoseconds() - *m_Watch) * 1e-9;
    LogWrapper::LogProf([&] { return tessel::Format(pattern, tessel::Format("{0:F4}", seconds)); });
    // Read anew after the line is written, so that the cost of logging does not count towards the
    // next step.
    m_Watch = tessel::Clock::Nanoseconds();
}

// Errors are remembered by the name of the step, so two steps must not share one. Guards may be
// nested, as around StepState: the inner one catches, and the outer one sees a success.
void GameMain::Guard(const char* step, const std::function<void()>& work)
{
    try {
        work();
        // The test for empty spares the usual frame from building a key. A step that throws the
        // same text in 100 frames is logged once; if it succeeds in between, the same text is
        // logged again.
        if (!m_LastErrors.empty())
            m_LastErrors.erase(step); // should it come back later, that is news
    } catch (...) {
        std::string error = tessel::TextOf(std::current_exception());
        // One that comes back in every frame would bury everything else, and open a box each time.
        if (std::exchange(m_LastErrors[step], error) != error)
            tessel::Log::CurrentException(step);
    }
}

void GameMain::OnFrame()
{
    if (m_State == EGameMainState::Error)
        return;
    // True only in the first frame that is not in Error, so this line shows the time between the
    // last Note of the start-up and that frame.
    if (!std::exchange(m_StaticState, true))
        Note("RunMobilePerformanceTest  {0}s");
    // The engine counts in seconds and the managers are given milliseconds: 0.02 becomes 20.
    const float delta = Time::Delta() * 1000;
    Guard("the boot component's state", [&] { StepState(); });
    Guard("ResourceManager.Update", [&] { ResourceManager::Instance()->Update(delta); });
    Guard("NetCenter.Update", [] { NetCenter::Instance()->Update(BaseUtil::TimeHelper::RunTicks()); });
    Guard("HotUpdateManager.Update", [&] { HotUpdateManager::Instance()->Update(Time::UnscaledDelta() * 1000); });
}

// At most one stage runs in a frame. A state set here is acted on by the next call, so the first
// Update of the scripts comes one frame after CreateLuaState.
void GameMain::StepState()
{
    if (m_State == EGameMainState::UpdateLua) {
        // Input goes before the scripts, so that they see this frame's state of it. Each has its
        // own Guard, and a fault in one does not cost the others their step.
        Guard("InputManager.Update", [] { InputManager::Instance()->Update(); });
        Guard("ScriptManager.Update", [] {
            ScriptManager::Instance()->Update(Time::Delta() * 1000, Time::UnscaledDelta() * 1000,
                                              float(Time::Now() * 1000), float(Time::UnscaledNow() * 1000));
        });
        Guard("CustomHttpDnsService.Update", CustomHttpDnsService::Update);
    } else if (m_State == EGameMainState::CheckHotUpdate) {
        WaitForScripts();
    } else if (m_State == EGameMainState::Inited) {
        if (AppConfig::TMPLoginSwitch() && Type == EGameStartType::Normal)
            m_BeforeHotUpdate = std::make_unique<UILoginController>();
        // The manager gets a bare pointer, null when no login comes first; the controller stays
        // owned here. If making it throws, the state is still Inited and the next frame tries
        // again.
        HotUpdateManager::Instance()->WaitFor(m_BeforeHotUpdate.get());
        Note("HotUpdateManager construct {0}s");
        SetState(EGameMainState::CheckHotUpdate);
    }
}

void GameMain::WaitForScripts()
{
    if (!HotUpdateManager::Instance()->Ready())
        return;
    Note("HotUpdateManager construct {0}s");
    // Asked anew in each frame until the scripts' first file is loaded.
    if (!ResourceManager::Instance()->IsLoaded(LuaScriptLoader::GetLaunchFile()))
        return;
    // Caught here and not left to Guard, which would leave the state as it is and so start the
    // scripts again in every frame. A failed start is final.
    try {
        ScriptManager::Instance()->CreateLuaState(HotUpdateManager::Instance()->NeedReloadLua());
    } catch (...) {
        tessel::Log::CurrentException("the start of the scripts");
        Fail("the scripts could not start: " + tessel::TextOf(std::current_exception()));
        return;
    }
    Note("CreateLuaState complete {0}s");
    // From here on Note is silent, unless SpeedStatistics is called again.
    m_Watch.reset();
    SetState(EGameMainState::UpdateLua);
}

void GameMain::OnLateFrame()
{
    // In the frame in which the scripts start, this already runs although their Update has not, so
    // their first call is a late one.
    if (m_State == EGameMainState::UpdateLua)
        Guard("ScriptManager.LateUpdate", [] { ScriptManager::Instance()->LateUpdate(); });
}

void GameMain::OnPhysicsStep()
{
    if (m_State == EGameMainState::UpdateLua)
        Guard("ScriptManager.FixedUpdate", [] { ScriptManager::Instance()->FixedUpdate(Time::FixedStep() * 1000); });
}

void GameMain::OnPause(bool pauseStatus)
{
    // An event of the phone can also come after a start that failed early, when there may be no
    // such manager.
    if (ScriptManager::HasInstance())
        Guard("ScriptManager.OnApplicationPause", [&] { ScriptManager::Instance()->OnApplicationPause(pauseStatus); });
    if (HotUpdateManager::HasInstance())
        HotUpdateManager::Instance()->OnApplicationPause(); // on both: pausing and resuming
}

void GameMain::OnFocus(bool hasFocus)
{
    if (ScriptManager::HasInstance())
        ScriptManager::Instance()->OnApplicationFocus(hasFocus);
}

void GameMain::TellScriptsOfQuit()
{
    // The flag is set before the call, so a handler that throws is not called a second time from
    // OnDestroy. The exception ends here, and OnQuit still gets to save the manifest.
    if (std::exchange(m_AreScriptsTold, true) || !ScriptManager::HasInstance())
        return;
    try {
        ScriptManager::Instance()->OnApplicationQuit();
    } catch (...) {
        LogWrapper::LogError([&] {
            return tessel::Format("{0}.OnDestroy exception {1}", GetOwner()->GetName(),
                                  tessel::TextOf(std::current_exception()));
        });
    }
}

// The engine saves the preferences after this, and then destroys every object.
void GameMain::OnQuit()
{
    LogWrapper::LogInfo("GameMain OnApplicationQuit");
    TellScriptsOfQuit();
    if (ResourceManager::HasInstance())
        if (auto manifest = ResourceManager::Instance()->LocalManifest(); manifest && manifest->IsDirty())
            manifest->SaveImmediately();
    if (m_BeforeHotUpdate) // while its screens, and the managers that they lean on, are still there
        m_BeforeHotUpdate->Dispose();
}

void GameMain::OnDestroy()
{
    if (s_Instance != this)
        return; // it has started nothing
    LogWrapper::LogInfo("GameMain OnDestroy");
    TellScriptsOfQuit(); // when only this object ends
    // What the scripts made lies below this object. It ends while the managers that it leans on still live.
    std::vector<tessel::Ref<tessel::SceneObject>> made;
    // Collected first, because destroying a child moves the later ones up: with A, B and C,
    // removing A at 0 would make index 1 mean C, and B would be left.
    for (int i = 0; i < GetTransform()->ChildCount(); ++i)
        made.emplace_back(GetTransform()->Child(i)->GetOwner());
    for (auto& object : made)
        tessel::DestroyNow(object.Get());
    UIHelper::ReleaseDestroyed();
    GlobalData::bApplicationQuit = true;
    BaseUtil::SingletonManager::OnApplicationQuit(); // newest first
    // After OnQuit this is the second call on the same controller, since the pointer is kept, so
    // Dispose must bear being repeated.
    if (m_BeforeHotUpdate)
        m_BeforeHotUpdate->Dispose();
    if (BeforeHotUpdateLogic::Instance())
        BeforeHotUpdateLogic::Instance()->Dispose();
    // A final state: a late SwitchToCheckHotUpdateState no longer changes it. Clearing s_Instance
    // below lets the next GameMain pass the check in OnStart.
    SetState(EGameMainState::Quitting);
    BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Quitting;
    s_Instance = nullptr;
}

void DescribeGameMain()
{
    // Type is the only field that the scene's data can set.
    tessel::Describe<GameMain, tessel::Component>("GameMain").Data("Type", &GameMain::Type);
}
