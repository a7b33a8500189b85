// The client as a program.
#include "engine/assets/pack_file.h"
#include "engine/core/log.h"
#include "engine/data/json.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/scene/engine.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "engine/testing/finger.h"
#include "engine/testing/picture.h"
#include "src/boot/game_main.h"
#include "src/boot/options.h"
#include "src/boot/register.h"
#include "src/boot/terminal_log.h"
#include "src/boot/terminal_screen.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <thread>

using namespace tessel;

namespace {

constexpr int kNoStart = 1, kWrongCall = 2, kStoryUnfinished = 3; // exit codes

std::atomic<int64_t> s_Interrupted = 0; // when, in nanoseconds; two threads may take a signal each

// The first signal asks for a clean end. A script that loops for ever never gives it: one that comes two seconds later
// ends everything. Sooner it is the same wish: `timeout` sends two at once.
void Interrupt(int signal)
{
    const int64_t now = std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1);
    int64_t first = 0;
    if (s_Interrupted.compare_exchange_strong(first, now) || now - first < 2'000'000'000)
        return;
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

int Complain(const std::string& what)
{
    std::fprintf(stderr, "nalvora: %s\n", what.c_str());
    return kWrongCall;
}

// What a phone knows of an installed application before it starts it. An error text, or empty.
std::string ReadIdentity(const std::string& path, Map& facts)
{
    std::string reason;
    auto package = PackFile::OpenPackage(path, &reason);
    const PackEntry* entry = package ? package->Find("application.json") : nullptr;
    if (!package || !entry)
        return package ? path + " has no application.json: it is no application package" : reason;
    auto identity = Json::Parse(entry->m_Bytes, &reason);
    if (!identity)
        return path + ", application.json: " + reason;
    facts["Application"] = std::move(*identity);
    return "";
}

// Holds the virtual clock back to so many times the speed of the real one.
class Pace {
public:
    // Not below a hundredth: Ctrl-C is seen between two frames.
    explicit Pace(double speed) : m_Speed(speed > 0 ? std::max(speed, 0.01) : 0) {}
    void Wait()
    {
        if (m_Speed == 0)
            return;
        m_Next += std::chrono::duration_cast<Steady::duration>(
            std::chrono::duration<double>(1 / m_Speed / Time::GetTargetRate()));
        std::this_thread::sleep_until(m_Next);
    }

private:
    using Steady = std::chrono::steady_clock;
    const double m_Speed;
    Steady::time_point m_Next = Steady::now();
};

int Play(const Options& options)
{
    const bool isVirtual = options.m_Speed != 1;
    Map identity;
    std::string error =
        ReadIdentity(options.m_Package, identity); // first: a wrong name leaves no storage folder behind
    if (error.empty())
        error = Engine::Start(
            {.m_Package = options.m_Package, .m_Storage = options.m_Storage, .m_VirtualClock = isVirtual});
    if (error.empty())
        if (error = Facts::Apply(identity); !error.empty())
            error = options.m_Package + ", application.json: " + error;
    if (error.empty() && !options.m_Facts.empty())
        error = Facts::LoadFile(options.m_Facts);
    if (error.empty())
        if (error = Finger::Start(Facts::Now().Finger); !error.empty())
            error = options.m_Facts + ": " + error;
    if (!error.empty())
        return Complain(error);
    Facts::Now().Application.Arguments = options.m_Arguments;
    RegisterClient();
    if (options.m_Texts)
        ShowScriptsAndFaultsInTerminal();
    else
        ShowLogInTerminal();
    static bool s_HasFailed = false; // a script, or whatever else raised an exception that nobody caught
    Log::s_OnEntry.Add([](const LogEntry& entry) { s_HasFailed |= entry.m_Kind == LogKind::Exception; });
    const auto boot = Scenes::LoadAsync("boot");

    Pace pace(options.m_Speed);
    TerminalScreen screen;
    if (options.m_Texts)
        TerminalScreen::TellSounds();
    std::string failure, picture = options.m_Picture, pictureError;
    int64_t frames = 0;
    bool isTold = false, hasGivenUp = false, hasStarted = false;
    const int code = Engine::Run([&] {
        GameMain* main = GameMain::Instance();
        hasStarted |= main != nullptr;
        if (main && main->State() == EGameMainState::Error) {
            failure = main->Failure();
            Application::Terminate(kNoStart);
        } else if (!hasStarted && boot->IsDone()) { // its objects have started in the same frame
            failure = "the package has no scene \"boot\" with a GameMain";
            Application::Terminate(kNoStart);
        }
        isTold = options.m_Story && Finger::IsDone();
        hasGivenUp = Finger::HasGivenUp();
        if (isTold || hasGivenUp || Application::WantsToQuit() || s_Interrupted ||
            (options.m_Frames && frames >= *options.m_Frames) ||
            (options.m_Seconds && Time::SinceStart() >= *options.m_Seconds)) {
            if (hasGivenUp && picture.empty())
                picture = options.m_Storage + "/last_screen.png";
            if (!picture.empty())
                pictureError = Picture::OfScreen().Save(picture);
            return false;
        }
        if (options.m_Texts)
            screen.Update();
        if (isVirtual)
            pace.Wait();
        ++frames;
        return true;
    });
    if (!failure.empty())
        std::fprintf(stderr, "nalvora: the client could not start: %s\n", failure.c_str());
    else
        std::printf("nalvora: ended after %ld frames\n", long(frames));
    if (!pictureError.empty())
        Complain(pictureError);
    if (hasGivenUp && pictureError.empty())
        std::fprintf(stderr, "nalvora: the last screen is in %s\n", picture.c_str());
    if ((options.m_Story || hasGivenUp) && !isTold && code == 0) {
        std::fputs("nalvora: the story did not reach its end\n", stderr);
        return kStoryUnfinished;
    }
    if (isTold && s_HasFailed && code == 0) {
        std::fputs("nalvora: the story reached its end, but something failed in it\n", stderr);
        return kStoryUnfinished;
    }
    return pictureError.empty() ? code : kWrongCall;
}

} // namespace

int main(int count, char** arguments)
{
    Options options;
    if (std::string error = options.Parse(count, arguments); !error.empty())
        return Complain(error + " (nalvora --help)");
    if (options.m_Help)
        return std::fputs(Options::c_Usage, stdout), 0;
    std::signal(SIGINT, Interrupt);
    std::signal(SIGTERM, Interrupt);
    return Play(options);
}
