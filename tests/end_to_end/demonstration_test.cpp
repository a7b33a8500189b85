// What ./run plays, on a phone of its own: movie, sign-in, zone, notice, update, screen, tapped button, call to the
// server, list, 3D view. The servers have a bad moment.
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "src/net/message/net_message_factory.h"
#include "tests/end_to_end/program.h"
#include "tests/fixtures/launch_sources.h"
#include "tools/publisher/publisher.h"

using testing::AllOf, testing::AnyOf, testing::ContainsRegex, testing::HasSubstr, testing::Not;

namespace {

// The demo content with two changes: it names the port of the publisher that the test runs, and it
// has one more file, which is not necessary for the start.
std::vector<SourceFile> Demonstration(uint16_t versionPort)
{
    std::vector<SourceFile> sources = LoginSources(Content::ReadFolder(ContentPath("demo")));
    // In app_config.json the four characters 8111 give way to the port, however many digits that
    // has. In pack.json the new entry goes in right after the 12 characters of "Entries": [, which
    // makes it the first; its trailing comma joins it to the entries that follow.
    for (SourceFile& source : sources)
        if (const size_t at = source.m_Bytes.find("8111");
            source.m_Path == "app_config.json" && at != std::string::npos)
            source.m_Bytes.replace(at, 4, std::to_string(versionPort));
        else if (const size_t rules = source.m_Bytes.find("\"Entries\": [");
                 source.m_Path == "pack.json" && rules != std::string::npos)
            source.m_Bytes.insert(rules + 12, R"({ "Name": "later", "Place": "Server", "Necessary": false }, )");
    // The file for the entry inserted above.
    sources.push_back({"files/later", "comes while the game runs"});
    return sources;
}

// That of ./run without its pictures, by a patient player who also taps "Try again", should it be there.
std::string Story(const std::string& records)
{
    // The dereferences require phone.json to be there, to parse, and to hold a list named
    // "finger".
    tessel::Map facts = *tessel::Json::Parse(*tessel::Files::Read(ContentPath("phone.json")))->As<tessel::Map>();
    tessel::List& steps = *facts["finger"].As<tessel::List>();
    // Each step is rebuilt without its "picture", and a "records" entry is pointed at the file
    // that the test reads afterwards.
    for (tessel::Value& written : steps) {
        tessel::Map step;
        for (const auto& [name, value] : written.As<tessel::Map>()->Entries())
            if (name != "picture")
                step[name] = name == "records" ? records : value;
        // Replaces the limit of the step, if it has one, so that a slow machine does not end the
        // story early.
        step["within"] = 300;
        written = step;
    }
    // Added after the loop, so it gets no "within".
    steps.push_back(*tessel::Json::Parse(R"({ "whenever": "RightButton" })"));
    return tessel::Json::Write(facts);
}

TEST(Demonstration, ReachesTheServerAfterATroubledUpdate)
{
    BaseUtil::MessageRegister::RegisterEvents();
    GameFolder phone;
    // Comes before the sources, because its port is written into them.
    Publisher publisher(phone.Server());
    const auto sources = Demonstration(publisher.VersionPort());
    // The same sources are installed and published.
    phone.Install(sources);
    phone.Publish(sources);
    publisher.SetZones({{"North"}, {"South", true}});
    ::setenv("QOVATesselAdapter_SCRIPT", ContentPath("sdk_new_phone.json").c_str(), 1);
    // demo_ui breaks off after 100 bytes until the fault is taken back below, while "later" fails
    // with status 503 just once.
    publisher.Content().SetFault("demo_ui", {.m_CutAfter = 100});
    publisher.Content().SetFault("later", {.m_Status = 503, .m_Times = 1});

    const std::string facts = phone.Server() + "/facts.json", records = phone.Server() + "/frame.txt";
    // Written before the program starts, as it gets the path of this file when it is launched.
    ASSERT_TRUE(tessel::Files::WriteAtomic(facts, Story(records)));

    std::optional<Program> program(std::in_place, phone, facts);
    ASSERT_TRUE(program->Prints("OnNotice,  NecessaryResDownloadError", 60'000)) << program->m_Text;
    // Prints has returned with the download error, so a greeting in the text by now would mean
    // that the scripts ran on incomplete files.
    EXPECT_EQ(program->m_Text.find("Hello!"), std::string::npos) << "the scripts started without their files";
    // With the fault gone, the tap on "RightButton" that Story added can make the next attempt
    // succeed.
    publisher.Content().SetFault("demo_ui", {});
    EXPECT_TRUE(program->Prints("Welcome to South, wanderer-4711!", 60'000)) << program->m_Text;
    EXPECT_TRUE(program->Prints("the server says: Welcome to the camp!", 60'000)) << program->m_Text;
    EXPECT_TRUE(program->Prints("热更系统全部完成", 60'000)) << program->m_Text; // the box was above the game's screen
    EXPECT_THAT(program->m_Text, AllOf(HasSubstr("one fire was still burning"), HasSubstr("ShowSelectZone")));
    EXPECT_TRUE(program->Prints("the player follows the link to map", 60'000)) << program->m_Text;
    EXPECT_TRUE(program->Prints("the ranking is flung", 60'000)) << program->m_Text;
    EXPECT_TRUE(program->Prints("the hero is blessed", 60'000)) << program->m_Text;
    EXPECT_TRUE(program->Prints("the hero leaves the stage", 60'000)) << program->m_Text;
    EXPECT_THAT(program->m_Text, HasSubstr("[Audio] plays ui_common"));
    // The hero glows, and his sun draws its shadow map for the camera of his view alone.
    EXPECT_THAT(tessel::Files::Read(records).value_or(""), AllOf(HasSubstr("_Glow"), ContainsRegex("ShadowMap Sun"),
                                                                 Not(ContainsRegex("ShadowMap Sun.*ShadowMap Sun"))));
    EXPECT_TRUE(program->Quits()) << program->m_Text;
    EXPECT_THAT(program->m_Text, AllOf(HasSubstr("Goodbye after"), Not(HasSubstr("Release Resource"))));

    ::setenv("QOVATesselAdapter_SCRIPT", ContentPath("sdk.json").c_str(), 1);
    // emplace destroys the first program before it starts the second, so the two never share the
    // phone's folder. The storage stays, and with it what the first run saved.
    program.emplace(phone, facts); // the next day
    EXPECT_TRUE(program->Prints("Welcome to South, wanderer-4711!", 60'000)) << program->m_Text;
    // The greeting names South again although no zone selection was shown: the choice of the first
    // run was kept.
    EXPECT_THAT(program->m_Text, Not(AnyOf(HasSubstr("PlayOP"), HasSubstr("ShowSelectZone"))));
}

} // namespace
