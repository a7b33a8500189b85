/*
 * Checks that error codes lead to texts, which list a language falls back to, which file forms
 * count and which region rows an edition keeps. A test that needs its own files or settings puts
 * them into m_Changes, m_Facts or m_Settings before it calls Start. The current language is a
 * static that outlives a test, so those that set it by hand put "us" back at the end. Tables are
 * built after the language is set.
 */
#include "src/login/login_test_base.h"
#include "src/login/texts/error_tip.h"
#include "src/resource/settings/localization.h"

namespace {

using LoginTexts = LoginTest;

TEST_F(LoginTexts, EveryErrorCodeHasATextInEveryLanguage)
{
    Start();
    for (const char* language : {"us", "zh", "tw", "es"}) {
        Localization::s_CurLanguage = language;
        const UILoginStringTable table;
        // Each code is tried as the SDK's own, as the account service's and behind 9999. Zero is
        // left out, and the fixed second code is 1, because For(0, 1) and For(5, 0) give no tip
        // and value() would throw.
        for (int32_t code = 1; code < 2200; ++code)
            for (const auto& tip : {ErrorTip::For(code, 1), ErrorTip::For(5, code), ErrorTip::For(9999, code)})
                ASSERT_THAT(table.Get(tip.value().m_Key), testing::HasSubstr("{0}")) << language;
    }
    Localization::s_CurLanguage = "us";
}

TEST_F(LoginTexts, WhoeverHasNoTranslationReadsEnglish)
{
    Start();
    // Joins button, document, error and region texts into one string, so that one comparison
    // covers them all. The button's text comes first, which is what the StartsWith checks below
    // rely on.
    const auto texts = [](const std::string& language) {
        Localization::s_CurLanguage = language;
        const UILoginStringTable table;
        std::string all = table.Get("str_login_login_btn_name") + table.Get("str_login_protocol_privacy_content");
        for (int32_t code = 1; code < 2200; ++code)
            all += table.Get(ErrorTip::For(5, code)->m_Key);
        const StateRegionStringTable regions;
        for (const auto& row : regions.GetInfo())
            all += row->Name;
        return all;
    };
    const std::string english = texts("us");
    for (const char* language : {"kr", "jp", "pt", "es", "idn", "th", "de"})
        EXPECT_EQ(texts(language), english) << language;
    EXPECT_THAT(texts("zh"), testing::StartsWith("登录"));
    EXPECT_THAT(texts("tw"), testing::StartsWith("登入"));
    Localization::s_CurLanguage = "us";
}

struct TranslationCase {
    // `text` is the content put at `path`, and `shown` is what the login button should then read.
    const char *name, *path, *text, *shown;
};
class Translation : public LoginTest, public testing::WithParamInterface<TranslationCase> {};

// The language is not set by hand here: Start has to derive "pt" from the facts, and that is
// checked too.
TEST_P(Translation, CountsInItsFormOnly)
{
    m_Facts = R"({ "Application": { "Language": 28 } })";
    m_Changes[GetParam().path] = GetParam().text;
    Start();
    EXPECT_EQ(Localization::s_CurLanguage, "pt");
    EXPECT_EQ(UILoginStringTable().Get("str_login_login_btn_name"), GetParam().shown);
}
// A list of "id" and "value" counts at either path. A list under a language code in the language's
// own folder, a plain table or other field names leave the English "Sign in".
INSTANTIATE_TEST_SUITE_P(
    Forms, Translation,
    testing::Values(TranslationCase{"List", "config/pt_login_ui_cs.json",
                                    R"([ { "id": "str_login_login_btn_name", "value": "Entrar" } ])", "Entrar"},
                    TranslationCase{"ListOfTheLanguage", "localization/pt/config/login_ui_cs.json",
                                    R"([ { "id": "str_login_login_btn_name", "value": "Entrar" } ])", "Entrar"},
                    TranslationCase{"UnderItsCode", "localization/pt/config/login_ui_cs.json",
                                    R"({ "pt": [ { "id": "str_login_login_btn_name", "value": "Entrar" } ] })",
                                    "Sign in"},
                    TranslationCase{"Table", "config/pt_login_ui_cs.json",
                                    R"({ "str_login_login_btn_name": "Entrar" })", "Sign in"},
                    TranslationCase{"OtherFields", "localization/pt/config/login_ui_cs.json",
                                    R"([ { "key": "str_login_login_btn_name", "text": "Entrar" } ])", "Sign in"}),
    [](const auto& c) { return std::string(c.param.name); });

// The "tw" file is taken away, and the common file has lists for "zh" and "jp" and an empty one
// for "kr". Only "jp" finds its own; an empty list counts like a missing one, so "kr" reads "of
// zh" just as "pt" and "tw" do.
TEST_F(LoginTexts, ALanguageWithoutAListOfItsOwnReadsAnother)
{
    m_Changes["tw_login_ui_cs.json"] = std::nullopt;
    m_Changes["config/login_ui_cs.json"] =
        R"({ "zh": [ { "id": "k", "value": "of zh" } ], "jp": [ { "id": "k", "value": "of jp" } ], "kr": [] })";
    Start();
    for (const auto& [language, text] : {std::pair{"jp", "of jp"}, {"pt", "of zh"}, {"tw", "of zh"}, {"kr", "of zh"}}) {
        Localization::s_CurLanguage = language;
        EXPECT_EQ(UILoginStringTable().Get("k"), text) << language;
        // The regions have files of their own, which the changed login texts must not disturb.
        EXPECT_TRUE(StateRegionStringTable().Get("999")) << language;
    }
    EXPECT_THAT(m_Log, testing::HasSubstr("login_ui_cs.json has nothing under \"tw\""));
    Localization::s_CurLanguage = "us";
}

TEST(ErrorTip, NamesTheCodeThatTellsMost)
{
    // Puts the end of the key and the number into one string, so a single comparison checks both;
    // an empty string means no tip.
    const auto told = [](int32_t retCode, int32_t thirdCode) {
        const auto tip = ErrorTip::For(retCode, thirdCode);
        return tip ? tessel::Format("{0} {1}", tip->m_Key.substr(std::strlen("str_login_error_code_")), tip->m_Number)
                   : "";
    };
    EXPECT_EQ(told(5, 2130), "2129 2130");
    EXPECT_EQ(told(5, 2010), "tips 2010");
    EXPECT_EQ(told(7, 3), "tips 7");
    EXPECT_EQ(told(4, 12), "4 12");
    EXPECT_EQ(told(0, 12) + told(5, 0), "");
}

struct EditionCase {
    // `rows` is the names of the kept rows, joined in their order.
    const char *edition, *rows;
};
class RegionTable : public LoginTest, public testing::WithParamInterface<EditionCase> {};

TEST_P(RegionTable, KeepsTheEditionsRowsUpToAFaultyOne)
{
    m_Settings["GameVersion"] = GetParam().edition;
    m_Facts = R"({ "Application": { "PackageId": "any.edition" } })";
    // For "qova", 410 is stored as "old", "b" follows, 840 is passed over, the second 410 turns
    // "old" into "a" in its place, "d" is added, and "84" ends the reading before "lost": "abd".
    // The other two editions stop at their one row, before the faulty one.
    m_Changes["config/us_state_region_cs.json"] = R"([
        { "Numeric": "410", "Name": "old" }, { "Numeric": "036", "Name": "b" }, { "Numeric": "840", "Name": "c" },
        { "Numeric": "410", "Name": "a" }, { "Numeric": "999", "Name": "d" }, { "Numeric": "84", "Name": "faulty" },
        { "Numeric": "392", "Name": "lost" } ])";
    Start();
    std::string rows;
    for (const auto& row : LoginManager::GetStateRegionList())
        rows += row->Name;
    EXPECT_EQ(rows, GetParam().rows);
}
INSTANTIATE_TEST_SUITE_P(Editions, RegionTable,
                         testing::Values(EditionCase{"qova", "abd"}, EditionCase{"usa", "c"}, EditionCase{"hmt", "d"}),
                         [](const auto& c) { return std::string(c.param.edition); });

} // namespace
