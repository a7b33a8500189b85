// nalvora-publisher: the makers' servers on this machine, for ./run and for trying things out.
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/scene/engine.h"
#include "src/app/version.h"
#include "src/net/message/net_message_factory.h"
#include "tools/publisher/publisher.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <memory>

namespace {

// --help prints this on stdout and ends with 0. The default ports named here are written a second
// time as the starting values in main, so change both together.
constexpr const char* kUsage =
    "usage: nalvora-publisher FOLDER [--version-port N] [--content-port N] [--answer NAME] [--min-app VERSION]\n"
    "                         [--native] [--no-zips] [--again] [--fault PART \"FAULT\"]… [--zone NAME]… [--review]\n"
    "                         [--sdk-key KEY] [--deletion STATE]\n"
    "  FOLDER   as nalvora-pack --server writes it; new versions count at once\n"
    "  --version-port, --content-port   8111 and 8112 by default\n"
    "  --answer   to every version query: ok, fail or maintain\n"
    "  --min-app  older applications have to be replaced; by default all older than the newest\n"
    "  --native   clients fetch the first-application zips on a thread of their own\n"
    "  --no-zips  clients fetch what these hold file by file\n"
    "  --again    clients update again when their player signs in again\n"
    "  --fault    for every file whose path holds PART: status=503, redirect=http://host/folder/, cut=BYTES, "
    "stall=BYTES,\n"
    "             whole (ranges are ignored), nolength (only the end tells it), skip=BYTES (ranges begin too late),\n"
    "             speed=BYTES a second; with times=N for the first N requests only\n"
    "  --zone     in place of the one zone \"local\": NAME, NAME,recommended or NAME,skip (asks for a test open id)\n"
    "  --review   the zone list says that a store is examining the build\n"
    "  --sdk-key  that signs the requests to the account-deletion service, which lies at the content's address\n"
    "  --deletion of every account: none, pending, deleted, deleting, failed, firm (cannot be cancelled), nonsense;\n"
    "             pending,DAYS and firm,DAYS were asked for so many days ago, and are due after 14\n"
    "Runs until Ctrl-C.\n";

// Returns 2 so that main can write "return Complain(…)" for a wrong command line. Failures that
// come up once the servers are being set up end with 1 instead.
int Complain(const std::string& what)
{
    std::fprintf(stderr, "nalvora-publisher: %s (nalvora-publisher --help)\n", what.c_str());
    return 2;
}

void Warn(const std::string& what)
{
    std::fprintf(stderr, "nalvora-publisher: warning: %s\n", what.c_str());
}

// Version::Parse reports bad text by throwing, so the parsed value is dropped and the exception
// becomes the answer. Exceptions of other types pass through to the caller.
bool IsVersion(const std::string& text)
{
    try {
        Version::Parse(text);
        return true;
    } catch (const std::invalid_argument&) {
        return false;
    }
}

// Versions may come while it runs, so none of this is an error.
void TellWhatIsMissing(const std::string& folder, const std::vector<std::pair<std::string, ContentFault>>& faults)
{
    // The folder is listed once, before the servers start. When no manifest is found the function
    // leaves at once: the warnings about --fault would add nothing while the files are still to
    // come.
    const std::vector<std::string> files = tessel::Files::List(folder);
    if (std::ranges::none_of(files, [](const std::string& file) { return file.ends_with("/manifest"); }))
        return Warn("nothing is published in " + folder + " yet: nalvora-pack SOURCES --server " + folder);
    for (const auto& [part, fault] : faults)
        if (std::ranges::none_of(files, [&](const std::string& file) { return file.find(part) != file.npos; }))
            Warn("no file in " + folder + " has \"" + part + "\" in its path, as --fault says");
}

// Accepts a name with its flags in either order. The flags are looked for behind the first word,
// so a zone may itself be called "skip".
std::optional<Publisher::Zone> ParseZone(const std::string& text)
{
    const auto words = tessel::Split(text, ',');
    const auto has = [&](const char* flag) { return std::find(words.begin() + 1, words.end(), flag) != words.end(); };
    const Publisher::Zone zone{words[0], has("recommended"), has("skip")};
    // Counting words finds unknown and repeated flags in one go. "beta,skip" has 2 words and 1 + 0
    // + 1 = 2, so it passes; "beta,skip,skip" has 3 against 2 and "beta,new" has 2 against 1, so
    // both are refused.
    const bool isKnown = int(words.size()) == 1 + zone.m_IsRecommended + zone.m_IsSkip;
    return isKnown && !zone.m_Name.empty() ? std::optional(zone) : std::nullopt;
}

// Whatever the constructor throws becomes one message that names both ports and the options that
// change them. The original reason stays in the brackets at its end.
std::unique_ptr<Publisher> Open(const std::string& folder, uint16_t versionPort, uint16_t contentPort)
{
    try {
        return std::make_unique<Publisher>(folder, versionPort, contentPort);
    } catch (...) {
        throw std::runtime_error(
            tessel::Format("the ports {0} and {1} are not both free: another nalvora-publisher may be running; "
                           "--version-port and --content-port choose others ({2})",
                           versionPort, contentPort, tessel::TextOf(std::current_exception())));
    }
}

// "pending,3" plays "pending" as asked for 3 * 86400 = 259200 seconds ago, and a state without a
// number counts from now. A third word, a bad number or a state that Play refuses gives false.
bool PlayDeletion(DeletionService& service, const std::string& text)
{
    const auto words = tessel::Split(text, ',');
    const auto days = words.size() == 2 ? tessel::ToNumber<uint16_t>(words[1]) : std::optional<uint16_t>(0);
    return words.size() <= 2 && days && service.Play(words[0], *days * 86400);
}

} // namespace

