/*
 * Tests how a content folder is checked, packed and published, mostly from small sources held in
 * memory. Broken sources go through Content::Make and must end in a one-line ContentError; odd but
 * valid ones must leave exactly the expected warnings. The last tests publish one small game,
 * kGame, and read the package and the server folder back with the client's own manifest, stream
 * list and pack file readers. Line numbers in expected messages count from the start of each
 * source string, so moving a line break in a source changes them.
 */
#include "engine/assets/image_file.h"
#include "engine/assets/pack_file.h"
#include "engine/assets/register.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/data/zip.h"
#include "engine/scene/engine.h"
#include "engine/ui/register.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/manifest/stream_list.h"
#include "src/resource/resource_lookup.h"
#include "tests/fixtures/game_folder.h"
#include "tools/pack/asset_trial.h"
#include "tools/pack/publish.h"
#include "tools/pack/template_check.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::StartsWith, testing::UnorderedElementsAre;

namespace {

TEST(TemplateCheck, NamesWhatTheClientDoesNotHave)
{
    // The check compares the template with the registered component types and their fields, so the
    // engine and the user interface types have to be there first.
    tessel::Engine::Start({.m_VirtualClock = true});
    tessel::RegisterUi();
    const std::string text = R"([ { "name": "A", "rect": { "AnchorMax": [1, 1] }, "components": [
        { "type": "Text", "Text": "x", "Font": { "asset": "Lato.font" } },
        { "type": "Butten", "Interactable": true } ],
      "children": [ { "components": [
        { "type": "Button", "Target": { "ref": "", "type": "Text" }, "OnClickCB": [ { "target": { "ref": "" }, "method": "Do" } ],
          "Colors": { "Presed": [1, 1, 1, 1] } },
        { "type": "Text",
          "Txet": "x" } ], "kids": [] } ] } ])";
    // The order of the faults is part of the test. "Butten" gives one fault only: with its type
    // unknown, "Interactable" is not complained about. The misspelt colour is found one level
    // down, inside a field of Button, and the message names both.
    EXPECT_THAT(
        FaultsOfTemplate({"a.prefab", text}),
        ElementsAre(
            "a.prefab:3: there is no component \"Butten\"; did you mean \"Button\"?",
            AllOf(StartsWith("a.prefab:6: ColorBlock has no field \"Presed\""), HasSubstr("(in \"Colors\" of Button)")),
            "a.prefab:8: Text has no field \"Txet\"; did you mean \"Text\"?",
            "a.prefab:8: an object has no entry \"kids\"; there are \"name\", \"template\", \"active\", "
            "\"layer\", \"tag\", \"rect\", \"transform\", \"components\", \"children\""));
    // The same text under the suffix .json has no faults, so it is the file's name that makes it a
    // template.
    EXPECT_THAT(FaultsOfTemplate({"a.json", text}), testing::IsEmpty());
    tessel::Engine::Stop();
}

// One broken content folder and the start of the complaint it must cause. The name becomes part of
// the test's name, so it must be unique and hold only letters, digits and underscores.
struct FaultCase {
    const char* name;
    std::vector<SourceFile> sources;
    const char* message; // how it begins
};
// GoogleTest finds this function by its name and argument type. Without it, a failing case would
// be printed as raw bytes.
void PrintTo(const FaultCase& c, std::ostream* to)
{
    *to << c.name;
}
class ContentFault : public testing::TestWithParam<FaultCase> {};

