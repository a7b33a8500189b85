/*
 * Drives the core as the game would and checks it from three sides: what the scripts heard, which
 * calls the native library got, and what was logged. The CoreTest cases take one situation each,
 * from a plain start to the dispatcher's order. NativeThreadsTest adds answers from eight threads
 * while the runtime is restarted or closed. TakeHeard hands over its record and empties it, so a
 * step is judged by what came since the last take.
 */
#include "src/gamenative/runtime/qova_game_native.h"

#include "engine/ui/font.h"
#include "src/gamenative/game_native_test_base.h"
#include "src/gamenative/runtime/json_body.h"
#include "src/gamenative/runtime/loom.h"
#include "src/gamenative/runtime/qovagn_logger.h"

namespace {

using API = QOVAGameNativeAPI;
using testing::ElementsAre, testing::HasSubstr, testing::Not;
using CoreTest = GameNativeTest;

// Init alone must account for the first two lines heard and for the calls up to step 1; the frame
// path is asked for after both callbacks are set and before that report.
TEST_F(CoreTest, StartsInOrderAndReportsEachStep)
{
    EXPECT_EQ(Init(), 0);
    EXPECT_EQ(API::SetUserData({.os = 5}), 0);
    EXPECT_EQ(API::Start(), 0);
    EXPECT_THAT(tessel::Split(TakeHeard(), '\n'), ElementsAre("engine Tessel", "host https://panels.example false",
                                                              HasSubstr(R"("os":5)"), "start Shop"));
    EXPECT_EQ(TakeTrace(), R"(GameNative_Init(state=pointer)
GameNative_SetPostCallback(callback=pointer)
GameNative_SetDownloadCallback(callback=pointer)
GameNative_GetFramePath(callback=pointer)
GameNative_ReportGameNativeSDKEvent(step=1, step_name="game_native_sdk_initialised", result=true, error_code=0, error_msg="")
GameNative_ReportGameNativeSDKEvent(step=2, step_name="game_native_user_data_set", result=true, error_code=0, error_msg="")
GameNative_ReportGameNativeSDKEvent(step=3, step_name="game_native_sdk_started", result=true, error_code=0, error_msg="")
)");
}

TEST_F(CoreTest, WithoutAMachineEverythingAnswersItsCode)
{
    // Refused for the empty activity name: 4 is INVALID_ARGS, and the object must not have been
    // made yet.
    EXPECT_EQ(API::Init("host", false, ""), 4);
    EXPECT_FALSE(tessel::Scenes::Find("QOVA_GameNativeObject"));
    EXPECT_EQ(API::SetUserData({}), 1);
    EXPECT_EQ(API::Start(), 1);
    EXPECT_EQ(API::CmdToGameNative("{}"), -1);
    QOVAGameNative::CallGame("a", "b");
    QOVAGameNative::ExecuteLuaCallback("1", 0, "", "Caller");
    const std::string trace = TakeTrace();
    for (const char* report :
         {"SetUserData error, s_lua is null", "Start error, s_lua is null", "main Lua state is null",
          "call game call back havn't been set.", "GameNativeSDK not exists !!!"})
        EXPECT_THAT(trace, HasSubstr(report));
    // A blank host answers 3, UPDATEHOST_ERROR, but by then the machine is up, so Start succeeds.
    EXPECT_EQ(API::Init(" \t", false, "Shop"), 3);
    EXPECT_EQ(API::Start(), 0);
}

TEST_F(CoreTest, AFontThatNobodyRegisteredIsNamed)
{
    Init();
    tessel::ShowTemplate(R"({ "name": "Price", "rect": {}, "components": [ { "type": "Text", "Text": "5" },
                                                                   { "type": "TextManager", "fontName": "Latto" } ] })");
    EXPECT_THAT(m_Errors, HasSubstr(R"(stays invisible: the game has registered no font "Latto")"));
}