// Ends with 0 after --help or a signal, 2 for a wrong command line and 1 when the servers cannot
// be set up. Checks that need no server come first, so that such mistakes are told before a port
// is taken.
int main(int count, char** arguments)
{
    std::string folder, answer = "ok", minApp, sdkKey = "0", deletion = "none";
    uint16_t versionPort = 8111, contentPort = 8112;
    bool native = false, zips = true, again = false, review = false;
    std::vector<Publisher::Zone> zones;
    std::vector<std::pair<std::string, ContentFault>> faults;
    bool lacksValue = false;
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        // Takes the following argument as the value, even if it begins with a dash, and moves i
        // past it. At the end of the line it gives an empty text and sets lacksValue, which is
        // looked at once the option's branch is through.
        const auto next = [&] {
            lacksValue |= i + 1 == count;
            return i + 1 < count ? std::string(arguments[++i]) : std::string();
        };
        if (name == "--help" || name == "-h")
            return std::fputs(kUsage, stdout), 0;
        if (name == "--version-port" || name == "--content-port") {
            // Port 0 passes as well: Publisher then takes a free port, and the line printed
            // further down tells which.
            const auto port = tessel::ToNumber<uint16_t>(next());
            if (!port)
                return Complain("a port is a number up to 65535");
            (name == "--version-port" ? versionPort : contentPort) = *port;
        } else if (name == "--answer")
            answer = next();
        else if (name == "--min-app")
            minApp = next();
        else if (name == "--native")
            native = true;
        else if (name == "--no-zips")
            zips = false;
        else if (name == "--again")
            again = true;
        else if (name == "--review")
            review = true;
        else if (name == "--sdk-key")
            sdkKey = next();
        else if (name == "--deletion")
            deletion = next();
        else if (name == "--zone") {
            const auto zone = ParseZone(next());
            if (!zone)
                return Complain("a zone is a name, and behind commas \"recommended\" or \"skip\"");
            zones.push_back(*zone);
        } else if (name == "--fault") {
            // The two calls of next stand in separate statements because their order matters: PART
            // comes before FAULT on the command line.
            const std::string part = next();
            std::string reason;
            const auto fault = ContentFault::Parse(next(), &reason);
            if (!fault)
                return Complain(reason);
            faults.emplace_back(part, *fault);
        } else if (name.starts_with("-") || !folder.empty())
            return Complain(name.starts_with("-") ? "there is no option " + name
                                                  : "one folder is enough, not " + folder + " and " + name);
        else
            folder = name;
        // Options that merely store their text arrive here with an empty one. Those that check it
        // at once, such as --zone, have already complained in their own words.
        if (lacksValue)
            return Complain(name + " needs a value");
    }
    const std::vector<std::string> answers{"ok", "fail", "maintain"};
    // The place in the list is the code sent to clients: ok is 0, fail 1 and maintain 2. An
    // unknown word makes find return the end, which gives 3.
    const int status = int(std::find(answers.begin(), answers.end(), answer) - answers.begin());
    if (folder.empty() || status == 3)
        return Complain(folder.empty() ? "which folder?" : "the answer is ok, fail or maintain, not " + answer);
    // An empty minApp means that the option was not given; the reply then keeps the newest release
    // as the minimum.
    if (!minApp.empty() && !IsVersion(minApp))
        return Complain("--min-app takes a version like 1.2.0, not " + minApp);
    // The folder itself has to exist now, while the releases in it may come later and are merely
    // warned about.
    if (!std::filesystem::is_directory(folder))
        return Complain("there is no folder " + folder + ", nalvora-pack SOURCES --server " + folder + " makes it");
    TellWhatIsMissing(folder, faults);

    // The signals are blocked before the engine or the servers can start threads, as a new thread
    // inherits the mask of the one that makes it. With a thread left unblocked, Ctrl-C could end
    // the process by its default action and sigwait would not get it. A signal that comes during
    // the start stays pending until sigwait.
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGINT);
    sigaddset(&end, SIGTERM);
    ::pthread_sigmask(SIG_BLOCK, &end, nullptr); // also of the servers' threads
    tessel::Engine::Start({});
    BaseUtil::MessageRegister::RegisterEvents();
    try {
        // The publisher lives inside the try block, so it is destroyed before the engine stops.
        const auto serving = Open(folder, versionPort, contentPort);
        Publisher& publisher = *serving;
        // Zones are set here even without --zone, as the list that the constructor made does not
        // know about --review.
        publisher.SetZones(zones.empty() ? std::vector<Publisher::Zone>{{"local"}} : zones, review);
        publisher.Deletion().SetKey(sdkKey);
        // The state is checked by the running service itself, which is why a wrong word ends with
        // 1 here and not with 2 like other wrong options.
        if (!PlayDeletion(publisher.Deletion(), deletion))
            throw std::runtime_error("a deletion is none, pending, deleted, deleting, failed, firm or nonsense, not " +
                                     deletion);
        for (auto& [part, fault] : faults)
            publisher.Content().SetFault(part, fault);
        // The change runs on the server's thread and refers to locals of main. That works because
        // they are declared outside the try block, outlive the publisher and are no longer written
        // to.
        publisher.ChangeReply([&](CEventReplyGetVersionInfo2& reply) {
            // With "ok" the code that Publisher::Reply chose is kept, so an empty folder still
            // answers 1.
            reply.ret = status ? status : reply.ret;
            reply.enable_native_download = native;
            reply.version_info.enable_first_app_update = zips;
            reply.version_info.enable_multi_hotupdate = again;
            if (!minApp.empty())
                reply.version_info.min_app_version = minApp;
        });
        std::puts(tessel::Format("versions and zones on port {0}, content on {1}", publisher.VersionPort(),
                                 publisher.Content().Url())
                      .c_str());
        // Into a pipe or a file stdout is buffered in blocks, and the process now sleeps in
        // sigwait. Without the flush a script waiting for this line would not see it until the
        // end.
        std::fflush(stdout);
        // Receives the number of the signal because sigwait demands a place for it; SIGINT and
        // SIGTERM both lead to the same orderly end.
        int signal = 0;
        ::sigwait(&end, &signal);
    } catch (const std::exception& e) {
        std::fprintf(stderr, "nalvora-publisher: %s\n", e.what());
        return 1;
    }
    tessel::Engine::Stop();
    return 0;
}