TEST_P(ContentFault, IsOneLineWithItsPlace)
{
    try {
        Content::Make(GetParam().sources);
        // Reached only when Make accepts the sources. An exception of another type is not caught
        // here and fails the test too.
        ADD_FAILURE() << "taken";
    } catch (const ContentError& error) {
        // Only the beginning is compared, so cases can leave out hints or parser wording that
        // follows. Cutting the text and comparing with EXPECT_EQ shows both strings on failure.
        EXPECT_EQ(std::string(error.what()).substr(0, std::string(GetParam().message).size()), GetParam().message);
        EXPECT_EQ(std::string(error.what()).find('\n'), std::string::npos);
    }
}
INSTANTIATE_TEST_SUITE_P(
    Sources, ContentFault,
    testing::Values(
        FaultCase{"Json", {{"bundles/ui/a.prefab", "{\n \"name\": }"}}, "bundles/ui/a.prefab:2: "},
        FaultCase{"PanelScript", {{"gamenative/shop/a.lua", "x = 7 // 2\nx = 1ULL"}}, "gamenative/shop/a.lua:2: "},
        FaultCase{
            "PanelAssetOfAnotherBundle",
            {{"gamenative/shop/a.sprite", "{ \"Texture\":\n{ \"asset\": \"b.txt\" } }"}, {"gamenative/bank/b.txt", ""}},
            "gamenative/shop/a.sprite:2: there is no asset \"b.txt\" in this bundle"},
        FaultCase{"Configuration", {{"app_config.json", "{\n\n\"GameConfig\": 1 }"}}, "app_config.json:3: "},
        FaultCase{"Settings",
                  {{"pack.json", "{\n\"Languages\": 3 }"}},
                  "pack.json:2: \"Languages\" has a value of the wrong type"},
        FaultCase{"Place",
                  {{"pack.json", "{ \"Entries\": [\n{ \"Place\": \"Here\" } ] }"}},
                  "pack.json:2: \"Here\" is no place"},
        FaultCase{"UnknownSetting",
                  {{"pack.json", "{ \"Entries\": [\n{ \"Plase\": \"Server\" } ] }"}},
                  "pack.json:2: there is no setting \"Plase\""},
        FaultCase{"Version", {{"pack.json", "{\n\"AppVersion\": \"1\" }"}}, "pack.json:2: \"1\" is no version"},
        FaultCase{"NoLanguage", {{"pack.json", "{\n\"Languages\": [] }"}}, "pack.json:2: "},
        FaultCase{"SeparatorInAFolder", {{"bundles/a|b/a.txt", ""}}, "bundles/a|b/a.txt: no name may hold"},
        FaultCase{"SeparatorInASprite",
                  {{"bundles/a/a.spriteatlas", "{ \"Sprites\": [\n{ \"Name\": \"x*y\" } ] }"}},
                  "bundles/a/a.spriteatlas:2: no name may hold"},
        FaultCase{"CutPicture", // its header is whole
                  {{"bundles/a/a.png", tessel::ImageFile::EncodePng(tessel::Pixels(40, 40)).substr(0, 60)}},
                  "bundles/a/a.png: this picture is cut off"},
        FaultCase{"ClipLength", {{"bundles/a/a.anim", "{\n\"Length\": -1 }"}}, "bundles/a/a.anim:2: \"Length\" is"},
        FaultCase{"SameScript",
                  {{"lua/a.lua", ""}, {"lua/deep/a.lua", ""}},
                  "lua/deep/a.lua: there is another a.luac, from lua/a.lua"},
        FaultCase{"LanguageOfTheCommonFiles",
                  {{"localization/zh/lua/a.lua", ""}, {"lua/a.lua", ""}},
                  "localization/zh/lua/a.lua: there is another a.luac, from lua/a.lua: \"zh\" is the language of the"},
        FaultCase{"SameEntry",
                  {{"bundles/us_ui/a.txt", ""}, {"localization/us/bundles/ui/b.txt", ""}},
                  "bundles/us_ui/a.txt: there is another us_ui.bundle"},
        FaultCase{"Reference",
                  {{"bundles/ui/a.prefab", "{\n\n\"components\": [ { \"Sprite\": { \"asset\": \"no.png\" } } ] }"}},
                  "bundles/ui/a.prefab:3: there is no asset \"no.png\""},
        FaultCase{"MisspeltReference",
                  {{"bundles/ui/a.prefab", R"({ "template": "shpo.prefab" })"}, {"bundles/ui/shop.prefab", "{}"}},
                  "bundles/ui/a.prefab:1: there is no asset \"shpo.prefab\"; did you mean \"shop.prefab\"?"},
        FaultCase{"ReferenceWithAnotherFolder", // clients look for the whole path in the bundle, or for the file
                  {{"bundles/ui/a.prefab", R"([ { "template": "b/b.prefab" },
                                                { "template": "ui/b/b.prefab" } ])"},
                   {"bundles/ui/b/b.prefab", "{}"}},
                  "bundles/ui/a.prefab:2: there is no asset \"ui/b/b.prefab\""},
        FaultCase{"ReferenceToALooseFile",
                  {{"bundles/ui/a.prefab", R"({ "template": "b.prefab" })"}, {"files/b.prefab", "{}"}},
                  "bundles/ui/a.prefab:1: there is no asset \"b.prefab\""},
        FaultCase{"SameName",
                  {{"bundles/a/x.txt", ""}, {"bundles/b/deep/X.txt", ""}},
                  "bundles/b/deep/X.txt: \"x.txt\" is in a.bundle already"},
        FaultCase{"Language",
                  {{"localization/jp/files/a.cfg", ""}},
                  "localization/jp/files/a.cfg: the language \"jp\" is not on offer"},
        FaultCase{"Folder", {{"elsewhere/a.cfg", ""}}, "elsewhere/a.cfg: it lies in no folder"},
        FaultCase{"FolderOfALanguage",
                  {{"localization/us/a.cfg", ""}},
                  "localization/us/a.cfg: the folder of a language holds bundles/<name>, files, config and lua"},
        FaultCase{"BundleWithoutAName", {{"bundles/a.txt", ""}}, "bundles/a.txt: the folder bundles holds one folder"},
        FaultCase{"Suffix", {{"bundles/ui/a.exe", ""}}, "bundles/ui/a.exe: nothing in a bundle has the suffix"},
        FaultCase{"Separator", {{"files/a*b.cfg", ""}}, "files/a*b.cfg: no name may hold"},
        FaultCase{"Script", {{"lua/a.lua", "local a = 1\nlocal = 2\n"}}, "lua/a.lua:2: "},
        FaultCase{"Picture", {{"bundles/a/a.png", "GIF"}}, "bundles/a/a.png: this is no PNG"},
        FaultCase{"Sound", {{"bundles/a/a.wav", "RIFF"}}, "bundles/a/a.wav: this is no sound file"},
        FaultCase{"CueLength",
                  {{"files/a.acb", "{ \"Cues\": [ { \"Name\": \"a\", \"LengthMs\": 5 },\n"
                                   "{ \"Name\": \"b\", \"LengthMs\": -5 } ] }"}},
                  "files/a.acb:2: \"LengthMs\" must be a whole number from 1"},
        FaultCase{"CueWithoutItsBank",
                  {{"files/a.acb", "{ \"Cues\": [\n{ \"Name\": \"a\", \"LengthMs\": 5, \"Streamed\": true } ] }"}},
                  "files/a.acb:2: the cue \"a\" is streamed"},
        FaultCase{"WaveRate",
                  {{"files/a.awb", "{ \"Waves\": [ { \"Name\": \"a\", \"Samples\": 5,\n\"Rate\": 0 } ] }"}},
                  "files/a.awb:2: \"Rate\" must be"},
        FaultCase{"Project", {{"files/a.acf", "{\n\"Controls\": [1] }"}}, "files/a.acf:2: every control"},
        FaultCase{"Subtitle",
                  {{"files/a.usme", "{ \"LengthMs\": 9, \"Subtitles\": [\n"
                                    "{ \"Channel\": 0, \"FromMs\": 0, \"ToMs\": 9, \"Text\": \"\xff\" } ] }"}},
                  "files/a.usme:2: "},
        FaultCase{"Sprite",
                  {{"bundles/a/a.spriteatlas", R"({ "Sprites": [ { "Name": "x" } ] })"},
                   {"bundles/a/b.spriteatlas", "{ \"Sprites\": [\n{ \"Name\": \"X\" } ] }"}},
                  "bundles/a/b.spriteatlas:2: the sprite \"x\" is in a.spriteatlas already"},
        FaultCase{"Ring",
                  {{"bundles/a/a.prefab", R"({ "template": "b.prefab" })"},
                   {"bundles/b/b.prefab", R"({ "template": "a.prefab" })"}},
                  "The bundles "}),
    [](const auto& c) { return c.param.name; });