TEST_F(CoreTest, AFontThatTheGameHasUnloadedLeavesNoTextInvisible)
{
    // The second round adds a new font under a name whose first font is destroyed: the dead entry
    // must be filled again, or GetFont would give the built-in font instead of `font`.
    for (int loads = 0; loads < 2; ++loads) {
        auto* font = new tessel::Font;
        font->SetName("Lato");
        API::AddFont(font);
        EXPECT_EQ(QOVAGameNative::GetFont("Lato"), font);
        tessel::DestroyNow(font);
        EXPECT_TRUE(QOVAGameNative::GetFont("Lato"));
    }
}

TEST_F(CoreTest, ScriptsThatFailOrLackTheirFunctionsStopNothing)
{
    Init();
    // An error inside Start is logged with its stack and still answers 0; with GameNativeConfig
    // gone, UpdateHost answers 0 and logs no error.
    Run("function GameNativeSDK.Start() error('broken') end GameNativeConfig = nil");
    EXPECT_EQ(API::Start(), 0);
    EXPECT_THAT(std::exchange(m_Errors, ""), HasSubstr("broken\nstack traceback:"));
    EXPECT_EQ(QOVAGameNative::UpdateHost("host", true), 0);
    EXPECT_EQ(m_Errors, "");

    // Now the names exist but cannot be called. The methods differ: Start answers 1, UpdateHost 3,
    // SetUserData throws.
    Run("GameNativeSDK = { Start = 1, SetUserData = {}, OnSDKEvent = 'x' } GameNativeConfig = { UpdateHost = true }");
    EXPECT_EQ(API::Start(), 1);
    EXPECT_EQ(QOVAGameNative::UpdateHost("host", true), 3);
    EXPECT_THROW(API::SetUserData({}), std::runtime_error);
    QOVAGameNative::ExecuteLuaCallback("1", 0, "", "Caller");
    const std::string trace = TakeTrace();
    for (const char* report : {"QOVAGameNative::Start", R"(extra_json="extra")", "OnSDKEvent not exists !!!"})
        EXPECT_THAT(trace, HasSubstr(report));
}

TEST_F(CoreTest, AMissingFrameIsLoggedAndALaterStartFindsOne)
{
    m_Phone.Install({});
    EXPECT_EQ(Init(), 0);
    EXPECT_THAT(m_Errors, HasSubstr("[GameNative]: 没有找到Lua文件： GameNativeMain"));
    m_Phone.Install({kListeningFrame});
    Init();
    EXPECT_THAT(TakeHeard(), HasSubstr("engine Tessel"));
}

TEST_F(CoreTest, CommandsAreExactAndNoValueBreaksOne)
{
    Init();
    TakeHeard();
    API::ShareResult("link", "shop", false);
    API::UpdatePlayerLevel(12);
    API::InformGameEvent("won", R"({\"stars\":3})");
    API::IsPopPanelAllowedResult("shop", true, "sale");
    // Unescaped, this task name would close its field and add a second `type`.
    API::NotifyGameTaskCompleted(R"(a", "type":"Open)", "");
    EXPECT_EQ(TakeHeard(), R"(command {"type":"ShareResult", "content":"fail", "module":"shop", "shareType":"link"}
command {"type":"UpdatePlayerLevel", "content":"12"}
command {"type":"InformGameEvent", "content":"won", "extend":"{\"stars\":3}"}
command {"type":"IsPopPanelAllowedResult", "content":"1","module":"shop","activityClassification":"sale"}
command {"type":"NotifyGameTaskCompleted", "content":"a\", \"type\":\"Open", "extend":""})");
    EXPECT_EQ(JsonBody("\"//"), "\\\"//");
    // A newline becomes \n and lone backslashes are doubled, also the last one, which would
    // otherwise escape the closing quote.
    EXPECT_EQ(JsonBody("C:\\x\n\\"), R"(C:\\x\n\\)");
}

