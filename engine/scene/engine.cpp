/*
 * Brings the engine up, steps it and takes it down. Start describes the classes, loads the facts,
 * picks the clock and resets the device state; RunFrame turns the clock into the length of one
 * frame for Frame::Run; Run paces those frames and ends in Stop. Pacing and frame length both
 * count from the time of the last frame, and the started flag keeps Start and Stop in pairs.
 */
#include "engine/scene/engine.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/device/descriptions.h"
#include "engine/device/facts.h"
#include "engine/device/input.h"
#include "engine/device/preferences.h"
#include "engine/scene/collider.h"
#include "engine/scene/descriptions.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"

#include <chrono>
#include <thread>
#include <vector>

namespace tessel {

namespace {
// Set last in Start, so after an error Start may be called again.
bool s_Started = false;
int64_t s_LastFrame = 0;
std::vector<std::function<void()>> s_AtStop;

// Lists, maps and events of numbers and texts belong to no folder.
void DescribePlainContainers()
{
    DescribeSharedList<int32_t>("IntList");
    DescribeSharedList<float>("FloatList");
    DescribeSharedList<std::string>("StringList");
    DescribeSharedMap<std::string, std::string>("StringMap");
    DescribeEvent<>("PlainEvent");
    DescribeEvent<bool>("BoolEvent");
    DescribeEvent<int>("IntEvent");
    DescribeEvent<float>("FloatEvent");
    DescribeEvent<std::string>("TextEvent");
}
} // namespace

void Engine::AtStop(std::function<void()> function)
{
    // Emptied by Stop, so each run has to register its functions anew.
    s_AtStop.push_back(std::move(function));
}

std::string Engine::Start(const EngineOptions& options)
{
    if (s_Started)
        return "the engine runs already";
    MainThread::Adopt();
    Log::ForgetTold();
    DescribeGeometry();
    DescribePlainContainers();
    DescribeFacts();
    DescribeAndroid();
    DescribeApplication();
    DescribeInput();
    DescribePreferences();
    DescribeScreen();
    DescribeSystemInfo();
    DescribeTime();
    DescribeSceneObjects();
    DescribeScenes();
    DescribeColliders();
    Facts::Reset();
    if (!options.m_FactsFile.empty())
        if (std::string error = Facts::LoadFile(options.m_FactsFile); !error.empty())
            return error;
    std::string reason;
    if (!options.m_Storage.empty() && !Files::MakeFolder(options.m_Storage, &reason))
        return reason;
    // The folder name is copied into the task, which may outlive `options`.
    if (!options.m_Storage.empty())
        RunInBackground([storage = options.m_Storage] { Files::DeleteUnfinished(storage); });
    if (options.m_VirtualClock)
        Clock::UseVirtual(options.m_WallStart.value_or(Clock::WallMilliseconds()));
    else
        Clock::UseReal();
    Application::SetPaths(options.m_Package, options.m_Storage);
    Application::ForgetQuit();
    Application::SetPlaying(true);
    Preferences::Load(options.m_Storage.empty() ? "" : options.m_Storage + "/preferences.json");
    Input::Reset();
    Time::Restart();
    // Taken after all the loading above, which would otherwise count into the first frame.
    s_LastFrame = Clock::Nanoseconds();
    s_Started = true;
    return "";
}

void Engine::RunFrame(float seconds)
{
    // The virtual clock is moved first, so that both clocks are read in the same way below: 0.5
    // seconds move it by 500,000,000 nanoseconds.
    if (Clock::IsVirtual())
        Clock::Advance(static_cast<int64_t>(double(seconds) * 1e9));
    const int64_t now = Clock::Nanoseconds();
    Frame::Run(static_cast<float>(double(now - std::exchange(s_LastFrame, now)) / 1e9));
}

int Engine::Run(const std::function<bool()>& goOn)
{
    while ((!goOn || goOn()) && !Application::WantsToQuit()) {
        // At a rate of 60 a step is 16,666,666 nanoseconds. A late frame starts at once, and the
        // next is counted from its real start, so lost time is not caught up.
        const int64_t step = 1'000'000'000 / Time::GetTargetRate();
        const int64_t next = s_LastFrame + step;
        if (!Clock::IsVirtual())
            if (int64_t early = next - Clock::Nanoseconds(); early > 0)
                std::this_thread::sleep_for(std::chrono::nanoseconds(early));
        RunFrame(static_cast<float>(double(step) / 1e9));
    }
    return Stop();
}

int Engine::Stop()
{
    // Taken back before anything else: a callback below that calls Stop again gets just the exit
    // code.
    if (!std::exchange(s_Started, false))
        return Application::ExitCode();
    Preferences::Save(); // the phone ends a game whose OnQuit takes too long
    Frame::Call(Component::Quit);
    Preferences::Save();
    Scenes::Clear();
    Graveyard::EndOfFrame();
    // The list is emptied before the calls, so a function that registers another does not change
    // what is being walked.
    for (auto& function : std::exchange(s_AtStop, {}))
        function();
    Graveyard::EndOfFrame();
    // Foreign threads end before what they answer to is gone.
    Android::ForgetListeners();
    Android::JoinThreads();
    StopBackground();
    // Only after the threads have ended, since a running one could still post.
    MainThread::DropPosted();
    Log::FirePending();
    Preferences::Save(); // what the last callbacks wrote
    Frame::Clear();
    Scenes::s_OnLoaded.Clear();
    Application::SetPlaying(false);
    return Application::ExitCode();
}

} // namespace tessel