TEST(Publishing, WarnsOfWhatWouldNotReachPhonesOrReachThemTwice)
{
    GameFolder place;
    const Content first = Content::Make({{"lua/a.lua", "return 1"}});
    // An empty server has nothing to replace, and publishing the same content again changes
    // nothing. Only the third content, with the same default version 1.0.0 but another script,
    // would put different files under a version that is already out.
    EXPECT_FALSE(WouldReplaceVersion(first, place.Server()));
    WriteServer(first, place.Server());
    EXPECT_FALSE(WouldReplaceVersion(first, place.Server()));
    EXPECT_TRUE(WouldReplaceVersion(Content::Make({{"lua/a.lua", "return 2"}}), place.Server()));

    // Both files go into an archive, but "a" keeps the default Necessary and so would be fetched
    // by the hot update as well. "b" turns that off and gets no warning.
    const Content zipped = Content::Make({{"pack.json", R"({ "Entries": [ { "Name": "a", "Place": "Zips" },
                                               { "Name": "b", "Place": "Zips", "Necessary": false } ] })"},
                                          {"files/a", "1"},
                                          {"files/b", "2"}});
    ASSERT_EQ(zipped.m_Warnings.size(), 1u);
    EXPECT_TRUE(zipped.m_Warnings[0].starts_with("pack.json:1: a would be fetched twice"));
}

