/*
 * The fixture of the soak tests: it starts the client, plays a round again and again, and compares
 * a census before with one after. The constructor lays the test content over the game's, and SetUp
 * signs in and then begins to listen for errors. ExpectNothingStays drives PlayRound, which brings
 * the client back to rest after each round and fails on any logged fault. The other helpers are
 * what the rounds are made of: they run scripts in either machine, move the pointer, and check
 * what was drawn or heard. The test bench's own records are dropped before each count, as they lie
 * on the measured heap.
 */
#include "tests/soak/soak_test_base.h"

#include "engine/audio/media_log.h"
#include "engine/core/main_thread.h"
#include "engine/render/render_log.h"
#include "engine/scene/frame.h"
#include "engine/testing/run_script.h"
#include "engine/ui/font.h"
#include "src/base/log/progress_line.h"
#include "src/gamenative/orrinvale.h"
#include "src/gamenative/scripts/lua_state_manager.h"
#include "src/luahost/script_manager.h"
#include "src/render/quality/lod_manager.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"
#include "src/ui/core/ui_view.h"

#include <cstdlib>

using namespace tessel;

namespace {

// The default count, and also the border: more rounds than this make a long run, with the full
// warm-up and the heaps compared as well.
constexpr int kFewRounds = 2;
// However few are counted. The frame sweeps its lists only now and then, and they reach their largest size when the
// most rounds fall between two sweeps.
constexpr int kWarmUpRounds = 110;
constexpr int kRichest = 0, kMiddle = 1, kPoorest = 2; // quality levels

// What the client says at level Error though all is well. The last: a trial has ended what a clip shows.
constexpr const char* kNoFaults[] = {"AnimValue:",
                                     "OnNoticeNotUseWifi",
                                     "UI3DManager.OnInit",
                                     "ScriptManager.DestroyLuaState",
                                     "Load null shader ,try shader.find",
                                     "事件目标物体为空"};

// An excuse applies wherever its text stands in the entry, and to exceptions as well as errors.
bool IsFault(const LogEntry& entry)
{
    const auto isIn = [&](const char* part) { return entry.m_Text.find(part) != std::string::npos; };
    return (entry.m_Kind == LogKind::Error || entry.m_Kind == LogKind::Exception) &&
           std::ranges::none_of(kNoFaults, isIn);
}

// Hands the game's log errors on to the engine's log, where the fixture's listener collects them.
// Being a plain function, it can be removed again by its name.
void AsEngineError(std::string_view line)
{
    if (!ProgressLine::IsBeingWritten())
        Log::Error(std::string(line));
}

// UIView remembers the latest 256: until then that looks like a leak.
void FillTheNamesOfEndedViews()
{
    for (int count = 0; count < 256; ++count)
        Destroy((new SceneObject("EndedView(Clone)"))->Add<UIView>()->GetOwner());
}

// Goes in as an event, the way the platform's own would, and takes effect in the next frame; hence
// the frame before the check.
void SetPaused(bool paused)
{
    const std::string event = paused ? R"({ "pause": true, "focus": false })" : R"({ "pause": false, "focus": true })";
    ASSERT_EQ(Facts::Apply(*Json::Parse(R"({ "events": [ )" + event + " ] }")), "");
    Engine::RunFrame();
    ASSERT_EQ(Frame::IsPaused(), paused);
}

} // namespace

// The listener is only prepared here and not yet added, so the start of the client is not judged
// by it.
Soak::Soak()
    : m_OnError([this](const LogEntry& entry) {
          if (IsFault(entry))
              m_Errors += entry.m_Text + "\n";
      })
{
    for (const std::string folder : {"lua", "bundles"})
        for (const SourceFile& file : Content::ReadFolder(ContentPath("demo/" + folder), folder))
            m_Changes[file.m_Path] = file.m_Bytes;
    // Read last: a file with the same path as one of the demonstration's replaces it.
    for (const SourceFile& file : Content::ReadFolder(ContentPath("soak")))
        m_Changes[file.m_Path] = file.m_Bytes;
}

// The logs and switches are static and outlive the fixture. A listener left behind would write
// into an m_Errors that no longer exists.
Soak::~Soak()
{
    BaseUtil::LogHelper::LogError.Remove(AsEngineError);
    tessel::Log::s_OnEntry.Remove(m_OnError);
    ResourceConfig::s_Profiler = false;
    ResourceConfig::s_SpeedStatistics = true;
}