TEST(GameNativeLog, MasksSecretsAndNothingElse)
{
    // The pairs cover a quote inside a value, a bare number, an empty value that stays empty, JSON
    // nested in a string, a whole list, a URL parameter that ends at &, and a text cut off in its
    // value. The word token as a value or in prose stays.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"payToken" : "a\"b", "n":1,"pwd":12,"token":""})", R"({"payToken" : "***", "n":1,"pwd":***,"token":""})"},
        {R"({"x":"{\"password\":\"a\\\"b\\\\\",\"n\":1}"})", R"({"x":"{\"password\":\"***\",\"n\":1}"})"},
        {R"({"tokens":["a","b"],"n":1})", R"({"tokens":***,"n":1})"},
        {"https://a/b?access_token=abc&x=1", "https://a/b?access_token=***&x=1"},
        {R"({"content":"token","verify_code":"cut of)", R"({"content":"token","verify_code":"***)"},
        {"no token", "no token"}};
    for (const auto& [text, masked] : cases)
        EXPECT_EQ(QOVAGNLogger::Masked(text), masked);
}

TEST_F(CoreTest, NoSecretOfACommandEventOrAnswerReachesTheLog)
{
    Script(
        kRuntime,
        R"({ "GameNative_Init": { "answers": [ { "json": { "seq_id": "1", "text": { "token": "hunter2" } } } ] } })");
    Init();
    // The scripts must get the secret whole; masking concerns the log alone.
    ASSERT_TRUE(FramesUntil([] { return TakeHeard().find("hunter2") != std::string::npos; }));
    Frames(1); // what the native thread has logged in the middle of that frame is told in the next
    API::CmdToGameNative(R"({"password":"hunter2"})");
    QOVAGameNative::CallGame("a", R"({"token":"hunter2"})");
    // Shows that the answer was logged at all; otherwise the check below would pass on an empty
    // log.
    EXPECT_THAT(m_Log, HasSubstr(R"(OnPostCallback code = 0, seq_id = 1, resp = {"token":"***"})"));
    EXPECT_THAT(m_Log, Not(HasSubstr("hunter2")));
}

TEST_F(CoreTest, RestartsThreeTimesBetweenCloses)
{
    for (int life = 0; life < 2; ++life) {
        Init();
        API::SetUserData({.openId = "ada"});
        // The first three pass and replay host, user and start from the cache; the fourth is
        // refused, so nothing is heard. Close resets the count, so the second life gets three
        // again.
        for (int restart = 1; restart <= 4; ++restart) {
            Run("heard = {} GN.RestartLuaVM()");
            Frames(1);
            const std::string heard = TakeHeard();
            if (restart <= 3)
                EXPECT_THAT(tessel::Split(heard, '\n'),
                            ElementsAre("engine Tessel", "host https://panels.example false",
                                        HasSubstr(R"("openId":"ada")"), "start Shop"));
            else
                EXPECT_EQ(heard, "");
        }
        EXPECT_EQ(std::exchange(m_Errors, ""),
                  "[GameNative]: ----------RestartLuaVM reached GAME_NATIVE_MAX_RESTART\n");
        API::Close();
    }
}

TEST_F(CoreTest, TheDispatcherKeepsOrderDelaysAndSurvivesFailuresButNotAClose)
{
    Init();
    std::string done;
    // Still pending after 29 frames and done at the 30th: at 60 frames a second, 29 would make
    // about 0.483 s and 30 would make 0.5 s.
    Loom::QueueOnMainThread([&] { done += "late "; }, 0.49f);
    Loom::QueueOnMainThread([] { throw std::runtime_error("broken"); });
    Loom::QueueOnMainThread([&] {
        Loom::QueueOnMainThread([&] { done += "next "; });
        done += "first ";
    });
    Frames(1);
    EXPECT_EQ(done, "first ");
    Frames(28);
    EXPECT_EQ(done, "first next ");
    Frames(1);
    EXPECT_EQ(std::exchange(done, ""), "first next late ");

    // The close drops the rest of its own batch, and what is queued while closed does not come
    // back with the next Init.
    Loom::QueueOnMainThread(API::Close);
    Loom::QueueOnMainThread([&] { done += "same batch"; });
    Frames(1);
    Loom::QueueOnMainThread([&] { done += "while closed"; });
    Init();
    Frames(2);
    EXPECT_EQ(done, "");
}