// What packs, but does nothing or something else than it says.
TEST(Publishing, WarnsOfWhatHasNoEffect)
{
    const std::string common = "bundles/ui/flag.sprite", sprite = R"({ "Texture": { "asset": "flag.png" } })",
                      picture = tessel::ImageFile::EncodePng(tessel::Pixels(4, 4));
    // The first, second and fifth rules cover the three warnings of CheckRules. The only entry
    // that "shop*" fits is shop.luac, and the later "*.luac" takes it. "prices.json" has an
    // activity but is still necessary. "*-patch.bytes" stays at the default place, the package,
    // where a patch does not run.
    const Content content = Content::Make({{"pack.json", R"({ "Languages": ["us"], "Entries": [
{ "Name": "shop.lua", "Place": "Server" },
{ "Name": "shop*", "Place": "Zips", "Necessary": false },
{ "Name": "*.luac", "Place": "Server" },
{ "Name": "*-patch.bytes", "Patch": true },
{ "Name": "prices.json", "Place": "Server", "Activity": 7 } ] })"},
                                           {"lua/shop.lua", ""},
                                           {"lua/string.lua", ""},
                                           {"config/prices.json", "{\n\"a\": 1, \"b\": 2,\n\"a\": 3 }"},
                                           {"config/us_login_ui_cs.json", R"({ "us": [] })"},
                                           {"config/us_hotupdate_ui_cs.json", "[]"},
                                           {"files/mend-patch.bytes", "x = = 1"},
                                           {common, sprite},
                                           {"bundles/ui/flag.png", picture},
                                           {"localization/us/bundles/ui/flag.png", picture}});
    // The list is complete, in any order, so it also shows what is not warned of:
    // us_hotupdate_ui_cs.json holds an array and passes, while us_login_ui_cs.json with an object
    // does not. For the doubled "a" the line of the first one is given, 2 and not 3.
    EXPECT_THAT(content.m_Warnings,
                UnorderedElementsAre(
                    StartsWith("pack.json:2: no entry is named \"shop.lua\"; did you mean \"shop.luac\"?"),
                    StartsWith("pack.json:3: the rule for \"shop*\" never counts"),
                    StartsWith("pack.json:6: every player fetches the files of the rule for \"prices.json\""),
                    StartsWith("lua/string.lua: \"require\" of this name"),
                    StartsWith("config/prices.json:2: one object has \"a\" twice"),
                    StartsWith("config/us_login_ui_cs.json: the client passes it over"),
                    StartsWith("files/mend-patch.bytes: a patch runs only where it was downloaded"),
                    StartsWith("files/mend-patch.bytes:1: "),
                    StartsWith("localization/us/bundles/ui/flag.png: " + common + " goes on showing the common")));
}

