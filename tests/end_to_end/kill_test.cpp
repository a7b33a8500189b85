// The client as a program, killed at any moment of its hot update: it always ends up with the same files, and a zip
// that was there is never fetched again.
#include "engine/data/files.h"
#include "src/app/storage_config.h"
#include "src/net/message/net_message_factory.h"
#include "tests/end_to_end/program.h"
#include "tools/publisher/publisher.h"

#include <random>

namespace {

using tessel::Files;

// The same seed gives the same bytes, so installed, published and expected contents can be made
// apart and still agree. Random bytes hardly shrink in a zip, which keeps the downloads long
// enough to be interrupted.
std::string Bytes(size_t size, int seed)
{
    std::mt19937 random{unsigned(seed)};
    std::string bytes(size, '\0');
    for (char& byte : bytes)
        byte = char(random());
    return bytes;
}

// The files "one" and "two" have seeds that do not depend on the version, so they are equal in
// both. "now" and "later" use the given seed, so going from 1000 to 2000 changes every one of
// them.
std::vector<SourceFile> Sources(const std::string& version, int seed, uint16_t port)
{
    std::vector<SourceFile> sources{
        {"builtin/boot.tessel", R"([{"name":"Boot","components":[{"type":"TaskManager"},{"type":"GameMain"}]}])"},
        {"app_config.json",
         R"({"BulletinConfig":[{"name":"here","ip":"127.0.0.1","port":)" + std::to_string(port) + R"(}],
            "GameConfig":[{"Key":"GameVersion","Value":"qova"},{"Key":"TMPLoginSwitch","Value":"false"}]})"},
        {"pack.json", R"({"DevelopmentBuild": true, "ResVersion": ")" + version + R"(", "Entries": [
            {"Name": "one*", "Place": "Zips", "Zip": "one", "Necessary": false}, {"Name": "two*", "Place": "Zips", "Zip": "two", "Necessary": false},
            {"Name": "later*", "Necessary": false}]})"}};
    for (int i = 0; i < 12; ++i) {
        sources.push_back({"files/one" + std::to_string(i), Bytes(60'000, i)});
        sources.push_back({"files/two" + std::to_string(i), Bytes(40'000, 100 + i)});
        sources.push_back({"files/now" + std::to_string(i), Bytes(20'000, seed + i)});
        sources.push_back({"files/later" + std::to_string(i), Bytes(20'000, seed + 100 + i)});
    }
    return sources;
}

TEST(Killed, EndsWithTheSameFilesAndNoZipTwice)
{
    BaseUtil::MessageRegister::RegisterEvents();
    GameFolder phone;
    Publisher publisher(phone.Server());
    phone.Install(Sources("1.0.0", 1000, publisher.VersionPort()));
    const auto newest = Sources("1.0.1", 2000, publisher.VersionPort());
    phone.Publish(newest);
    // The 48 files hold 1,680,000 bytes, which take about 4.2 seconds at this rate if they come
    // one after another.
    publisher.Content().SetFault("", {.m_BytesPerSecond = 400'000}); // so that the moments fall into all phases

    const std::string files = phone.Storage() + "/files/K4V_Mobile/abs/",
                      zips = phone.Storage() + "/files/K4V_Mobile/hotupdate/";
    std::map<std::string, std::string> expected; // content by name
    // "files/one3" is expected under the name "one3"; the configuration files are not compared.
    for (const SourceFile& source : newest)
        if (source.m_Path.starts_with("files/"))
            expected[source.m_Path.substr(6)] = source.m_Bytes;
    const char* over = "热更系统全部完成";
    // A fixed seed repeats the same series of waiting times in each execution of the test.
    std::mt19937 random(7);
    int duration = 60'000; // milliseconds of the quickest whole run: a slow first one would let most others end
    int kills = 0, whole = 0;
    bool isNewPhone = true;
    // Goes on until there were 20 kills and two complete updates, one before the kills and at
    // least one after them.
    while (kills < 20 || whole < 2) {
        std::set<std::string> finished; // zips that are there
        // Zips are compared from the '@' on, so what stands before it in the folder or in the
        // served path plays no part.
        for (const std::string& name : Files::List(zips))
            if (name.ends_with(".zip"))
                finished.insert(name.substr(name.find('@')));
        // Drops the record of the previous run, so that the check below sees only what this one
        // fetched.
        publisher.Content().TakeServed();
        const auto begin = std::chrono::steady_clock::now();
        std::optional<Program> program(std::in_place, phone);
        // The first run must end, to measure the duration. After it runs get a random time until
        // 20 were killed, and from then on they have the full minute again.
        const bool mayEnd = kills >= 20 || whole == 0;
        const bool ended = program->Prints(over, mayEnd ? 60'000 : int(random() % unsigned(duration)));
        const auto took = std::chrono::steady_clock::now() - begin;
        // A run with a random limit may end or not; one that had the full minute must have ended.
        ASSERT_TRUE(ended || !mayEnd) << program->m_Text;
        program.reset(); // a living one would save its manifest into the folder of the next phone
        for (const auto& served : publisher.Content().TakeServed())
            EXPECT_FALSE(served.m_Path.ends_with(".zip") &&
                         finished.contains(served.m_Path.substr(served.m_Path.find('@'))))
                << served.m_Path << " was there";
        // exchange answers whether this run began on an empty phone, and notes that the next one
        // does if this one ended. Only whole runs from an empty phone count, as one that resumes
        // is shorter. A first run of 5,200 ms lowers the limit from 60,000, and later kills fall
        // between 0 and 5,199 ms.
        if (std::exchange(isNewPhone, ended) && ended)
            duration = std::min(duration, int(took / std::chrono::milliseconds(1)));
        if (!ended) {
            ++kills;
            continue;
        }
        ++whole;
        std::map<std::string, std::string> found;
        // A stored name has a part before the '@' that the sources do not know; only the rest is
        // compared.
        for (const std::string& name : Files::List(files))
            if (const size_t at = name.find('@'); at != name.npos)
                found[name.substr(at + 1)] = *Files::Read(files + name);
        // EXPECT_TRUE instead of EXPECT_EQ keeps the binary contents out of the failure message.
        EXPECT_TRUE(found == expected) << found.size() << " of " << expected.size() << " files after " << kills
                                       << " kills";
        EXPECT_THAT(Files::List(zips), testing::IsEmpty());
        // The next run starts as on a new phone, which isNewPhone relies on.
        ASSERT_TRUE(Files::DeleteFolder(phone.Storage()));
    }
}

// With one version on both sides no merge sweeps the download folder.
TEST(Killed, WhileItUnzipsLeavesNoTemporaryFileForGood)
{
    BaseUtil::MessageRegister::RegisterEvents();
    GameFolder phone;
    Publisher publisher(phone.Server());
    auto sources = Sources("1.0.0", 1000, publisher.VersionPort());
    // The name falls under "one*", so it goes into the first zip. Its 16,777,216 equal bytes pack
    // small but take time to write out, which widens the moment in which the temporary file can be
    // seen.
    sources.push_back({"files/one_long", std::string(16 << 20, 'x')});
    phone.Install(sources);
    phone.Publish(sources);
    const auto temporaries = [&] {
        std::vector<std::string> names = Files::List(phone.Storage() + "/files/K4V_Mobile/abs");
        // The dot at the end matters: the finished file ends in "@one_long" and is dropped from
        // the list, while a name that goes on after the dot is a temporary one.
        std::erase_if(names, [](const std::string& name) { return name.find("@one_long.") == name.npos; });
        return names;
    };
    const char* over = "热更系统全部完成";
    for (int tries = 0; temporaries().empty(); ++tries) { // on a busy machine the moment may pass unseen
        ASSERT_LT(tries, 20);
        // Each try needs an empty storage, or the long file would already be unpacked.
        Files::DeleteFolder(phone.Storage());
        Program program(phone);
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        // Looks at the folder about every 2 ms. If the update completes unseen, the loop ends and
        // the next try begins; if a temporary file shows up, the program is killed at the end of
        // this block and leaves it behind.
        while (temporaries().empty() && !program.Prints(over, 2))
            ASSERT_LT(std::chrono::steady_clock::now(), end) << program.m_Text;
    }
    // Runs on the storage with the leftover, and has to complete the update and remove it.
    Program program(phone);
    ASSERT_TRUE(program.Prints(over, 60'000)) << program.m_Text;
    EXPECT_THAT(temporaries(), testing::IsEmpty());
}

} // namespace
