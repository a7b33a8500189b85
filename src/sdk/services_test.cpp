/*
 * Checks the SDK's services: first launch, QR codes, name lookup, store reviews, package installs
 * and remote values. The platform's side is scripted with Android::SetAnswer or Script; a test
 * then calls the service and compares what it returns, calls back, stores or logs. Work that ends
 * on another thread is awaited with Until, which keeps running frames until a condition holds.
 */
#include "src/sdk/sdk_test_base.h"

#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/device/preferences.h"
#include "src/sdk/custom_http_dns_service.h"
#include "src/sdk/get_qr_local.h"
#include "src/sdk/k4v_cirrel_lua_helper.h"
#include "src/sdk/k4v_skerry_proxy.h"
#include "src/sdk/remote_config.h"
#include "src/sdk/sdk_manager.h"
#include "src/sdk/store_review_manager.h"

#include <thread>

namespace {

class ServicesTest : public SdkTest {
protected:
    // Runs no frame if the condition already holds and gives up after 20000, so a missing answer
    // fails the test and does not hang it. Each turn yields to let the platform's threads get on;
    // the last check also counts what the final frame brought.
    template <class F>
    static bool Until(F isTrue)
    {
        for (int i = 0; i < 20000 && !isTrue(); ++i) {
            Frame();
            std::this_thread::yield();
        }
        return isTrue();
    }
};

TEST_F(ServicesTest, TheFirstLaunchIsReportedOnce)
{
    SDKManager::Instance()->Init();
    // The default of 1 differs from the expected 0, so a value that was never stored fails here.
    EXPECT_EQ(tessel::Preferences::GetInt("FirstLaunchApp", 1), 0);
}

TEST_F(ServicesTest, QrCodesAreReadBack)
{
    for (std::string text : {std::string("https://example.org/?a=1"), std::string("你好, Welt"), std::string(600, 'x')}) {
        // The code passes through PNG on its way back, as a saved picture would. The texts cover
        // plain ASCII, characters of several bytes, and a length of 600.
        auto picture = tessel::ImageFile::Decode(tessel::ImageFile::EncodePng(GetQR_Local::Encode(text, 256, 256)));
        ASSERT_TRUE(picture);
        EXPECT_EQ(GetQR_Local::Decode(*picture), text);
    }
    EXPECT_FALSE(GetQR_Local::Decode(tessel::Pixels(64, 64)));
    tessel::Texture* texture = GetQR_Local::CreatQR_texture("a");
    EXPECT_NE(m_Log.find("生成二维码失败 = 1"), std::string::npos);
    EXPECT_EQ(texture->GetWidth(), 256);
    tessel::DestroyNow(texture);

    EXPECT_EQ(GetQR_Local::Decrypt(*GetQR_Local::Encrypt("秘密")), "秘密");
    EXPECT_FALSE(GetQR_Local::Decrypt("!"));
    // The plain text must not reach the log, neither from encrypting nor from decrypting.
    EXPECT_EQ(m_Log.find("秘密"), std::string::npos);
    EXPECT_EQ(GetQR_Local::StringToUnicode("A你"), "\\u0041\\u4F60");
    // Escapes of four and of two hex digits, a newline and a doubled backslash are all resolved;
    // the three backslashes before uZZ, which is no valid escape, come out as one.
    EXPECT_EQ(GetQR_Local::UnicodeToString("\\u0041\\x42\\n\\\\\\uZZ"), "AB\n\\uZZ");
}

TEST_F(ServicesTest, APickedPictureIsDecoded)
{
    const std::string path = m_Folder + "/code.png";
    tessel::Files::WriteAtomic(path, tessel::ImageFile::EncodePng(GetQR_Local::Encode("hello", 256, 256)));
    // Plays the gallery: the third argument is the listener, and it is told the path of the file
    // written above.
    tessel::Android::SetAnswer("Gallery.pickImage", [&](const tessel::List& arguments) {
        static_cast<tessel::JavaProxy*>(arguments[2].As<tessel::Record>()->m_Data.get())->CallFromPlatform("onPicked", {path});
        return tessel::Value();
    });
    QOVA::Text read;
    GetQR_Local::ReadFile([&](QOVA::Text text) { read = text; });
    EXPECT_TRUE(Until([&] { return read == "hello"; }));
    EXPECT_EQ(m_Log.find("hello"), std::string::npos);
}

TEST_F(ServicesTest, NamesAreLookedUpOneAtATime)
{
    std::string answers;
    auto listen = [&](const std::string& address, int32_t busy) { answers += "[" + address + std::to_string(busy) + "]"; };
    CustomHttpDnsService::GetAddrByName("127.0.0.1", listen);
    CustomHttpDnsService::GetAddrByName("127.0.0.2", listen);
    // The first lookup is still under way, so the second is refused at once with an empty address
    // and busy 1, which the listener writes as "[1]".
    EXPECT_EQ(answers, "[1]");
    EXPECT_TRUE(Until([&] {
        CustomHttpDnsService::Update();
        return answers == "[1][127.0.0.10]";
    })) << answers;
    struct Case { const char* m_Text; bool m_Valid; };
    for (auto [text, valid] : {Case{"1.2.3.4", true}, Case{"::1", true}, Case{"", false}, Case{"1.2.3", false}, Case{"host", false}})
        EXPECT_EQ(CustomHttpDnsService::Ip4or6IsValid(text), valid) << text;
    EXPECT_EQ(CustomHttpDnsService::AgainAnalysis("127.0.0.1", 2), "127.0.0.1");
    EXPECT_EQ(CustomHttpDnsService::AgainAnalysis("127.0.0.1", 23), "");
}

TEST_F(ServicesTest, ReviewsFallBackToTheStorePage)
{
    tessel::Application::s_Opened.clear();
    // Captured by reference in the answer to LaunchReview, so changing it later makes the same
    // scripted call fail.
    int32_t launchError = 0;
    auto answer = [](const tessel::List& arguments, int32_t error) {
        static_cast<tessel::JavaProxy*>(arguments[0].As<tessel::Record>()->m_Data.get())->CallFromPlatform("onDone", {error});
        return tessel::Value();
    };
    tessel::Android::SetAnswer("StoreReview.RequestReviewFlow", [&](const tessel::List& a) { return answer(a, 0); });
    tessel::Android::SetAnswer("StoreReview.LaunchReview", [&](const tessel::List& a) { return answer(a, launchError); });
    GameStore::StoreReviewManager().RequestSystemBasedReview("");
    EXPECT_TRUE(Until([&] { return tessel::Android::GetCalls().back().starts_with("StoreReview.LaunchReview"); }));
    // Once the threads are joined the launch has been answered, and one more frame lets the
    // routine see it. Without both, an empty s_Opened could just mean that the routine had not got
    // that far.
    tessel::Android::JoinThreads();
    Frame();
    EXPECT_TRUE(tessel::Application::s_Opened.empty());
    launchError = 5;
    GameStore::StoreReviewManager().RequestSystemBasedReview("");
    EXPECT_TRUE(Until([] { return !tessel::Application::s_Opened.empty(); }));
    EXPECT_EQ(tessel::Application::s_Opened.back(), "market://details?id=com.corvane.nalvora");
}

TEST_F(ServicesTest, OnlyTheComponentsOwnPackagesAreInstalled)
{
    tessel::Android::SetAnswer("SkerryInstaller.installAPK", [](const tessel::List&) { return tessel::Value(0); });
    K4VSkerryProxy proxy;
    EXPECT_TRUE(proxy.InstallApk(K4VSkerryData::GetCirrelFolder() + "new.apk"));
    // This path begins with the right folder but leads out of it, so comparing the beginning is
    // not enough.
    EXPECT_FALSE(proxy.InstallApk(K4VSkerryData::GetCirrelFolder() + "../evil.apk"));
    EXPECT_FALSE(proxy.InstallApk("/tmp/evil.apk"));
}

TEST_F(ServicesTest, RemoteValuesHaveDefaults)
{
    Script(R"({ "remoteconfig_GetInt": { "results": { "speed": 7 } }, "remoteconfig_GetString": { "results": { "name": "x" } } })", "cirrelcore");
    using Cirrel::RemoteConfig;
    EXPECT_EQ(RemoteConfig::GetInt("speed", 1), 7);
    EXPECT_EQ(RemoteConfig::GetInt("other", 1), 1);
    EXPECT_EQ(RemoteConfig::GetString("name", "d"), "x");
    // No answer is scripted for GetDouble at all, whereas GetInt above has one that lacks the key;
    // both cases give the default.
    EXPECT_EQ(RemoteConfig::GetDouble("other", 0.5), 0.5);
}

} // namespace