// What packs and is fetched, but not by everybody, or not in time.
TEST(Publishing, WarnsOfWhatSomePlayersLack)
{
    const char* sheet = "{ \"Cues\": [\n{ \"Name\": \"bye\", \"LengthMs\": 5, \"Streamed\": true } ] }";
    const std::string bank = R"({ "Waves": [ { "Name": "bye", "Samples": 5, "Rate": 5 } ] })";
    std::vector<SourceFile> sources{{"pack.json", R"({ "Languages": ["us", "de",
"zh"], "Entries": [
{ "Name": "feast.bundle", "Place": "Server", "Necessary": false, "Activity": 7 },
{ "Name": "ui.bundle", "Place": "Server" } ] })"},
                                    {"app_config.json", "{}"},
                                    {"bundles/ui/LaunchUI.prefab", "{\n\"template\": \"cake.prefab\" }"},
                                    {"bundles/feast/cake.prefab", R"({ "template": "cream.prefab" })"},
                                    {"bundles/feast/cream.prefab", "{}"},
                                    {"files/talk.acb", sheet},
                                    {"files/banks/talk.awb", bank},
                                    {"localization/de/files/talk.awb", R"({ "Waves": [] })"},
                                    {"localization/us/files/talk.acb", sheet}};
    const Content content = Content::Make(sources);
    // Each warning has one cause. LaunchUI needs a bundle that only activity 7 fetches; the step
    // from cake.prefab to cream.prefab stays inside that bundle and adds nothing. The cue "bye" is
    // in the common bank but not in the German one, which goes before it, so the sheet fails for
    // "de" alone.
    EXPECT_THAT(content.m_Warnings,
                UnorderedElementsAre(
                    AllOf(StartsWith("pack.json:1: Chinese is on offer"), HasSubstr("\"EnableChinese\"")),
                    AllOf(StartsWith("bundles/ui/LaunchUI.prefab:2: it needs \"cake.prefab\" of feast.bundle"),
                          HasSubstr("activity 7")),
                    AllOf(StartsWith("files/talk.acb:2: the cue \"bye\""),
                          HasSubstr("in \"de\", with localization/de/files/talk.awb, the whole sheet is silent"))));
    // These are kept apart from m_Warnings because they matter only to whoever makes a package.
    // Here the order is fixed: the rule for ui.bundle comes first, although it stands later in
    // pack.json.
    EXPECT_THAT(content.m_PackageWarnings,
                ElementsAre(StartsWith("pack.json:4: the rule for \"ui.bundle\" keeps ui.bundle out of the package"),
                            StartsWith("pack.json:3: the rule for \"feast.bundle\"")));

    // Now each cause is taken away: the activity and the rule for ui.bundle go, Chinese is
    // enabled, the prefab is no longer LaunchUI, and the German bank, at index 7, gets the wave.
    // feast.bundle is still optional and on the server, yet no warning is left.
    sources[0].m_Bytes = R"({ "Languages": ["us", "de", "zh"], "Entries": [
{ "Name": "feast.bundle", "Place": "Server", "Necessary": false } ] })";
    sources[1].m_Bytes = R"({ "GameConfig": [ { "Key": "EnableChinese", "Value": "true" } ] })";
    sources[2].m_Path = "bundles/ui/CampView.prefab";
    sources[7].m_Bytes = bank;
    const Content right = Content::Make(sources);
    EXPECT_THAT(right.m_Warnings, testing::IsEmpty());
    EXPECT_THAT(right.m_PackageWarnings, testing::IsEmpty());
}