void Soak::SetUp()
{
    ASSERT_NO_FATAL_FAILURE(StartSignedIn());
    Tap("StartGameBtn");
    ASSERT_TRUE(Until([] { return Find("Greet"); }, 1));
    Run(R"(require("screens").close() require "soak")");
    LODManager::Instance()->SetLODLevel(kRichest);
    Frames(3);
    ResourceConfig::s_Profiler = true;         // it lists the load handles
    ResourceConfig::s_SpeedStatistics = false; // they keep the time of every load
    FillTheNamesOfEndedViews();
    ForgetRecords();
    // Added last, so that only errors from the rounds count and not those from the start and the
    // signing in.
    BaseUtil::LogHelper::LogError.Add(AsEngineError);
    tessel::Log::s_OnEntry.Add(m_OnError);
}

int Soak::Rounds()
{
    const char* rounds = std::getenv("NALVORA_SOAK_ROUNDS");
    return rounds ? std::max(1, std::atoi(rounds)) : kFewRounds;
}

// Warms up, counts, plays the rounds, then counts again until nothing is left over or 10 seconds
// have passed. Heap sizes are compared in long runs only, since after two warm-up rounds they have
// not yet settled.
void Soak::ExpectNothingStays(const std::function<void()>& round, int rounds)
{
    const bool isLong = Rounds() > kFewRounds;
    const auto play = [&](int count) {
        // The round's number is a member because the trace and the final message read it. It
        // starts at 0 for the warm-up and again for the counted rounds.
        for (m_Round = 0; m_Round < count && !HasFailure(); ++m_Round)
            PlayRound(round);
    };
    play(isLong ? kWarmUpRounds : 2);
    const Census before = SettledCensus();
    play(rounds);

    // What other threads still have in hand is no leak: they get their time.
    std::string stays;
    // Real time, unlike the frames' made-up seconds, because other threads run by the real clock.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    do {
        const Census after = SettledCensus();
        stays = after.ThingsBeyond(before) + (isLong ? after.BytesBeyond(before, kSlackBytes) : "");
    } while (!stays.empty() && !HasFailure() && std::chrono::steady_clock::now() < end);
    EXPECT_EQ(stays, "") << "after " << m_Round << " rounds";
}

// After the round itself, quality goes back to the richest level and both machines collect, and
// two frames let the client finish its work. The errors are checked only then, so those raised
// while cleaning up count as well.
void Soak::PlayRound(const std::function<void()>& round)
{
    SCOPED_TRACE("round " + std::to_string(m_Round));
    round();
    if (LODManager::Instance()->GetLODLevel() != kRichest)
        LODManager::Instance()->SetLODLevel(kRichest);
    // Else the machines' tables of objects grow with the garbage that they happen to hold, for hundreds of rounds.
    Run("collectgarbage()");
    if (LuaStateManager::IsInitialized())
        RunInPanels("collectgarbage()");
    Frames(2);
    EXPECT_EQ(m_Errors, "");
    ForgetRecords();
}

Census Soak::SettledCensus()
{
    Run("collectgarbage()");
    // 50 frames of 0.25 seconds make 12.5 seconds of the engine's time, though they take far less
    // of ours.
    for (int frame = 0; frame < 50; ++frame) // longer than idle textures and cue sheets are kept
        Engine::RunFrame(0.25f);
    ForgetRecords();
    return Census::Take();
}

// The test bench's own, which would pass for a leak.
void Soak::ForgetRecords()
{
    MediaLog::Take();
    Calls();
    // Swapping with an empty string gives the memory back; clear() may keep it, and the census
    // would count it.
    for (std::string* text : {&m_Log, &m_WholeLog, &m_AllCalls})
        std::string().swap(*text);
}

// Acts only in the rounds chosen for it; in the others the call returns at once. The pause holds
// for one frame of 5 seconds, as when a player has been away.
void Soak::Interrupt()
{
    if (!IsInterruptedRound())
        return;
    SetPaused(true);
    Engine::RunFrame(5);
    SetPaused(false);
    // Starting from the richest level, this order makes each step a real change: all the way down,
    // all the way up, then down to the middle. PlayRound restores the richest.
    for (int level : {kPoorest, kRichest, kMiddle}) {
        LODManager::Instance()->SetLODLevel(level);
        Frames(2);
        ASSERT_EQ(LODManager::Instance()->GetLODLevel(), level);
    }
}

