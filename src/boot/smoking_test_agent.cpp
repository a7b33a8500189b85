/*
 * Lets a development build log in and start a scripted smoke test by itself, and gives scripts the
 * helpers around it. The agent waits, asks a service on the device to hold back a message box,
 * waits for the scripts, takes the stored account and then calls TestRobotStartup. Exceptions
 * logged meanwhile go to a script handler. IsWorking tells that the agent is alive, IsActive that
 * the test has begun; both are static and visible to scripts.
 */
#include "src/boot/smoking_test_agent.h"

#include "engine/core/type.h"
#include "engine/device/application.h"
#include "engine/device/network_addresses.h"
#include "engine/http/http_client.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/scene_object.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/login/login_manager.h"
#include "src/luahost/script_manager.h"

using tessel::Application;

namespace {

// Stands behind the script name "Launcher". Unlike OnStart it leaves IsWorking as it is.
void StartLauncher(SmokingTestAgent& agent) // scripts cannot step a routine
{
    if (Application::IsDevelopmentBuild())
        agent.StartRoutine(agent.Launcher());
}

} // namespace

void SmokingTestAgent::OnCreate()
{
    // Removes just this component, not the object that carries it, and leaves before the log
    // handler is added.
    if (!Application::IsDevelopmentBuild())
        return tessel::Destroy(this);
    GetOwner()->KeepAcrossScenes();
    tessel::Log::s_OnEntry.Add({this, &SmokingTestAgent::OnLogMessageReceived});
}

void SmokingTestAgent::OnStart()
{
    // Asked again, so that no routine starts even if the component outlives the Destroy of
    // OnCreate.
    if (!Application::IsDevelopmentBuild())
        return;
    IsWorking = true;
    StartRoutine(Launcher());
}

void SmokingTestAgent::OnDestroy()
{
    IsWorking = false;
    // The same pair of object and method as in OnCreate, so that the log does not call an agent
    // that is gone.
    tessel::Log::s_OnEntry.Remove({this, &SmokingTestAgent::OnLogMessageReceived});
}

void SmokingTestAgent::OnLogMessageReceived(const tessel::LogEntry& entry)
{
    // The handler is looked up for each exception, so a script may define it late; until then
    // exceptions pass without an effect here.
    if (entry.m_Kind == tessel::LogKind::Exception)
        /// @calls ST_ExceptionHandler(text): of every exception during the smoke test.
        if (auto handler = ScriptManager::GetFunction("ST_ExceptionHandler"))
            handler->Invoke<void>(entry.m_Text);
}

// Runs across many frames and gives up in two places, when the service does not answer or no
// account is stored. IsActive then keeps its value and TestRobotStartup is not called.
tessel::Routine SmokingTestAgent::Launcher()
{
    co_await tessel::Seconds(10);
    // The test service on this device switches a message box off that would stand in the way.
    auto request = std::make_shared<tessel::HttpRequest>(
        "http://127.0.0.1:33003/modify_game_limit_switch_param?513&1&ShopWindowsMsgBox&false");
    tessel::HttpClient::Shared().Send(request);
    co_await request;
    if (request->m_State != tessel::HttpRequest::State::Finished) { // what it answers is not read
        tessel::Log::Error("The test service does not answer: " + request->m_Error);
        co_return;
    }
    // GameMain may not exist yet, hence the test of Instance() before its state. This wait has no
    // time limit: without running scripts the routine goes no further.
    tessel::Until scriptsRun(
        [] { return IGameMain::Instance() && IGameMain::Instance()->State() == EGameMainState::UpdateLua; });
    co_await std::move(scriptsRun);
    co_await tessel::Seconds(0.1f);
    // The default makes an absent id and an empty one the same case.
    const std::string openId = LocalDB::GetString("OpenIdTest", "");
    if (openId.empty()) {
        tessel::Log::Error("【异常】没有保存的账号信息，无法进行登录。");
        KraxoPoster::IsActive = true;
        co_return;
    }
    // Set before the script function is called, so that a login begun there finds the account.
    LoginManager::SetOpenIdEditor(openId);
    // True before TestRobotStartup runs, so the script sees it already, and also when no such
    // function exists.
    IsActive = true;
    /// @calls TestRobotStartup(argument?): the smoke test begins; the argument is what its file says.
    if (auto startup = ScriptManager::GetFunction("TestRobotStartup"))
        startup->Invoke<void>(SmokingTestHub::LoadArgumentFromFile());
}