TEST(Publishing, WarnsOfTextsThatTheClientCannotReadFromThePackage)
{
    // One byte above the limit, the smallest size that must be reported. Both files have it, but
    // late.txt goes to the server, so only long.txt is a matter for the package.
    const std::string text(ResourceLookup::kLargestAsset + 1, ' ');
    const Content content =
        Content::Make({{"pack.json", R"({ "Entries": [ { "Name": "late.txt", "Place": "Server" } ] })"},
                       {"files/long.txt", text},
                       {"files/late.txt", text}});
    EXPECT_THAT(content.m_PackageWarnings, ElementsAre(StartsWith("files/long.txt: the client reads no text")));
}

TEST(Publishing, KnowsWhatHigherVersionsDo)
{
    // Content with nothing but the two versions, which is enough to ask what clients of other
    // versions would do.
    const auto version = [](const std::string& application, const std::string& resources) {
        return Content::Make(
            {{"pack.json", R"({ "AppVersion": ")" + application + R"(", "ResVersion": ")" + resources + "\" }"}});
    };
    GameFolder place;
    WriteServer(version("1.0", "1.0.5"), place.Server());
    // If this folder counted, publishing 1.0.5 again would be below a higher version, and the
    // first case would not be empty.
    tessel::Files::MakeFolder(place.Server() + "/1.0/Android/1.0.9"); // its manifest never came
    // Versions are compared number by number: 1.0.10 is above 1.0.5, although as text it would
    // sort before it. Resources of 1.0.4 matter in two ways: under the same application clients
    // stay with 1.0.5, and under the higher 1.1 players coming from 1.0 are told their game is
    // newer. Under the lower application 0.9 they cause nothing.
    for (const auto& [application, resources, fate] :
         {std::tuple{"1.0", "1.0.5", ""},
          {"1.0", "1.0.10", ""},
          {"1.1", "1.0.5", ""},
          {"0.9", "1.0.4", ""},
          {"1.0", "1.0.4", "clients go on with version 1.0.5"},
          {"1.1", "1.0.4", "players who have version 1.0.5 of the application 1.0 read that their game is newer"}})
        EXPECT_THAT(WhatHigherVersionsDo(version(application, resources), place.Server()),
                    *fate ? testing::Matcher<std::string>(StartsWith(fate)) : testing::IsEmpty());
}

TEST(AssetTrial, HearsWhatTheClientWouldComplainAbout)
{
    tessel::Engine::Start({.m_VirtualClock = true});
    tessel::RegisterAssets();
    tessel::RegisterUi();
    const std::vector<SourceFile> files{{"bundles/ui/a.prefab", R"({ "name": "A", "components": [
{ "type": "Image", "Sprite": { "asset": "icons.spriteatlas", "part": "coin" } },
{ "type": "Image", "Sprite": { "asset": "icons.spriteatlas", "part": "gem" } },
{ "type": "Button", "Target": { "ref": "Bakc", "type": "Image" } },
{ "type": "Image", "Sprite": { "asset": "flag.png" } } ] })"},
                                        {"bundles/ui/flag.png", tessel::ImageFile::EncodePng(tessel::Pixels(4, 4))},
                                        {"bundles/icons/icons.spriteatlas", R"({ "Sprites": [ { "Name": "coin" } ] })"},
                                        {"localization/us/bundles/icons/b.sprite", "{ \"Border\": 3 }"},
                                        {"lua/bundles/c.lua", "return 1"}};
    // A picture is a Texture and does not fit a field that wants a Sprite, so the last fault of
    // the prefab also says which file would help. The faulty sprite of a language is found as
    // well.
    EXPECT_THAT(FaultsOfAssets(files), ElementsAre(AllOf(StartsWith("bundles/ui/a.prefab:3: "), HasSubstr("gem")),
                                                   AllOf(StartsWith("bundles/ui/a.prefab:4: "), HasSubstr("\"Bakc\"")),
                                                   AllOf(StartsWith("bundles/ui/a.prefab:5: "),
                                                         HasSubstr("flag.png is a Texture: put a flag.sprite beside")),
                                                   StartsWith("localization/us/bundles/icons/b.sprite:1: ")));
    tessel::Engine::Stop();
}