void Soak::Run(const std::string& code)
{
    RunScript(*ScriptManager::Instance()->GetLuaState(), code);
}

void Soak::RunInPanels(const std::string& code)
{
    // The added "return true" is reached only if the code ran to its end, so a failed assert in it
    // fails the test. The code must therefore not end in a return of its own.
    ASSERT_TRUE(LuaStateManager::DoBuffer(code + " return true", "soak").To<bool>()) << code;
}

// Can be called again while panels are open: the root object is made only when absent, and the
// former run is closed before the new one gets its root and starts.
void Soak::StartPanels()
{
    if (!Find("PanelRoot"))
        Run(R"(require("soak").show("PanelRoot"))");
    Orrinvale::Close(); // the login's
    Orrinvale::SetUIRoot(Find("PanelRoot"));
    Orrinvale::Init(m_PortalHost, {.gameId = 7, .langType = "en"}, {Font::Find("Lato")}, false);
    ASSERT_TRUE(Orrinvale::IsStarted());
    Frames(2);
}

// The action is posted to the main thread's queue, so it runs within a frame, as the game's own
// code does, and not between two.
void Soak::InFrame(const std::function<void()>& action)
{
    MainThread::Post(action);
    Frames(1);
}

void Soak::Frames(int count)
{
    while (count-- > 0)
        Engine::RunFrame(0.05f);
}

// One frame runs the action and one more lets its result appear. The object must not exist
// beforehand.
void Soak::Opens(const std::string& object, const std::function<void()>& open)
{
    ASSERT_FALSE(Find(object)) << object;
    InFrame(open);
    Frames(1);
    ASSERT_TRUE(Find(object)) << object;
}

// Starts at the middle of the object, and "way" is the distance to move from there.
void Soak::Drag(const std::string& object, Vec2 way)
{
    ASSERT_TRUE(Find(object)) << object;
    const Vec2 from = CentreOf(Find(object));
    PointerPlayer::Drag(from, from + way, 2 * PointerPlayer::kFrame);
}

// Calls the listener directly and sends no pointer, so a button under another screen can be
// clicked too.
void Soak::Click(const std::string& object)
{
    SceneObject* button = Find(object);
    ASSERT_TRUE(button) << object;
    UIEventTriggerListener::Get(button)->onClick(button);
}

// Records exactly one frame, the one in which the cause runs. Recording is on only in interrupted
// rounds, but the cause runs in every round, so each does the same work.
void Soak::ExpectDrawn(const std::vector<std::string>& patterns, const std::function<void()>& cause)
{
    RenderLog::s_On = IsInterruptedRound();
    InFrame(cause);
    // Turns recording off on both ways out, so that records do not pile up in the measured heap.
    if (!std::exchange(RenderLog::s_On, false))
        return;
    std::vector<std::string> records;
    for (const RenderRecord& record : RenderLog::Take())
        records.push_back(record.ToText());
    for (const std::string& pattern : patterns)
        EXPECT_TRUE(testing::Value(records, testing::Contains(testing::ContainsRegex(pattern)))) << pattern;
}

void Soak::Hears(std::vector<std::string> names)
{
    // Each call empties the media log and strikes out the names heard at a volume above 0, so
    // names found in earlier frames stay found. It is silent for as long as one name is left.
    const auto isSilent = [&] {
        for (const MediaRecord& record : MediaLog::Take())
            if (record.m_Kind != MediaRecord::Stop && record.m_Volume > 0)
                std::erase_if(names, [&](const std::string& name) { return record.m_Name.ends_with(name); });
        return !names.empty();
    };
    // Up to 10 short frames first, half a second of the engine's time; Until then waits longer for
    // what is still missing.
    for (int frame = 0; frame < 10 && isSilent(); ++frame)
        Frames(1);
    EXPECT_TRUE(Until([&] { return !isSilent(); })) << testing::PrintToString(names); // a sheet is read by a thread
}
