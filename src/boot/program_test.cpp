// The program as its user meets it: what it says, and with which code it ends.
#include "engine/data/files.h"
#include "src/app/storage_config.h"
#include "tests/fixtures/game_folder.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <sys/wait.h>

using testing::AllOf, testing::HasSubstr;

namespace {

// What one finished run left behind, so that a test can check the exit code and the words
// together.
struct Outcome {
    int code;
    std::string text; // of both streams
};

// The program lies beside the tests.
Outcome Play(const std::string& options)
{
    // The link leads to the running test binary, so the program is found whatever folder the tests
    // are called from.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("nalvora").string();
    // The shell splits the options at spaces, which lets one string carry several of them, and
    // 2>&1 joins the error stream to the output in the order of writing.
    FILE* pipe = popen((program + " " + options + " 2>&1").c_str(), "r");
    std::string text;
    // Reads until the program has closed its output. Waiting for its end first could hang, as a
    // program that fills the pipe blocks until somebody reads.
    for (char buffer[4096]; size_t got = fread(buffer, 1, sizeof buffer, pipe);)
        text.append(buffer, got);
    // pclose waits for the program and gives a wait status, from which WEXITSTATUS takes the exit
    // code.
    return {WEXITSTATUS(pclose(pipe)), text};
}

// The smallest boot scene with which the client starts: AFailedStartNamesItsReason shows that
// GameMain without a TaskManager is refused.
const SourceFile kBoot{"builtin/boot.tessel",
                       R"([{"name":"Boot","components":[{"type":"TaskManager"},{"type":"GameMain"}]}])"};
// Packed by the tests that look for lines of the client's log, or need a full start, in a
// development build.
const SourceFile kSettings{"pack.json", R"({"DevelopmentBuild":true})"};

TEST(Program, WrongCallsGetOneClearLine)
{
    GameFolder phone;
    const std::string package = "--package " + phone.Package();
    // A file that exists but is no package, for the case that names /text below.
    tessel::Files::WriteAtomic(phone.Storage() + "/text", "no package");
    // Every case must end with code 2. The first four faults are found in the options alone, and
    // so is the missing --package; the last four need a look at the disk.
    for (auto& [options, message] : std::vector<std::pair<std::string, std::string>>{
             {"--fast", "there is no option --fast"},
             {"--frames", "--frames needs a value"},
             {package + " --frames -1", "--frames needs a number, not \"-1\""},
             {package + " --seconds 1x", "--seconds needs a number, not \"1x\""},
             {"", "--package"},
             {"--package " + phone.Storage() + "/missing/game", "/missing/game"},
             {"--package " + phone.Storage(), "Is a directory"},
             {"--package " + phone.Storage() + "/text", "/text"},
             {package + " --facts /nowhere/facts", "/nowhere/facts"}}) {
        const Outcome outcome = Play(options);
        EXPECT_EQ(outcome.code, 2) << options;
        EXPECT_THAT(outcome.text, HasSubstr(message));
        // Exactly one line break: neither the usage nor a log may follow the message.
        EXPECT_EQ(std::count(outcome.text.begin(), outcome.text.end(), '\n'), 1) << outcome.text;
    }
    // The default storage of that case would be /missing/storage beside the package. A wrong path
    // must not leave new folders behind.
    EXPECT_FALSE(std::filesystem::exists(phone.Storage() + "/missing"));
    EXPECT_EQ(Play("--help").code, 0);
}

TEST(Program, RunsForAWhileAndEndsCleanly)
{
    GameFolder phone({kBoot, kSettings, {"app_config.json", "{}"}});
    const Outcome outcome = Play("--speed 0 --frames 20 --package " + phone.Package());
    EXPECT_EQ(outcome.code, 0) << outcome.text;
    size_t at = 0;
    // Each search begins where the last line was found, so the lines must come in this order: the
    // start, then quitting before destruction, then the reason of the end.
    for (const char* line : {"LoadAppConfig", "Bundle ID:com.corvane.nalvora", "SDKManager Init", "NetCenter Init",
                             "GameMain OnApplicationQuit", "GameMain OnDestroy", "ended after 20 frames"}) {
        at = outcome.text.find(line, at);
        ASSERT_NE(at, std::string::npos) << line << " is missing or out of order in\n" << outcome.text;
    }
}

TEST(Program, APauseAtAnyMomentOfTheStartHarmsNothing)
{
    GameFolder phone({kBoot, kSettings, {"app_config.json", "{}"}});
    const std::string facts = phone.Storage() + "/facts.json";
    // The pause falls at four different points of the start and is lifted at 0.2. Reaching
    // "NetCenter Init" afterwards shows that the start went on and was not merely left without a
    // crash.
    for (const char* begin : {"0", "0.01", "0.02", "0.04"}) {
        tessel::Files::WriteAtomic(facts, R"({ "events": [ { "at": )" + std::string(begin) +
                                              R"(, "pause": true }, { "at": 0.2, "pause": false } ] })");
        const Outcome outcome = Play("--speed 0 --frames 60 --facts " + facts + " --package " + phone.Package());
        EXPECT_EQ(outcome.code, 0) << outcome.text;
        EXPECT_THAT(outcome.text, HasSubstr("NetCenter Init"));
    }
}

TEST(Program, AFingerThatWaitsInVainEndsItWithAPicture)
{
    GameFolder phone({kBoot, kSettings, {"app_config.json", "{}"}});
    const std::string facts = phone.Storage() + "/facts.json", picture = phone.Storage() + "/last_screen.png";
    // Nothing called "Buy" is in the scene, so the finger waits out its 2 seconds. The limit of
    // 100 seconds lies far behind that, and code 3 tells the two ends apart.
    tessel::Files::WriteAtomic(facts, R"({ "finger": [ { "tap": "Buy", "within": 2 } ] })");
    const Outcome outcome = Play("--speed 0 --seconds 100 --facts " + facts + " --package " + phone.Package());
    EXPECT_EQ(outcome.code, 3) << outcome.text;
    // No --picture was given, so the last screen has to land in the storage, and the message has
    // to say where.
    EXPECT_THAT(outcome.text, AllOf(HasSubstr("gives up at step 1 after 2 s: \"Buy\""), HasSubstr(picture)));
    EXPECT_TRUE(tessel::Files::Exists(picture));
}

TEST(Program, AStoryInWhichSomethingFailsIsAFailure)
{
    // Two buttons, of which "Look" has no callback and "Buy" calls RefreshComponent on the
    // ShowLuaComponent beside it. Buy is moved by 300, so that a tap on one does not meet the
    // other.
    const SourceFile boot{"builtin/boot.tessel",
                          R"([ { "name": "Boot", "components": [ { "type": "TaskManager" }, { "type": "GameMain" } ] },
        { "name": "Events", "components": [ { "type": "EventSystem" } ] },
        { "name": "Shop", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
            { "name": "Look", "rect": {}, "components": [ { "type": "Image" }, { "type": "Button" } ] },
            { "name": "Buy", "rect": { "AnchoredPosition": [300, 0] }, "components": [ { "type": "Image" },
                { "type": "ShowLuaComponent" },
                { "type": "Button", "OnClickCB": [ { "target": { "ref": "/Shop/Buy", "type": "ShowLuaComponent" },
                                                     "method": "RefreshComponent" } ] } ] } ] } ])"};
    GameFolder phone({boot, kSettings, {"app_config.json", "{}"}});
    const std::string facts = phone.Storage() + "/facts.json";
    // Both taps find their button and finish the story. Only the one whose callback fails turns
    // the code from 0 into 3.
    for (const auto& [aim, code] : {std::pair{"Look", 0}, {"Buy", 3}}) {
        tessel::Files::WriteAtomic(facts, R"({ "finger": [ { "tap": ")" + std::string(aim) + "\" } ] }");
        const Outcome outcome = Play("--speed 0 --story --facts " + facts + " --package " + phone.Package());
        EXPECT_EQ(outcome.code, code) << outcome.text;
    }
}

TEST(Program, AFailedStartNamesItsReason)
{
    struct Case {
        std::vector<SourceFile> sources;
        const char* message;
    };
    // In turn: no app_config.json, a GameVersion of "usa", no boot scene, and a boot scene without
    // the TaskManager.
    for (auto& [sources, message] : std::vector<Case>{
             {{kBoot}, "app_config.json"},
             {{kBoot, {"app_config.json", R"({"GameConfig":[{"Key":"GameVersion","Value":"usa"}]})"}}, "GameVersion"},
             {{{"app_config.json", "{}"}}, "boot"},
             {{{"builtin/boot.tessel", R"([{"name":"Boot","components":[{"type":"GameMain"}]}])"}}, "TaskManager"}}) {
        GameFolder phone(sources);
        const Outcome outcome = Play("--speed 0 --frames 100 --package " + phone.Package());
        // Code 1 and not 2: the options and the package could be read, and it is the client inside
        // that does not start.
        EXPECT_EQ(outcome.code, 1) << outcome.text;
        EXPECT_THAT(outcome.text, HasSubstr("the client could not start"));
        EXPECT_THAT(outcome.text, HasSubstr(message));
    }
}

} // namespace