TEST(ReadFolder, LeavesOutWhatIsHidden)
{
    GameFolder place;
    // Names with a leading dot are tried as a file and as a folder, at the top and further down.
    // Just the first of the four files may come back.
    for (const char* file : {"/lua/a.lua", "/lua/.a.lua.swp", "/.git/config", "/lua/.svn/entries"})
        tessel::Files::WriteAtomic(place.Storage() + file, "x");
    const auto sources = Content::ReadFolder(place.Storage(), "more");
    // Stops the test here when the number differs, since the next line reads the first element.
    // The place "more" goes in front of the path below the folder.
    ASSERT_EQ(sources.size(), 1u);
    EXPECT_EQ(sources[0].m_Path, "more/lua/a.lua");
}

// One small game for both publishing tests, with six entries: the bundles ui, icons, wide, late
// and us_ui, and launch.luac. The rules send late.bundle to an archive and wide.bundle to the
// expansion file; the others stay in the package. The prefab writes "Icons.spriteatlas" and "coin"
// where the sources have "icons.spriteatlas" and "Coin", so the lookup must not depend on case.
const std::vector<SourceFile> kGame{
    {"pack.json", R"({ "AppVersion": "1.2", "ResVersion": "1.2.3", "BuildNumber": "77", "Entries": [
        { "Name": "late*", "Place": "Zips" }, { "Name": "wide.bundle", "Place": "Expansion" }, { "Name": "ui.bundle", "Offset": 9 } ] })"},
    {"app_config.json", "{}"},
    {"builtin/boot.tessel", "{}"},
    {"bundles/ui/views/shop.prefab",
     R"({ "components": [ { "Icon": { "asset": "Icons.spriteatlas", "part": "coin" } } ] })"},
    {"bundles/icons/icons.spriteatlas", R"({ "Sprites": [ { "Name": "Coin" } ] })"},
    {"bundles/wide/text.txt", "wide"},
    {"bundles/late/text2.txt", "late"},
    {"lua/launch.lua", "return 1"},
    {"localization/us/bundles/ui/flag.txt", "stars"}};

std::string Deciphered(std::string bytes)
{
    return Enciphered(std::move(bytes));
} // it is its own inverse

TEST(Publish, ThePackageHoldsWhatAClientNeeds)
{
    GameFolder phone(kGame);
    auto package = tessel::PackFile::Open(phone.Package());
    ASSERT_TRUE(package);
    std::string reason;
    // In the package the manifest is enciphered, so it is deciphered before ParseText sees it. The
    // server's copy, in the next test, goes to ParseManifest as it is.
    auto manifest = ABManifest::ParseText(Deciphered(std::string(package->Find("manifest")->m_Bytes)), &reason);
    ASSERT_TRUE(manifest) << reason;
    // A sprite can be asked for by its own name, in lower case, and leads to the bundle of its
    // atlas. The file from localization/us lands in a separate bundle with the language in front,
    // and the dependency of ui.bundle comes from the reference in shop.prefab.
    EXPECT_EQ(manifest->GetPath("coin"), "icons.bundle");
    EXPECT_EQ(manifest->GetPath("flag.txt"), "us_ui.bundle");
    EXPECT_THAT(manifest->GetDepend("ui.bundle"), ElementsAre("icons.bundle"));
    EXPECT_TRUE(manifest->GeFileMetaByName("launch.luac")->IsLua());
    EXPECT_EQ(Deciphered(std::string(package->Find(manifest->GetLongName("launch.luac"))->m_Bytes)), "return 1");

    // Opens the bundle inside the package through a jar address, as on Android. Its rule sets
    // Offset 9, so the bundle does not begin at the start of its file, and the offset must come
    // from the manifest.
    auto bundle =
        tessel::PackFile::Open("jar:file://" + phone.Package() + "!/assets/" + manifest->GetLongName("ui.bundle"),
                               manifest->GetOffset("ui.bundle"), &reason);
    ASSERT_TRUE(bundle) << reason;
    EXPECT_EQ(bundle->Entries()[0].m_Name, "views/shop.prefab");
    // The manifest knows late.bundle, but the package does not carry it: it comes with the
    // archive, which m_HasFirstAppZips announces below.
    EXPECT_FALSE(package->Find(manifest->GetLongName("late.bundle")));

    auto list = StreamList::Parse(Deciphered(std::string(package->Find("streamlist")->m_Bytes)));
    EXPECT_EQ(list->m_AppVersion + " " + list->m_ResVersion + " " + list->m_BuildNumber, "1.2 1.2.3 77");
    EXPECT_TRUE(list->m_HasFirstAppZips);
    // Six entries less late.bundle. wide.bundle counts although it lies in the expansion file, so
    // the list covers what is installed, not just what is in the package itself.
    EXPECT_EQ(list->Count(), 5u); // without the late one
    const auto wide = manifest->GeFileMetaByName("wide.bundle");
    EXPECT_TRUE(list->Contains(wide->LongNameCompose()));
    // The whole text is compared, so wide.bundle must be the one file listed in the expansion,
    // with its long name and length.
    EXPECT_EQ(tessel::Files::Read(phone.Package() + ".main/AssetDataInfo"),
              wide->GetLongName() + ":" + std::to_string(wide->Len()) + "\n");
    EXPECT_TRUE(tessel::Files::Exists(phone.Package() + ".main/" + wide->GetBlockName() + "/" + wide->GetLongName()));
}

