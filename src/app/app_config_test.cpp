/*
 * Checks where the configuration text is taken from, how a failed reading is told, and what the
 * getters make of single values. A test either puts a file in place with Ship or PutByHand and
 * then calls Load, or hands ready records to the constructor and leaves the files out. Both ways
 * replace m_Config, and the static getters are then asked next to the methods of the object. Error
 * and info lines gathered by the base class serve as evidence of what was reported.
 */
#include "src/app/app_config.h"

#include "src/app/app_test_base.h"
#include "src/base/bytes/lua_dll.h"

namespace {

class AppConfigTest : public AppTest {
protected:
    // The text is taken by value because the encryption works in place on it. The package lands on
    // the very path the base class gave the engine at its start, and a second call replaces the
    // whole package.
    void Ship(std::string json)
    {
        LuaDLL::encry_encrypt(StorageConfig::s_LuaKey, json, 0, int32_t(json.size()));
        const std::string package = tessel::PackFile::Write({{tessel::AssetKind::Any, "app_config.json", json}});
        ASSERT_TRUE(tessel::Files::WriteAtomic(m_Folder + "/app", package));
    }
    // The manual copy is plain text, without the encryption that the shipped one gets.
    void PutByHand(const std::string& json)
    {
        ASSERT_TRUE(tessel::Files::WriteAtomic(StorageConfig::ManualPath() + "/app_config.json", json));
    }
    // A file put in place later counts only after another Load, which builds a new object.
    void Load() { m_Config = std::make_unique<AppConfig>(); }
    // One entry of GameConfig and start values for the rest, with no file involved.
    void LoadGameConfig(const std::string& key, const std::string& value)
    {
        m_Config = std::make_unique<AppConfig>(AppConfigInfo{.GameConfig = {{key, value}}});
    }
};

TEST_F(AppConfigTest, TheManualCopyGoesBeforeThePackage)
{
    // The filler makes the text larger than 3 MiB, so a long file has to pass encryption and
    // package whole; its key is unknown to the records and is ignored.
    const std::string large =
        "{\"ChannelSign\":\"shipped\",\"GameConfig\":[],\"filler\":\"" + std::string(3 << 20, 'x') + "\"}";
    Ship(large);
    Load();
    EXPECT_EQ(AppConfig::ChannelSign(), "shipped");
    // The package stays where it is, so the changed answer can only come from the order in which
    // the two places are tried.
    PutByHand("{\"ChannelSign\":\"by hand\"}");
    Load();
    EXPECT_EQ(AppConfig::ChannelSign(), "by hand");
}

TEST_F(AppConfigTest, AFailureNamesItsFile)
{
    // Nothing is in place yet, neither package nor manual copy, and the failure still has to name
    // the file looked for.
    Load();
    EXPECT_FALSE(m_Config->IsLoaded());
    EXPECT_NE(m_Config->Failure().find("app_config.json"), std::string::npos);

    // The port is a text where a number is wanted. ChannelSign is right, yet the reading as a
    // whole fails, and the message names both the path inside the package and the field.
    Ship(R"({"ChannelSign":"x","BulletinConfig":[{"name":"a","ip":"b","port":"8111"}]})"); // one value of a wrong type
    Load();
    EXPECT_FALSE(m_Config->IsLoaded());
    EXPECT_NE(m_Config->Failure().find(m_Folder + "/app!/assets/app_config.json"), std::string::npos);
    EXPECT_NE(m_Config->Failure().find("BulletinConfig"), std::string::npos);

    // The faulty package is still there as well; the message names the manual copy because that
    // one goes first.
    PutByHand("{ damaged");
    Load();
    EXPECT_NE(m_Config->Failure().find("manual/app_config.json"), std::string::npos);
    // One entry for each of the three failed loads.
    EXPECT_EQ(m_Errors.size(), 3u);
}

TEST_F(AppConfigTest, WithoutAConfigurationEachGetterHasItsOwnAnswer)
{
    // With no file at all the object exists but holds no records, so the getters fall back to
    // their own answers. The 15,552,000 seconds are 180 days of 86,400.
    Load();
    EXPECT_EQ(m_Config->GetGameConfig("X", "d"), std::nullopt);
    EXPECT_FALSE(AppConfig::TMPLoginSwitch());
    EXPECT_EQ(AppConfig::GameVersion(), std::nullopt);
    EXPECT_EQ(AppConfig::PUDBTime(), 15'552'000);
    EXPECT_TRUE(m_Config->EnableReportEvent());
    EXPECT_EQ(m_Config->ServerVersionHost(), "default");
    EXPECT_EQ(m_Config->ServerVersionPort(), 8111);
    EXPECT_EQ(m_Config->BulletinArray(), std::nullopt);
    EXPECT_EQ(AppConfig::GameID(), "0");
    EXPECT_EQ(AppConfig::CirrelGameID(), 0);
}

struct SwitchCase {
    const char *name, *key, *value;
    bool on;
};
class AppConfigSwitch : public AppConfigTest, public testing::WithParamInterface<SwitchCase> {};

// The two switches lean opposite ways. In these cases TMPLoginSwitch is off when the entry is
// absent or exactly "false", so "" and "False" turn it on; IsSkipAuth is on for "true" and "1" and
// off for "" and "False".
TEST_P(AppConfigSwitch, ReadsItsValue)
{
    LoadGameConfig(GetParam().key, GetParam().value);
    // The key picks the getter: everything but "IsSkipAuth" asks TMPLoginSwitch, which is how the
    // entry "Other" tests an absent one.
    EXPECT_EQ(std::string(GetParam().key) == "IsSkipAuth" ? AppConfig::IsSkipAuth() : AppConfig::TMPLoginSwitch(),
              GetParam().on);
}
// The name becomes part of the test's name, so it must be unique and consist of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Values, AppConfigSwitch,
                         testing::Values(SwitchCase{"LoginAbsent", "Other", "true", false},
                                         SwitchCase{"LoginFalse", "TMPLoginSwitch", "false", false},
                                         SwitchCase{"LoginEmpty", "TMPLoginSwitch", "", true},
                                         SwitchCase{"LoginCapital", "TMPLoginSwitch", "False", true},
                                         SwitchCase{"SkipTrue", "IsSkipAuth", "true", true},
                                         SwitchCase{"SkipOne", "IsSkipAuth", "1", true},
                                         SwitchCase{"SkipCapital", "IsSkipAuth", "False", false},
                                         SwitchCase{"SkipEmpty", "IsSkipAuth", "", false}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(AppConfigTest, AManualCopySwitchesTheLoginCheckOffOnlyInDevelopment)
{
    // The same value given as a record switches the check off without further conditions, as the
    // case SkipTrue shows; from a manual file it also needs a development build.
    PutByHand(R"({"GameConfig":[{"Key":"IsSkipAuth","Value":"true"}]})");
    Load();
    EXPECT_FALSE(AppConfig::IsSkipAuth());
    // There is no second Load: the kind of build is looked at when the getter is called, not when
    // the file is read.
    tessel::Facts::Now().Application.DevelopmentBuild = true;
    EXPECT_TRUE(AppConfig::IsSkipAuth());
}

TEST_F(AppConfigTest, DaysAreCountedInSeconds)
{
    // 7 days times 86,400 seconds make 604,800. A value that is no number gives 0, not the 180
    // days of an absent configuration.
    LoadGameConfig("PUDBTime", "7");
    EXPECT_EQ(AppConfig::PUDBTime(), 604'800);
    LoadGameConfig("PUDBTime", "abc");
    EXPECT_EQ(AppConfig::PUDBTime(), 0);
}

TEST_F(AppConfigTest, AWrongServerIndexIsReportedOnce)
{
    // Two servers have the indexes 0 and 1, so 2 is the first wrong one.
    m_Config = std::make_unique<AppConfig>(
        AppConfigInfo{.VersionServerIndex = 2, .BulletinConfig{{{"a", "host-a", 1}, {"b", "host-b", 2}}}});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(m_Config->ServerVersionHost(), "default");
        EXPECT_EQ(m_Config->ServerVersionPort(), 8111);
    }
    // Four reads leave two entries, so the second round is silent.
    EXPECT_EQ(m_Errors.size(), 2u);
    m_Config = std::make_unique<AppConfig>(
        AppConfigInfo{.VersionServerIndex = 1, .BulletinConfig{{{"a", "host-a", 1}, {"b", "host-b", 2}}}});
    // Index 1 is the second server: "host-b" and port 2 join to "host-b2".
    EXPECT_EQ(m_Config->ServerVersionHost() + std::to_string(m_Config->ServerVersionPort()), "host-b2");
}

TEST_F(AppConfigTest, ReportsAreFoundByName)
{
    m_Config = std::make_unique<AppConfig>(
        AppConfigInfo{.CustomReportEvent{{{"Level", 3}}}, .UAReportEvent{{{"Login", {{"QOVA", "login"}}}}}});
    EXPECT_EQ(m_Config->GetUAReportEventInfoByName("Login")->Channel[0].eventName, "login");
    EXPECT_EQ(m_Config->GetCustomReportEventInfoByName("Level")->ParamNum, 3);
    // "Level" stands in the other list, so the two kinds of reports are searched apart.
    EXPECT_FALSE(m_Config->GetUAReportEventInfoByName("Level"));
    EXPECT_FALSE(m_Config->GetUAReportEventInfoByName(""));
}

TEST_F(AppConfigTest, TheSigningKeyStaysOutOfTheLog)
{
    // The second argument is the name of the wanted value; whatever is not the signing key gets
    // "1234".
    g_AppAbove.m_SdkConfig = [](auto&, auto& key, auto&) { return key == "SDK_KEY" ? "secret" : "1234"; };
    EXPECT_EQ(AppConfig::QOVASDKKey(), "secret");
    EXPECT_EQ(AppConfig::GameID(), "1234");
    std::string log;
    for (auto& line : m_Infos)
        log += line;
    // The harmless value must be in the log, or the next check would also pass with nothing logged
    // at all.
    EXPECT_NE(log.find("1234"), std::string::npos);
    EXPECT_EQ(log.find("secret"), std::string::npos);
}

} // namespace