// Has 8 threads give 150 answers each, 1200 in all. An answer carries its thread as seq_id and its
// number as code; the core hands both to OnSDKEvent, which sends them back through CallGame to the
// handler in Listen.
class NativeThreadsTest : public GameNativeTest {
protected:
    static constexpr int kThreads = 8, kAnswers = 150;

    NativeThreadsTest()
        : GameNativeTest({{kListeningFrame.m_Path, R"(GameNativeSDK = { OnSDKEvent = function(thread, number)
                                                          QOVAGameNative.CallGame(thread, tostring(number)) end })"}})
    {
        std::string threads;
        for (int thread = 0; thread < kThreads; ++thread) {
            std::string series;
            for (int number = 0; number < kAnswers; ++number)
                series += tessel::Format(R"({0}{{ "seq_id": "{1}", "code": {2} }})", number ? "," : "", thread, number);
            threads += tessel::Format(R"({0}{{ "after": 1, "method": {1}, "series": [{2}] }})", thread ? "," : "",
                                      1 + thread % 2, series);
        }
        Listen();
        Script(kRuntime, R"({ "GameNative_ReportGameNativeSDKError": { "answers": [)" + threads + "] } }");
        QOVAGameNative::ReportGameNativeSDKError("Go", 0, "go");
    }
    void Listen()
    {
        Init();
        API::SetEventDelegate([this](const std::string& thread, const std::string& number) {
            // Numbers of a thread must rise, so a repeated or overtaken answer fails here; gaps
            // pass, as a close may drop some. The initial -1 lets number 0 through.
            EXPECT_GT(std::stoi(number), std::exchange(m_Last[std::stoi(thread)], std::stoi(number)));
            ++m_Count;
        });
    }

    std::vector<int> m_Last = std::vector<int>(kThreads, -1);
    int m_Count = 0;
};

TEST_F(NativeThreadsTest, AllAnswersArriveOnceAndInOrderAcrossRestarts)
{
    for (int restart = 0; restart < 3; ++restart) {
        // The restarts fall amid the stream, after more than 0, 100 and 200 answers. Three is the
        // limit without a close.
        ASSERT_TRUE(FramesUntil([&] { return m_Count > restart * 100; }));
        QOVAGameNative::RestartLuaVM();
        Frames(1);
    }
    EXPECT_TRUE(FramesUntil([&] { return m_Count == kThreads * kAnswers; }));
    EXPECT_EQ(m_Errors, "");
}

TEST_F(NativeThreadsTest, ACloseDropsWhatWaitsAndRepeatsNothing)
{
    ASSERT_TRUE(FramesUntil([&] { return m_Count > 0; }));
    for (int close = 0; close < 5; ++close) {
        API::Close();
        const int before = m_Count;
        Frames(2);
        EXPECT_EQ(m_Count, before);
        EXPECT_FALSE(tessel::Scenes::Find("QOVA_GameNativeObject"));
        Listen();
        Frames(1);
    }
    // Until the threads are through: each answer is logged, also one that is dropped.
    EXPECT_TRUE(FramesUntil([&] {
        int logged = 0;
        for (size_t at = 0; (at = m_Log.find("Callback code = ", at)) != m_Log.npos; ++at)
            ++logged;
        // HandToScripts logs before it queues, so dropped answers count too and the total must be
        // 1200.
        return logged == kThreads * kAnswers;
    }));
    EXPECT_EQ(m_Errors, "");
}

} // namespace
