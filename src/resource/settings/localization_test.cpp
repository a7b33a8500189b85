/*
 * Checks how the language is chosen at start-up, how scripts see and change it, and what a refused
 * switch leaves behind. The fixture is also the game main, so each test can supply its own game
 * configuration. Start sets the phone's language and the configuration, runs the manager's StartUp
 * and returns the resulting code; calling it again plays a further start within one test.
 */
#include "src/resource/settings/localization.h"

#include "engine/device/facts.h"
#include "engine/lua/lua_state.h"
#include "src/app/app_config.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/resource/load_test_base.h"

using tessel::Language;

namespace {

class LocalizationTest : public LoadTest, public IGameMain {
protected:
    LocalizationTest()
    {
        IGameMain::s_Instance = this;
        m_Phone.Install(
            {{"pack.json", R"({ "Languages": ["jp", "zh", "tw", "us", "kr", "idn"] })"}, {"files/a.cfg", ""}});
    }
    ~LocalizationTest() override { IGameMain::s_Instance = nullptr; }

    std::string Start(Language phone, std::vector<GameConfigInfo> config = {})
    {
        tessel::Facts::Now().Application.Language = int(phone);
        AppConfigInfo info;
        info.GameConfig = std::move(config);
        // The configuration must be in place before StartUp, because the choice of language
        // depends on it.
        m_Config.emplace(info);
        EXPECT_TRUE(Manager().StartUp());
        return Localization::s_CurLanguage;
    }

    AppConfig* appConfig() override { return m_Config ? &*m_Config : nullptr; }
    EGameMainState State() const override { return EGameMainState::UpdateLua; }
    bool GetOffline() override { return false; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}

    std::optional<AppConfig> m_Config;
};

} // namespace

TEST_F(LocalizationTest, TheStartChoosesByEditionThenPhoneThenManifest)
{
    // The text alone is no choice without the registered flag, so the phone's Korean wins on the
    // next line.
    LocalDB::SetString("LanguageKey", "tw"); // never registered
    EXPECT_EQ(Start(Language::Korean), "kr");
    EXPECT_EQ(Start(Language::Indonesian), "idn");
    EXPECT_EQ(Start(Language(15)), "us");
    // Without EnableChinese the phone's "zh" turns into "us"; the next start enables it and keeps
    // "zh".
    EXPECT_EQ(Start(Language::ChineseSimplified), "us");
    EXPECT_EQ(Start(Language::Chinese, {{"EnableChinese", "true"}}), "zh");
    // Thai gives "th", which the manifest lacks, so its first entry "jp" takes over.
    EXPECT_EQ(Start(Language::Thai), "jp"); // not on offer
    Localization::SetLocalLanguage("kr");
    // The edition outranks both the saved "kr" and the Korean phone.
    EXPECT_EQ(Start(Language::Korean, {{"GameVersion", "hmt"}}), "tw");
}

TEST_F(LocalizationTest, TheChoiceOfAScriptCountsFromTheNextStart)
{
    tessel::LuaState lua;
    lua.ExportAll();
    auto run = [&](const std::string& code) {
        return lua.Run("return tostring(" + code + ")", "=test")[0].To<std::string>();
    };
    // No start has happened yet, so there is no list and the script gets nil.
    EXPECT_EQ(run("Localization.GetLanguages()"), "nil");
    Start(Language::Korean);
    lua.Run("Localization.SetLocalLanguage('idn')", "=test");
    EXPECT_EQ(run("Localization.GetCurLanguage(true)"), "kr");
    EXPECT_EQ(run("Localization.Convert2LangID('us', Localization.GetLanguages())"), "3");
    // The shared list counts from 0, so [3] is "us". The script's own table is counted from 0 as
    // well once converted, which makes 'us' in { 'zh', 'us' } number 1.
    EXPECT_EQ(run("Localization.GetLanguages()[3] .. Localization.Convert2LangID('us', { 'zh', 'us' })"), "us1");
    EXPECT_EQ(Start(Language::Korean), "idn");
    EXPECT_EQ(Localization::GetCurLanguage(), LanguageType::idn);
}

TEST_F(LocalizationTest, ARefusedSwitchAndAnEmptyListChangeNothing)
{
    Start(Language::Korean);
    // Drops whatever the start logged, so that the comparison below sees the refusal alone.
    TakeComplaints();
    EXPECT_FALSE(Localization::SwitchToLanguage("th", false));
    EXPECT_EQ(TakeComplaints(), "Localization SwitchToLanguage failed! th\n");
    Manager().LocalManifest()->m_CurLanauages.clear();
    Localization::TrySwitchDefaultIfCurLanguageInvalid(*Manager().LocalManifest(), nullptr);
    EXPECT_EQ(TakeComplaints(), "The manifest lists no language; staying with kr\n");
}