void SmokingTestHub::OpenLogFile(const std::string& filepath)
{
    // The texts are compared as they are, so another spelling of the same path is ignored, as is
    // any other file.
    if (Application::IsDevelopmentBuild() && (filepath == BoardLogPath || filepath == FullLogPath))
        Application::OpenUrl(filepath);
}

std::optional<std::string> KraxoPoster::MessagePrefix()
{
    // Takes the first IPv4 address of this host; with IPv6 addresses alone there is no prefix.
    for (const tessel::NetworkAddress& address : tessel::NetworkAddresses::OfHostName())
        if (!address.m_IsV6)
            return address.m_Text;
    return std::nullopt;
}

void DescribeSmokingTest()
{
    using tessel::Describe;
    Describe<SmokingTestAgent, tessel::Component>("SmokingTestAgent")
        .StaticData("IsActive", &SmokingTestAgent::IsActive)
        .StaticData("IsWorking", &SmokingTestAgent::IsWorking)
        .Method("Launcher", StartLauncher);
    using H = SmokingTestHub;
    // Filled here and not at their definition, because the data path is known only once the
    // application is set up. The ".." puts the files beside the data folder.
    H::BoardLogPath = Application::GetDataPath() + "/../status.log";
    H::FullLogPath = Application::GetDataPath() + "/../robot.log";
    H::StartupArgumentFilePath = Application::GetDataPath() + "/../test.arg";
    // WriteBoardLog and WriteFullLog can be called by scripts but drop their text. The plus before
    // a lambda turns it into a plain function pointer.
    Describe<H>("SmokingTestHub")
        .StaticData("BoardLogPath", &H::BoardLogPath)
        .StaticData("FullLogPath", &H::FullLogPath)
        .StaticData("StartupArgumentFilePath", &H::StartupArgumentFilePath)
        .StaticData("StartupArgument", &H::StartupArgument)
        .Static(
            "GenerateFullLogPath", +[] { return H::FullLogPath; })
        .Static("LoadArgumentFromFile", &H::LoadArgumentFromFile)
        .Static("OpenLogFile", &H::OpenLogFile)
        .Static(
            "WriteBoardLog", +[](const std::string& /*text*/) {})
        .Static(
            "WriteFullLog", +[](const std::string& /*text*/) {})
        .Static("IsCNVersion", &H::IsCNVersion);
    using K = KraxoPoster;
    // The four Send functions accept their arguments and send nothing, so scripts can call them
    // without a service behind them.
    Describe<K>("KraxoPoster")
        .StaticData("BotGUID", &K::BotGUID)
        .StaticData("IsActive", &K::IsActive)
        .StaticData("IsEnabled", &K::IsEnabled)
        .StaticData("IsPauseOnError", &K::IsPauseOnError)
        .StaticData("CurrenErrorCount", &K::CurrenErrorCount)
        .StaticData("MaxErrorCount", &K::MaxErrorCount)
        .StaticData("DefaultMessageColor", &K::DefaultMessageColor)
        .StaticData("ErrorMessageColor", &K::ErrorMessageColor)
        .StaticData("InfoMessageColor", &K::InfoMessageColor)
        .Static("MessagePrefix", &K::MessagePrefix)
        .Static("ChangeBotGUID", &K::ChangeBotGUID)
        .Static(
            "SendKraxoMessage", +[](const std::string& /*text*/, const std::string& /*color*/) {})
        .Static(
            "SendError", +[](const std::string& /*text*/) {})
        .Static(
            "SendInfo", +[](const std::string& /*text*/) {})
        .Static(
            "SendKraxoMarkDown", +[](const std::string& /*text*/) {});
}
