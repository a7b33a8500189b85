/*
 * Exercises ABManifest from text to disk: reading and writing the list, refusing damaged ones,
 * cutting rings of dependencies, merging newer lists, and keeping marks, files and the saved
 * manifest in line. Most tests start from kText, whose entries are numbered 0 to 6 across its
 * language sections: k4v_shader, ui.bundle, fonts.bundle, start.luac, us_ui.bundle, us_shop.luac,
 * jp_ui.bundle. Dependency lines refer to these numbers. Replaced makes a variant of the text and
 * Parse turns it into a manifest. The tests that touch files drive background tasks, frames and
 * the clock by hand, so the order of those calls matters.
 */
#include "src/resource/manifest/ab_manifest.h"

#include "engine/core/clock.h"
#include "engine/core/operation.h"
#include "engine/device/preferences.h"
#include "src/resource/manifest/stream_list.h"
#include "src/resource/resource_test_base.h"

#include <filesystem>
#include <random>

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::UnorderedElementsAre;

namespace {

std::string Digits(char digit)
{
    // A digest is 32 hex digits, so one repeated digit gives each entry a digest that is easy to
    // tell apart, and its block folder is that digit twice.
    return std::string(32, digit);
}

// Common and "us" entries, a CR LF here and there, six and eight fields, and everything that refers to something.
const std::string kText = "1.2.3\n"
                          "3*zh*0*us*1000*jp*1000\n"
                          "2*us*jp\n"
                          "7\n"
                          "zh\n4\n"
                          "k4v_shader|" +
                          Digits('1') +
                          "|10|1*k4v_shader|00|4|00\n"
                          "ui.bundle|" +
                          Digits('2') +
                          "|20|3*shop.prefab*coin.png*icons.spriteatlas|16|5|7\n"
                          "fonts.bundle|" +
                          Digits('3') +
                          "|30|1*main.font|00|4\r\n"
                          "start.luac|" +
                          Digits('4') +
                          "|40|1*start.luac|00|8|00|more|and more\n"
                          "us\n2\r\n"
                          "us_ui.bundle|" +
                          Digits('5') +
                          "|50|1*coin.png|00|4|00\n"
                          "us_shop.luac|" +
                          Digits('6') +
                          "|60|1*shop.luac|00|8|00\n"
                          "jp\n1\n"
                          "jp_ui.bundle|" +
                          Digits('7') +
                          "|70|2*coin.png*kimono.png|00|4|00\n"
                          "2\n1:2*0*2\n4:1*1\n2\n7\n"
                          "1\nIcons.SpriteAtlas:2*sword*shield\n";

class ABManifestTest : public PhoneTest {
protected:
    std::shared_ptr<ABManifest> Parse(const std::string& text)
    {
        std::string reason;
        auto manifest = ABManifest::ParseText(text, &reason);
        // The reason that ParseText gives for a refusal ends up in the failure message.
        EXPECT_TRUE(manifest) << reason;
        return manifest;
    }
    // Changes the first match only, so a short `from` must be chosen with its first place in the
    // text in mind. A `from` that is missing fails the test, and replace then throws because the
    // position is npos.
    static std::string Replaced(std::string text, const std::string& from, const std::string& to)
    {
        EXPECT_NE(text.find(from), std::string::npos) << from;
        return text.replace(text.find(from), from.size(), to);
    }
    static std::vector<std::string> Names(const std::vector<FileMetaPtr>& metas)
    {
        std::vector<std::string> names;
        for (auto& meta : metas)
            names.push_back(meta->Name());
        return names;
    }
};

TEST_F(ABManifestTest, FindsNamesInTheRightLanguage)
{
    auto manifest = Parse(kText);
    EXPECT_EQ(manifest->Version(), "1.2.3");
    EXPECT_EQ(manifest->GetPath("Shop.Prefab"), "ui.bundle");
    // No entry lists "sword" as a file. It is found through the atlas line, as a sprite of
    // icons.spriteatlas, which lies in ui.bundle. GetPath ignores case here, while IsAtlas below
    // does not.
    EXPECT_EQ(manifest->GetPath("SWORD"), "ui.bundle");
    EXPECT_TRUE(manifest->IsAtlas("sword"));
    EXPECT_FALSE(manifest->IsAtlas("SWORD"));
    // Three bundles hold coin.png: the common ui.bundle, us_ui.bundle and jp_ui.bundle. The one of
    // the current language wins over the common one.
    EXPECT_EQ(manifest->GetPath("coin.png"), "us_ui.bundle");
    EXPECT_EQ(manifest->GetPath("jp_ui.bundle"), "jp_ui.bundle");
    // Only the jp section has kimono.png, so it has no place under "us", although the bundle's own
    // name is found above.
    EXPECT_EQ(manifest->GetPath("kimono.png"), "");
    EXPECT_EQ(manifest->GetSize("coin.png"), 50);
    EXPECT_EQ(manifest->GetOffset("ui.bundle"), 16);
    // The line "1:2*0*2" gives ui.bundle two dependencies, entries 0 and 2. The shader, entry 0,
    // is left out of the answer.
    EXPECT_THAT(manifest->GetDepend("ui.bundle"), ElementsAre("fonts.bundle"));
    EXPECT_THAT(manifest->GetDepended("ui.bundle"), ElementsAre("us_ui.bundle"));
    auto meta = manifest->GetFileMeta("shop.prefab");
    EXPECT_EQ(meta->GetLongName(), Digits('2') + "@ui.bundle");
    EXPECT_EQ(meta->GetBlockName(), "22");
    EXPECT_EQ(meta->m_ActivityID, 7);
    // The flags field is 5, binary 101: bit 1 and bit 3 (IsAB) are set, and bit 2 (IsLoaded) is
    // not.
    EXPECT_TRUE(meta->GetFlag(1) && meta->IsAB() && !meta->IsLoaded());
    // The six-field form ends after the flags, so the activity falls back to 0.
    EXPECT_EQ(manifest->GeFileMetaByName("fonts.bundle")->m_ActivityID, 0);
    std::map<std::string, std::string> scripts;
    manifest->GetNames(".luac", scripts);
    // start.luac also ends with the pattern but is missing, as IsStart leaves out the scripts that
    // start the client.
    EXPECT_THAT(scripts, ElementsAre(testing::Pair("shop.luac", "us_shop.luac"))) << "once, though it has two names";

    Localization::s_CurLanguage = "th"; // not on offer: the first one counts
    EXPECT_EQ(Parse(kText)->GetPath("coin.png"), "us_ui.bundle");
    Localization::s_CurLanguage = "jp";
    EXPECT_EQ(Parse(kText)->GetPath("coin.png"), "jp_ui.bundle");
    EXPECT_EQ(m_Complaints, "");
    // Asked only after the check for no complaints, since a failed lookup adds one.
    EXPECT_FALSE(manifest->GetFileMeta("nowhere"));
    EXPECT_EQ(manifest->GetLongName("nowhere"), "");
    EXPECT_THAT(m_Complaints, HasSubstr("GetFileMeta GetPath is NULLnowhere\nGetLongname meta is null nowhere"));
}

TEST_F(ABManifestTest, WritesWhatItRead)
{
    auto manifest = Parse(kText);
    const std::string text = manifest->ToString();
    EXPECT_THAT(text, HasSubstr("us\n2\nus_ui.bundle|" + Digits('5') + "|50|1*coin.png|00|4|00\n"));
    // The written form is normalised: the shader link is gone, so "1:2*0*2" has become "1:1*2",
    // and the atlas name is in lower case.
    EXPECT_THAT(text, HasSubstr("\n2\n1:1*2\n4:1*1\n2\n7\n1\nicons.spriteatlas:2*sword*shield\n"));
    // Comparison is with the first output, not with kText: once normalised, another round trip
    // must change nothing.
    EXPECT_EQ(Parse(text)->ToString(), text);

    std::string crlf;
    for (char c : text)
        crlf += c == '\n' ? "\r\n" : std::string(1, c);
    EXPECT_EQ(Parse(crlf)->ToString(), text);

    // An entry without a digest, which the text gives no digits for.
    const std::string zero = Replaced(text, "k4v_shader|" + Digits('1'), "k4v_shader|");
    EXPECT_EQ(Parse(zero)->ToString(), zero);

    // Some bundles use shaders directly; only the text says so.
    auto font = Parse(Replaced(kText, "fonts.bundle", "k4v_ttf.bundle"));
    EXPECT_THAT(font->ToString(), HasSubstr("\n3\n1:1*2\n2:1*0\n4:1*1\n"));
    EXPECT_THAT(font->GetDepend("k4v_ttf.bundle"), IsEmpty());
}

struct DamageCase {
    const char *name, *from, *to;
};
// GoogleTest finds this overload by the argument's type and shows the case's name; otherwise it
// would print the bytes of the three pointers.
void PrintTo(const DamageCase& c, std::ostream* to)
{
    *to << c.name;
}
class ABManifestDamage : public ABManifestTest, public testing::WithParamInterface<DamageCase> {};

TEST_P(ABManifestDamage, FailsTheWholeRead)
{
    std::string reason;
    // One bad spot must refuse the whole list, and with a reason, so that no half-read manifest
    // gets into use.
    EXPECT_FALSE(ABManifest::ParseText(Replaced(kText, GetParam().from, GetParam().to), &reason));
    EXPECT_NE(reason, "");
}
// Each case breaks one rule and leaves the rest of the text intact. "4:1*7" is just past the end,
// as entries run from 0 to 6; "222" leaves a digest of 31 digits, while "222g" keeps 32 characters
// with one that is no hex digit; "4*shop.prefab" counts four names where three follow. The case
// names become test names, so they must be unique and made of letters and digits.
INSTANTIATE_TEST_SUITE_P(Texts, ABManifestDamage,
                         testing::Values(DamageCase{"PathInAName", "ui.bundle", "../ui.bundle"},
                                         DamageCase{"BackslashInAName", "ui.bundle", "..\\ui.bundle"},
                                         DamageCase{"DigestTooShort", "2222", "222"},
                                         DamageCase{"DigestWithOtherLetters", "2222", "222g"},
                                         DamageCase{"LengthIsAWord", "|20|", "|twenty|"},
                                         DamageCase{"FewerFilesThanCounted", "3*shop.prefab", "4*shop.prefab"},
                                         DamageCase{"DependencyOutOfRange", "4:1*1", "4:1*7"},
                                         DamageCase{"DependentOutOfRange", "4:1*1", "-4:1*1"},
                                         DamageCase{"SpriteInTwoAtlases", "1\nIcons", "2\na:1*sword\nIcons"},
                                         DamageCase{"MoreEntriesThanThere", "jp\n1\n", "jp\n2000000000\n"},
                                         DamageCase{"NoLanguage", "3*zh*0*us*1000*jp*1000", "0*"},
                                         DamageCase{"AnotherOrder", "\njp\n1", "\nth\n1"}),
                         [](const auto& c) { return c.param.name; });

TEST_F(ABManifestTest, NoPrefixAndNoMutationIsTakenForMore)
{
    const std::string text = Parse(kText)->ToString();
    // sizeof counts the closing zero, so it is 7, the length of "shield" and its line end. The
    // longest prefix tried thus ends in "2*sword", one name where two are counted. A cut inside
    // "shield" would still leave two names and could not be noticed.
    for (size_t length = 0; length < text.size() - sizeof "shield"; ++length)
        EXPECT_FALSE(ABManifest::ParseText(text.substr(0, length))) << length;
    // A fixed seed, so that a failing round can be repeated.
    std::minstd_rand random(1);
    int taken = 0;
    for (int round = 0; round < 20'000; ++round) {
        std::string mutated = text;
        // Three changes erase at most 3 * 9 = 27 characters, far fewer than the text has, so
        // `mutated` never becomes empty and the remainders below stay valid.
        for (int change = 0; change < 3; ++change) {
            const size_t at = random() % mutated.size();
            switch (random() % 3) {
            case 0:
                // Digits, separators and line ends are the characters that carry the structure, so
                // these changes often give a text that is nearly right.
                mutated[at] = "0123456789|*:\n\r-"[random() % 16];
                break;
            case 1:
                mutated.erase(at, random() % 10);
                break;
            default:
                // Copies up to 29 characters from elsewhere in the text, which can double whole
                // fields or lines.
                mutated.insert(at, mutated.substr(random() % mutated.size(), random() % 30));
            }
        }
        // A mutation may well give a valid list. What counts is that an accepted one holds
        // together: each entry can be asked for its dependencies, and its written form is accepted
        // again.
        if (auto manifest = ABManifest::ParseText(mutated)) { // then everything in it can be asked for
            ++taken;
            for (size_t i = 0; i < manifest->Count(); ++i)
                manifest->GetDepend(manifest->At(i)->Name());
            std::string reason;
            EXPECT_TRUE(ABManifest::ParseText(manifest->ToString(), &reason)) << reason << "\n" << mutated;
        }
    }
    // Guards the test itself: if almost nothing were accepted, the checks inside the loop would
    // prove little.
    EXPECT_GT(taken, 100);
}

TEST_F(ABManifestTest, RingsOfDependenciesAreCut)
{
    // Entry 1 needs 2 and itself, 2 needs 4, and 4 needs 1. The link to itself and the one from 4
    // back to 1 are dropped, which leaves the chain ui.bundle, fonts.bundle, us_ui.bundle.
    auto manifest = Parse(Replaced(kText, "2\n1:2*0*2\n4:1*1\n", "3\n1:2*2*1\n2:1*4\n4:1*1\n"));
    EXPECT_THAT(m_Complaints, HasSubstr("; 2 of them were dropped"));
    EXPECT_THAT(manifest->GetDepend("ui.bundle"), ElementsAre("fonts.bundle"));
    EXPECT_THAT(manifest->GetDepend("fonts.bundle"), ElementsAre("us_ui.bundle"));
    EXPECT_THAT(manifest->GetDepend("us_ui.bundle"), IsEmpty());

    // No ring here, but a chain of 2499 links, long enough that some are cut for its length alone.
    constexpr int kEntries = 2500; // each needs the next one
    std::string text = "1\n1*zh*0*\n1*zh\n2500\nzh\n2500\n", links = std::to_string(kEntries - 1) + "\n";
    for (int i = 0; i < kEntries; ++i) {
        text += "b" + std::to_string(i) + "|" + Digits('1') + "|1||00|4|00\n";
        // Entry 0 is needed by nobody, so it adds no line; i = 1 adds "0:1*1". That makes 2499
        // lines, the count that `links` begins with.
        links += i ? std::to_string(i - 1) + ":1*" + std::to_string(i) + "\n" : "";
    }
    manifest = Parse(text + links + "0\n0\n0\n");
    // b1499 lies 2499 - 1499 = 1000 links before the end of the chain. Only the link that leads to
    // it is dropped there, and its own link to b1500 stays.
    EXPECT_THAT(m_Complaints, HasSubstr("; 2 of them were dropped, the first from b1498 to b1499"));
    EXPECT_THAT(manifest->GetDepend("b1498"), IsEmpty());
    EXPECT_THAT(manifest->GetDepend("b1499"), ElementsAre("b1500"));
}

TEST_F(ABManifestTest, MergeKeepsWhatStayedTheSame)
{
    auto local = Parse(kText);
    // These four count as downloaded and verified. The new list keeps two of them unchanged,
    // replaces ui.bundle and drops us_shop.luac.
    for (const char* name : {"k4v_shader", "ui.bundle", "us_ui.bundle", "us_shop.luac"}) {
        local->GeFileMetaByName(name)->SetIsInLocalHotUpdateDir(true);
        local->GeFileMetaByName(name)->SetIsLoaded(true);
    }
    // The server has a new ui.bundle, no us_shop.luac any more, and a new file in its place.
    std::string text = Replaced(kText, Digits('2'), Digits('8'));
    text = Replaced(text, "us_shop.luac|" + Digits('6'), "us_new.luac|" + Digits('9'));
    text = Replaced(text, "1.2.3", "1.2.4");
    // Both outputs start with wrong contents, to show that Merge sets them anew instead of adding
    // to them.
    bool hasPatchDelete = true;
    std::map<std::string, FileMetaPtr> toDeletes{{"before", nullptr}};
    auto toDownload = local->Merge(*Parse(text), hasPatchDelete, toDeletes);
    // Five of seven entries: k4v_shader and us_ui.bundle keep their digests and their marks, so
    // they need no download. jp_ui.bundle is listed although another language is in use.
    EXPECT_THAT(Names(toDownload),
                ElementsAre("ui.bundle", "fonts.bundle", "start.luac", "us_new.luac", "jp_ui.bundle"));
    // Neither of the two entries to delete has the patch flag, bit 7.
    EXPECT_FALSE(hasPatchDelete);
    ASSERT_EQ(toDeletes.size(), 2u);
    // The entry comes from the old list and still gives its old digest after the merge, which is
    // needed to find the old file on the disk.
    EXPECT_EQ(toDeletes["ui.bundle"]->GetLongName(), Digits('2') + "@ui.bundle"); // the old one
    EXPECT_EQ(toDeletes.count("us_shop.luac"), 1u);
    // The version stays until the new list is complete, but names already resolve through the new
    // list, as shop.luac shows below.
    EXPECT_EQ(local->Version(), "1.2.3");
    EXPECT_TRUE(local->IsLoadedAb("us_ui.bundle"));
    EXPECT_FALSE(local->IsLoadedAb("ui.bundle"));
    EXPECT_EQ(local->GetPath("shop.luac"), "us_new.luac");

    const auto before = toDeletes;
    // Merging the same list again, as after an interrupted update, must give the same work. The
    // maps are compared by pointer, so the same old entries have to come back.
    EXPECT_EQ(local->Merge(*Parse(text), hasPatchDelete, toDeletes).size(), 5u);
    EXPECT_EQ(toDeletes, before);
    // Against the first list the roles turn round: ui.bundle differs again and us_shop.luac is the
    // missing one.
    EXPECT_THAT(Names(local->Diff(*Parse(kText), false)),
                ElementsAre("ui.bundle", "fonts.bundle", "start.luac", "us_shop.luac", "jp_ui.bundle"));
}

TEST_F(ABManifestTest, ANewPackageKeepsCompatibleDownloadsThatItDoesNotShip)
{
    auto shipped =
        StreamList::Parse("4\n1.0;1.0\n1\n" + Digits('2') + "@ui.bundle\n" + Digits('3') + "@fonts.bundle\n");
    for (bool compatible : {true, false}) {
        auto local = Parse(kText);
        // The package ships ui.bundle with the very digest that was downloaded, so the downloaded
        // copy is superfluous in both rounds. us_ui.bundle is not shipped, so its fate depends on
        // `compatible` alone.
        local->SetSources(nullptr, shipped);
        for (const char* name : {"ui.bundle", "us_ui.bundle"}) {
            local->GeFileMetaByName(name)->SetIsInLocalHotUpdateDir(true);
            local->GeFileMetaByName(name)->SetIsLoaded(true);
        }
        local->MergeApp(*Parse(Replaced(kText, "1.2.3", "2.0.0")), compatible);
        // Unlike Merge, MergeApp takes over the new version at once.
        EXPECT_EQ(local->Version(), "2.0.0");
        EXPECT_FALSE(local->IsLoadedAb("ui.bundle"));
        EXPECT_EQ(local->IsLoadedAb("us_ui.bundle"), compatible);
    }
}

TEST_F(ABManifestTest, MarksAndFilesAreBroughtInLine)
{
    // The contents have the lengths that kText announces, 20 for ui.bundle and 40 for start.luac,
    // so that only the digests have to be replaced.
    const std::string content(20, 'x'), digest = tessel::Digest::Md5Hex(content), script(40, 's'),
                                        scriptDigest = tessel::Digest::Md5Hex(script);
    auto manifest = Parse(Replaced(Replaced(kText, Digits('2'), digest), Digits('4'), scriptDigest));
    manifest->SetSources(nullptr, StreamList::Parse("3\n1.0;1.0\n1\n" + Digits('3') + "@fonts.bundle\n"));
    const std::string folder = ResourceConfig::ABPath();
    // Builds the place where a download is stored: a folder named by the first two digits, then
    // the long name.
    auto path = [&](const std::string& md5, const std::string& name) {
        return folder + "/" + md5.substr(0, 2) + "/" + md5 + "@" + name;
    };
    const std::string good = path(digest, "ui.bundle"), cut = path(scriptDigest, "start.luac");
    // The check alternates between background work and the main thread, so each round lets the one
    // finish and then runs frames for the other.
    auto check = [&] {
        TaskManager::Instance()->StartTask(
            ABManifest::CheckLocal(manifest, {Digits('9') + "@kept.bundle", digest + "@ui.bundle"}));
        for (int i = 0; i < 3; ++i) {
            tessel::StopBackground();
            Frames(2);
        }
    };
    // One file for each fate: shipped by the package, a digest the list does not have, on the list
    // of files to keep, too short (1 byte instead of 40), and temporary or foreign ones.
    for (const std::string& file :
         {path(Digits('3'), "fonts.bundle"), path(Digits('8'), "ui.bundle"), path(Digits('9'), "kept.bundle"), cut,
          good + ".tmp", folder + "/manifest", folder + "/manifest5.tmp", folder + "/readme.txt"})
        tessel::Files::WriteAtomic(file, "x");
    tessel::Files::WriteAtomic(good, content);
    for (const char* name : {"fonts.bundle", "us_ui.bundle", "start.luac"}) {
        manifest->GeFileMetaByName(name)->SetIsInLocalHotUpdateDir(true);
        manifest->GeFileMetaByName(name)->SetIsLoaded(true);
    }
    // Files written just now are an hour younger than the manifest, so their marks alone are not
    // enough and they have to be read.
    const auto saved = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
    std::filesystem::last_write_time(folder + "/manifest", saved);
    check();
    EXPECT_EQ(std::filesystem::last_write_time(folder + "/manifest"), saved) << "vouches for a file that was not read";
    EXPECT_THAT(tessel::Files::List(folder),
                UnorderedElementsAre(good.substr(folder.size() + 1), "99/" + Digits('9') + "@kept.bundle", "manifest",
                                     "readme.txt"));
    EXPECT_TRUE(manifest->IsLoadedAb("ui.bundle"));     // it came right before a kill
    EXPECT_FALSE(manifest->IsLoadedAb("fonts.bundle")); // the package has it
    EXPECT_FALSE(manifest->IsLoadedAb("us_ui.bundle")); // somebody deleted it
    EXPECT_FALSE(manifest->IsLoadedAb("start.luac"));   // a power cut left it short
    bool isStream = true;
    EXPECT_EQ(manifest->GetFilePath("ui.bundle", isStream, false), good);
    EXPECT_FALSE(isStream);

    // Its long name is among those to keep, but that helps only files that no entry claims. This
    // one has an entry and fails its digest, so it goes.
    tessel::Files::WriteAtomic(good, std::string(20, 'y')); // a power cut damaged it at unchanged length
    check();
    EXPECT_FALSE(manifest->IsLoadedAb("ui.bundle"));
    EXPECT_FALSE(tessel::Files::Exists(good));

    tessel::Files::WriteAtomic(good, content);
    check();
    EXPECT_TRUE(manifest->IsLoadedAb("ui.bundle"));
    manifest->DelDamaged("ui.bundle");
    // A copy with the right bytes is not forgotten by DelDamaged, whereas DelAB below forgets it
    // in any case.
    EXPECT_FALSE(manifest->HasForgotten());
    manifest->DelAB("ui.bundle");
    EXPECT_THAT(Names(manifest->TakeForgotten()), ElementsAre("ui.bundle"));
    EXPECT_FALSE(tessel::Files::Exists(good));
    EXPECT_FALSE(ABManifest::LoadLocal()->IsLoadedAb("ui.bundle")); // saved at once
    // Without a downloaded copy the answer is the bare long name, with isStream set, instead of a
    // path in the download folder.
    EXPECT_EQ(manifest->GetFilePath("ui.bundle", isStream, true), digest + "@ui.bundle");
    EXPECT_TRUE(isStream);
    // Repair asks for all seven entries, even fonts.bundle, which the package ships, and empties
    // the folder, including the manifest and the files spared before.
    EXPECT_EQ(manifest->Repair().size(), 7u);
    EXPECT_THAT(tessel::Files::List(folder), IsEmpty());
}

TEST_F(ABManifestTest, NoDamagedByteIsTakenForAnotherList)
{
    auto manifest = Parse(kText);
    bool hasPatchDelete = false;
    std::map<std::string, FileMetaPtr> toDeletes;
    manifest->Merge(*Parse(Replaced(kText, "1.2.3", "1.2.4")), hasPatchDelete, toDeletes);
    ASSERT_TRUE(manifest->SaveImmediately());
    EXPECT_EQ(ABManifest::LoadLocal()->Version(), "1.2.3");
    EXPECT_EQ(ABManifest::LoadLocal()->ListVersion(), "1.2.4"); // which is not complete yet
    const std::string path = ResourceConfig::ManifestPath(), saved = *tessel::Files::Read(path);
    // Every seventh byte is enough of a sample. Flipping the lowest bit turns '2' into '3', so a
    // damaged digest or length can still look well formed and must be noticed by other means than
    // its syntax.
    for (size_t at = 0; at < saved.size(); at += 7) {
        std::string damaged = saved;
        damaged[at] ^= 1;
        tessel::Files::WriteAtomic(path, damaged);
        const auto read = ABManifest::LoadLocal();
        // Refusing the file is fine, and so is reading the same list; a different list is not.
        EXPECT_TRUE(!read || read->ToString() == manifest->ToString()) << at;
    }
}

TEST_F(ABManifestTest, SavesTenSecondsAfterTheFirstChangeAndStaysDirtyWhenItFails)
{
    auto manifest = Parse(kText);
    // The clock is moved in nanoseconds; int64_t is needed because 9 * 1'000'000'000 does not fit
    // into 32 bits.
    auto wait = [](int seconds) { tessel::Clock::Advance(seconds * int64_t(1'000'000'000)); };
    const std::string path = ResourceConfig::ManifestPath();
    // Nothing has changed yet, so this must neither write nor start the ten seconds.
    manifest->Save();
    manifest->SetDirty();
    wait(9);
    // A second change does not start the wait anew: 9 + 1 seconds after the first one the file is
    // there. Otherwise steady changes could put off saving for good.
    manifest->SetDirty();
    manifest->Save();
    EXPECT_FALSE(tessel::Files::Exists(path));
    wait(1);
    manifest->Save();
    ASSERT_TRUE(tessel::Files::Exists(path));
    EXPECT_EQ(ABManifest::LoadLocal(path)->ToString(), manifest->ToString());

    auto writes = [&] { return std::filesystem::last_write_time(path); };
    const auto first = writes();
    EXPECT_TRUE(manifest->SaveImmediately()); // as each start does, with nothing new
    EXPECT_EQ(writes(), first);
    manifest->SetVersion("1.2.4");
    EXPECT_TRUE(manifest->SaveImmediately());
    EXPECT_NE(writes(), first);
    EXPECT_EQ(ABManifest::LoadLocal(path)->Version(), "1.2.4");

    tessel::Files::Delete(path);
    // A folder in the manifest's place makes the write fail. Nobody calls SetDirty afterwards, so
    // the later Save can only write because the failure left the manifest dirty.
    tessel::Files::MakeFolder(path + "/in the way");
    EXPECT_FALSE(manifest->SaveImmediately());
    tessel::Files::DeleteFolder(path);
    wait(10);
    manifest->Save();
    EXPECT_TRUE(tessel::Files::Exists(path));
    // Neither the failed nor the successful write may leave a temporary file behind.
    EXPECT_THAT(tessel::Files::List(ResourceConfig::ABPath()), ElementsAre("manifest"));

    tessel::Files::Delete(path);
    manifest->SetDirty();
    // The wall clock goes back by 3'600'000 ms, one hour. A wait measured by it would last an hour
    // longer, so the ten seconds must come from the clock that Advance moves.
    tessel::Clock::SetWall(tessel::Clock::WallMilliseconds() - 3'600'000); // the network brought the right time
    wait(10);
    manifest->Save();
    EXPECT_TRUE(tessel::Files::Exists(path));
}

TEST_F(ABManifestTest, ClearingTheOldLayoutSparesManifestsBeingSaved)
{
    const std::string folder = ResourceConfig::ABPath();
    // In the old layout bundles lay directly in the folder, like old.bundle, the only one to go.
    // Temporary manifests stay, as a save may be under way on another thread.
    for (const char* name :
         {"manifest", "manifest417.tmp", "manifest417.tmp.new", "streamlist", "old.bundle", "22/new.bundle"})
        tessel::Files::WriteAtomic(folder + "/" + name, "x");
    TaskManager::Instance()->StartTask(ABManifest::ClearOldCacheInThread());
    tessel::StopBackground();
    Frames(2);
    EXPECT_THAT(tessel::Files::List(folder),
                ElementsAre("22/new.bundle", "manifest", "manifest417.tmp", "manifest417.tmp.new", "streamlist"));
    // The key records that the clearing was done.
    EXPECT_TRUE(tessel::Preferences::Has(ABManifest::c_ClearedKey));
}

} // namespace
