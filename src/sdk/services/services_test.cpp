/*
 * Runs the reports, QR codes, name look-ups, store reviews and package installs against scripted
 * libraries and faked Java calls, then checks the traces, the log and the answers. Boot supplies a
 * configuration where a test needs one. Work that ends on another thread is delivered in a later
 * frame, so such tests run frames until the result shows. Reading the trace empties it, so each
 * expectation covers only the calls since the last reading.
 */
#include "src/sdk/sdk_test_base.h"

#include "engine/data/json.h"
#include "engine/device/application.h"
#include "engine/device/preferences.h"
#include "src/app/app_config.h"
#include "src/app/game_immortal.h"
#include "src/base/log/log_helper.h"
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"
#include "src/sdk/reports/ua_report_helper.h"
#include "src/sdk/sdk_manager.h"
#include "src/sdk/services/custom_http_dns_service.h"
#include "src/sdk/services/get_qr_local.h"
#include "src/sdk/services/k4v_skerry_proxy.h"
#include "src/sdk/services/store_review_manager.h"

#include <thread>

namespace {

class ServicesTest : public SdkTest {
protected:
    template <class F>
    static bool Until(F isTrue)
    {
        // Gives up after 20000 rounds of at least a millisecond, so after some 20 seconds or more.
        // The condition is asked once more after the loop, so it must still hold when repeated.
        for (int i = 0; i < 20000 && !isTrue(); ++i) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isTrue();
    }
};

// The boot component with this configuration.
struct Boot final : IGameMain {
    explicit Boot(AppConfigInfo info) : m_Config(std::move(info))
    {
        s_Instance = this;
        GameImmortal::Instance();
    }
    // Undoes the constructor in reverse, so that a second Boot in the same test can start with its
    // own configuration.
    ~Boot()
    {
        GameImmortal::Instance()->DestroySingleton();
        s_Instance = nullptr;
    }
    AppConfig* appConfig() override { return &m_Config; }
    EGameMainState State() const override { return EGameMainState::Inited; }
    bool GetOffline() override { return false; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}
    AppConfig m_Config;
};

AppConfigInfo Reports(bool isOn)
{
    AppConfigInfo info;
    info.EnableReportEvent = isOn;
    // The 3 is the number of parameters a "Login" report carries: param_1 to param_3.
    info.CustomReportEvent = {{"Login", 3}};
    // One event with two receivers. The tests expect only the "QOVA" row to reach the adapter; the
    // "else" row must leave no trace.
    info.UAReportEvent = {
        {"FirstLaunch", {{"Adjust", "first", "standard", {"a", "b"}, "QOVA"}, {"Other", "first", "", {}, "else"}}, {}}};
    info.GameConfig = {{"KervisAppIDForAndroid", "our id"}};
    return info;
}

TEST_F(ServicesTest, TheFirstLaunchIsReportedOnce)
{
    Boot boot(Reports(true));
    auto launch = [&] {
        SDKManager::Instance()->Init();
        std::string reports = TakeTrace();
        // Drops the start-up calls before the first report. Without a report, find gives npos, and
        // the minimum turns that into an empty result where substr would throw.
        return reports.substr(std::min(reports.find("report_event"), reports.size()));
    };
    EXPECT_EQ(
        launch(),
        R"(report_event_adapter("Login", {"custom_event_name":"FirstLaunch","param_1":"","param_2":"","param_3":""}, "QOVA", ""))"
        "\n"
        R"(report_event_adapter("first", {}, "Adjust", ""))"
        "\n");
    // The storage is still the same, so the second start counts as an ordinary one and sends
    // nothing to "Adjust".
    EXPECT_EQ(
        launch(),
        R"(report_event_adapter("Login", {"custom_event_name":"ActiveApp","param_1":"","param_2":"","param_3":""}, "QOVA", ""))"
        "\n");
    Script("{}", "ZYQMCrash");
    tessel::Log::Error("something broke");
    EXPECT_EQ(TakeTrace(), "zyqm_report(\"error\", \"something broke\", \"\")\n");
    // The fixture's destructor closes only the adapter, so this library has to be closed here.
    Open("ZYQMCrash", "", "");
}

TEST_F(ServicesTest, UsageReportsFollowTheConfiguration)
{
    {
        Boot boot(Reports(true));
        UAReportHelper::ReportCustomEvent("Login", "Zone", {"1", "2", "3", "4"}); // more than the row has
        UAReportHelper::ReportCustomEvent("Moon", "Zone");
        UAReportHelper::UAReportChannelEvent("Moon");
        EXPECT_EQ(TakeTrace(), "");
        // The row lists a and b, so b is sent, c is dropped and the missing a is left out. Joining
        // first makes sure that the report has been made before the trace is read.
        std::thread([] { UAReportHelper::UAReportChannelEvent("FirstLaunch", {{"b", "2"}, {"c", "3"}}, "{}"); }).join();
        EXPECT_EQ(TakeTrace(), ""); // reports of other threads wait for the main thread
        Frame();
        EXPECT_EQ(TakeTrace(), "report_event_adapter(\"first\", {\"b\":\"2\"}, \"Adjust\", {})\n");
    }
    Boot boot(Reports(false));
    UAReportHelper::UAReportEvent("FirstLaunch");
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(ServicesTest, ParametersKeepTheirOrder)
{
    AppConfigInfo info = Reports(true);
    // Ten parameters are the fewest that show the order: sorted as text, param_10 would come right
    // after param_1.
    info.CustomReportEvent = {{"Login", 10}};
    Boot boot(info);
    std::string line, expected;
    // Kept in a variable because the same handler must be removed again; it refers to a local
    // string.
    const BaseUtil::LogHelper::Sinks::Handler sink = [&](std::string_view text) { line = text; };
    BaseUtil::LogHelper::LogInfo.Add(sink);
    UAReportHelper::ReportCustomEvent("Login", "Zone");
    BaseUtil::LogHelper::LogInfo.Remove(sink);
    for (int i = 1; i <= 10; ++i)
        expected += "{Key:param_" + std::to_string(i) + ", value:},";
    EXPECT_NE(line.find(expected + "{Key:custom_event_name"), std::string::npos) << line;
}

TEST_F(ServicesTest, ValuesOfAJsonMapAreReadAsText)
{
    using K = K4VCirrelLuaHelper;
    const auto map = *tessel::Json::Parse(R"({"text":"42","number":7,"empty":"","word":"x"})")->As<tessel::Map>();
    EXPECT_EQ(K::GetStringInJsonMap(map, "number"), "7");
    // Text holding a number is converted, and an empty or absent value gives the default, but a
    // word throws instead of falling back.
    EXPECT_EQ(K::GetLongInJsonMap(map, "text", 1), 42);
    EXPECT_EQ(K::GetLongInJsonMap(map, "empty", 1), 1);
    EXPECT_EQ(K::GetLongInJsonMap(map, "absent", 1), 1);
    EXPECT_THROW(K::GetLongInJsonMap(map, "word", 1), std::invalid_argument);
}

TEST_F(ServicesTest, QrCodesAreReadBack)
{
    // Plain ASCII, characters of several bytes, and a text long enough for a dense code, each
    // taken through PNG as a saved picture would be.
    for (std::string text :
         {std::string("https://example.org/?a=1"), std::string("你好, Welt"), std::string(600, 'x')}) {
        auto picture = tessel::ImageFile::Decode(tessel::ImageFile::EncodePng(*GetQR_Local::Encode(text, 256, 256)));
        ASSERT_TRUE(picture);
        EXPECT_EQ(GetQR_Local::Decode(*picture), text);
    }
    EXPECT_FALSE(GetQR_Local::Decode(tessel::Pixels(64, 64)));
    // One character is refused, so this is the empty texture, still at full size, and the log line
    // ends with the length 1.
    tessel::Texture* texture = GetQR_Local::CreatQR_texture("a");
    EXPECT_NE(m_Log.find("生成二维码失败 = 1"), std::string::npos);
    EXPECT_EQ(texture->GetWidth(), 256);
    tessel::DestroyNow(texture);

    // A QR code holds at most 2953 bytes of such text.
    GetQR_Local::SaveFile(std::string(8000, 'x')); // too long: nothing comes into the gallery
    EXPECT_NE(m_Log.find("二维码保存失败"), std::string::npos);
    GetQR_Local::SaveFile("to keep");
    // The gallery may answer on another thread: wait for it first, then run a frame so that its
    // log line arrives.
    tessel::Android::JoinThreads();
    Frame(); // log lines of other threads
    EXPECT_NE(m_Log.find("二维码保存成功"), std::string::npos);
    const std::string gallery = tessel::Application::GetPersistentPath() + "/gallery/";
    const auto saved = tessel::Files::List(gallery);
    // Exactly one file also proves that the text that was too long left nothing behind.
    ASSERT_EQ(saved.size(), 1u);
    EXPECT_EQ(GetQR_Local::Decode(*tessel::ImageFile::Decode(*tessel::Files::Read(gallery + saved[0]))), "to keep");

    EXPECT_EQ(GetQR_Local::Decrypt(*GetQR_Local::Encrypt("秘密")), "秘密");
    EXPECT_FALSE(GetQR_Local::Decrypt("AAAA")) << "no whole blocks";
    EXPECT_THROW(GetQR_Local::Decrypt("!"), std::invalid_argument);
    EXPECT_EQ(m_Log.find("秘密"), std::string::npos);
    EXPECT_EQ(GetQR_Local::StringToUnicode("A你"), "\\u0041\\u4F60");
    // The length is given because the text contains a zero, which would end a plain literal. "\cJ"
    // and "\n" both make a line feed, and the last backslash stays as it is.
    EXPECT_EQ(GetQR_Local::UnicodeToString(R"(\u0041\x42\1034\0\cJ\n\\\uZZ\.\)"),
              std::string("ABC4\0\n\n\\uZZ.\\", 13));
}

TEST_F(ServicesTest, WhateverThePlayerPicksTheScriptHearsOfIt)
{
    const std::string code = m_Folder + "/code.png", broken = m_Folder + "/broken.png";
    tessel::Files::WriteAtomic(code, tessel::ImageFile::EncodePng(*GetQR_Local::Encode("hello", 256, 256)));
    tessel::Files::WriteAtomic(broken, "no picture");
    std::string picked;
    // Stands in for the picker. It reads the path by reference, so each case below only has to
    // change the variable.
    tessel::Android::SetAnswer("Gallery.pickImage", [&](const tessel::List& arguments) {
        if (picked == "no gallery")
            throw std::runtime_error(picked);
        arguments[2].To<tessel::JavaProxy>().CallFromPlatform("OnPicked", {picked});
        return tessel::Value();
    });
    // Only the empty path gives "-2"; a broken picture, a missing file and a gallery that throws
    // all give none.
    const std::pair<std::string, QOVA::Text> cases[] = {
        {code, "hello"}, {"", "-2"}, {broken, {}}, {m_Folder + "/gone.png", {}}, {"no gallery", {}}};
    for (const auto& [path, expected] : cases) {
        picked = path;
        std::vector<QOVA::Text> heard;
        GetQR_Local::ReadFile([&](QOVA::Text text) { heard.push_back(text); });
        EXPECT_TRUE(Until([&] { return !heard.empty(); })) << path;
        // Comparing the whole list shows that the callback ran exactly once.
        EXPECT_EQ(heard, std::vector{expected}) << path;
    }
    EXPECT_EQ(m_Log.find("hello"), std::string::npos);
}

TEST_F(ServicesTest, NamesAreLookedUpOneAtATime)
{
    std::string answers;
    auto listen = [&](const std::string& address, int32_t busy) {
        answers += "[" + address + std::to_string(busy) + "]";
    };
    CustomHttpDnsService::GetAddrByName("127.0.0.1", listen);
    CustomHttpDnsService::GetAddrByName("127.0.0.2", listen);
    // Only Update delivers a finished look-up, so the first cannot have answered yet, however fast
    // it was; the 1 is the second being turned away.
    EXPECT_EQ(answers, "[1]");
    EXPECT_TRUE(Until([&] {
        CustomHttpDnsService::Update();
        return answers == "[1][127.0.0.10]";
    })) << answers;
    struct Case {
        const char* m_Text;
        bool m_Valid;
    };
    for (auto [text, valid] :
         {Case{"1.2.3.4", true}, Case{"::1", true}, Case{"", false}, Case{"1.2.3", false}, Case{"host", false}})
        EXPECT_EQ(CustomHttpDnsService::Ip4or6IsValid(text), valid) << text;
    EXPECT_EQ(CustomHttpDnsService::AgainAnalysis("127.0.0.1", 2), "127.0.0.1");
    EXPECT_EQ(CustomHttpDnsService::AgainAnalysis("127.0.0.1", 23), "");
    EXPECT_EQ(m_Log.find("AgainAnalysis"), std::string::npos); // no address of that family is no failure
}

TEST_F(ServicesTest, ReviewsFallBackToTheStorePage)
{
    // The list is static and may still hold pages opened by an earlier test.
    tessel::Application::s_Opened.clear();
    int32_t launchError = 0;
    tessel::Android::SetAnswer("StoreReview.requestReviewFlow", [&](const tessel::List& arguments) {
        arguments[0].To<tessel::JavaProxy>().CallFromPlatform("OnComplete", {0, "ticket"});
        return tessel::Value();
    });
    tessel::Android::SetAnswer("StoreReview.launchReviewFlow", [&](const tessel::List& arguments) {
        EXPECT_EQ(arguments[0].To<std::string>(), "ticket");
        arguments[1].To<tessel::JavaProxy>().CallFromPlatform("OnComplete", {launchError});
        return tessel::Value();
    });
    GameStore::StoreReviewManager().RequestSystemBasedReview("");
    EXPECT_TRUE(Until([&] { return tessel::Android::GetCalls().back().starts_with("StoreReview.launchReviewFlow"); }));
    // Lets all outstanding answers arrive, so that a store page opened late would still be
    // noticed.
    tessel::Android::JoinThreads();
    Frame();
    EXPECT_TRUE(tessel::Application::s_Opened.empty());
    launchError = 5;
    // The first round fails with error 5 when the review is launched. Reset then removes the
    // scripted answers, so the second round gets no ticket; both must open the store page.
    for (int shown = 1; shown <= 2; ++shown) {
        GameStore::StoreReviewManager().RequestSystemBasedReview("");
        EXPECT_TRUE(Until([&] { return tessel::Application::s_Opened.size() == size_t(shown); }));
        EXPECT_EQ(tessel::Application::s_Opened.back(), "market://details?id=com.corvane.nalvora");
        tessel::Android::Reset(); // the device's own store gives nobody a ticket
    }
}

TEST_F(ServicesTest, OnlyTheComponentsOwnPackagesAreInstalled)
{
    K4VSkerryProxy proxy;
    const std::string folder = K4VSkerryData::GetCirrelFolder();
    EXPECT_FALSE(proxy.InstallApk(folder + "new.apk")); // not there yet
    // Both files are really written, so the second can only be refused for lying outside the
    // folder.
    for (const std::string& package : {folder + "new.apk", folder + "../evil.apk"}) {
        tessel::Files::WriteAtomic(package, "a package");
        EXPECT_EQ(proxy.InstallApk(package), package.ends_with("new.apk")) << package;
    }
}

} // namespace