TEST(Publish, TheServerHasEveryFileWhereTheHotUpdateAsks)
{
    GameFolder phone;
    phone.Publish(kGame);
    auto bytes = tessel::Files::Read(phone.Server() + "/1.2/Android/1.2.3/manifest");
    ASSERT_TRUE(bytes);
    auto manifest = ABManifest::ParseManifest(*bytes);
    ASSERT_TRUE(manifest);
    // Goes through every entry, whatever its place, since the server must have them all. The
    // digest is taken over the whole file, so for ui.bundle it includes the 9 bytes before the
    // bundle.
    for (size_t i = 0; i < manifest->Count(); ++i)
        EXPECT_EQ(tessel::Digest::Md5OfFile(phone.Server() + "/res/Android/" + manifest->At(i)->GetLongName()),
                  manifest->At(i)->Md5());

    // Taken before the second publishing, to compare with the list at the end.
    const auto files = tessel::Files::List(phone.Server());
    const std::string list =
        Deciphered(tessel::Files::Read(phone.Server() + "/1.2/Android/zips/hotupdate_cfg").value());
    // The archive is called "first" because the rule for late* names no Zip and gets the default.
    // Its line is cut out from the name on and split at the bars: field 1 is the prefix of the
    // archive's file name and field 2 its size in bytes. The line break in field 4 shows that
    // nothing follows on that line.
    const auto fields = tessel::Split(list.substr(list.find("first.zip")), '|');
    EXPECT_EQ(list.substr(0, 6), "1.2\n1\n");
    ASSERT_EQ(fields.size(), 5u);
    EXPECT_EQ(fields[4], "1\n");
    const std::string path = phone.Server() + "/1.2/Android/zips/" + fields[1] + "@first.zip";
    EXPECT_EQ(std::to_string(tessel::Files::Size(path)), fields[2]);
    auto zip = tessel::ZipReader::Open(path);
    ASSERT_TRUE(zip);
    // Files in the archive bear their long names, digest included, just as in the manifest.
    EXPECT_EQ(zip->Entries()[0].m_Name, manifest->GetLongName("late.bundle"));

    phone.Publish(kGame); // the same sources make the same files
    // Long names contain the digest, so an entry whose bytes changed between two runs would appear
    // as an additional file. Equal lists therefore show that packing depends on nothing but the
    // sources.
    EXPECT_EQ(tessel::Files::List(phone.Server()), files);
}

} // namespace
