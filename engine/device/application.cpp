/*
 * Answers what the running program asks about itself: identity, paths, language, clipboard and
 * whether it should end. Identity and environment are fetched from Facts::Now() at each call,
 * while paths, clipboard and flags are kept in this file's own variables. SetPaths must run before
 * a path is asked for. Quitting is only a request that somebody has to poll, and addresses and
 * movies are recorded instead of opened. DescribeApplication registers a part of all this under
 * names.
 */
#include "engine/device/application.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/device/descriptions.h"
#include "engine/device/facts.h"

#include <atomic>
#include <optional>

namespace tessel {

namespace {
// Of these variables only s_Playing may be set on one thread while another reads it. The others
// have no lock and need callers that don't overlap.
std::string s_Package, s_Storage, s_Clipboard;
std::atomic<bool> s_Playing{false};
bool s_RunInBackground = false, s_WantsToQuit = false;
// Empty as long as nobody has given a code, which differs from a given code 0.
std::optional<int> s_ExitCode;
} // namespace

const char* NameOf(Language language)
{
    switch (language) {
    case Language::Chinese:
        return "Chinese";
    case Language::English:
        return "English";
    case Language::Indonesian:
        return "Indonesian";
    case Language::Japanese:
        return "Japanese";
    case Language::Korean:
        return "Korean";
    case Language::Portuguese:
        return "Portuguese";
    case Language::Spanish:
        return "Spanish";
    case Language::Thai:
        return "Thai";
    case Language::ChineseSimplified:
        return "ChineseSimplified";
    case Language::ChineseTraditional:
        return "ChineseTraditional";
    // Also catches numbers that are no Language: GetLanguage casts whatever the facts hold.
    default:
        return "Unknown";
    }
}

// Before this call both texts are empty, and GetPersistentPath would give "/files" at the root.
void Application::SetPaths(std::string package, std::string storage)
{
    s_Package = std::move(package);
    s_Storage = std::move(storage);
}

std::string Application::GetPackageId()
{
    return Facts::Now().Application.PackageId;
}
std::string Application::GetProductName()
{
    return Facts::Now().Application.ProductName;
}
std::string Application::GetVersion()
{
    return Facts::Now().Application.Version;
}
// The expansion folders are named after this path as well, with ".main" or ".patch" added.
std::string Application::GetDataPath()
{
    return s_Package;
}
std::string Application::GetPersistentPath()
{
    // With the storage "/data/user" this is "/data/user/files". The folder is only named here, not
    // made.
    return s_Storage + "/files";
}
std::string Application::GetTemporaryPath()
{
    return s_Storage + "/cache";
}
std::string Application::GetStreamingPath()
{
    // Has no slash at the end. Append "/" and a name, and PackagePath::Split takes the result
    // apart again.
    return PackagePath::kHead + s_Package + PackagePath::kAssets;
}
std::vector<std::string> Application::GetArguments()
{
    return Facts::Now().Application.Arguments;
}
Platform Application::GetPlatform()
{
    // The number is cast without a check, so the facts must use the values of the enum.
    return static_cast<Platform>(Facts::Now().Application.Platform);
}
Language Application::GetLanguage()
{
    return static_cast<Language>(Facts::Now().Application.Language);
}
int Application::GetReachability()
{
    return Facts::Now().Application.Reachability;
}
bool Application::IsPlaying()
{
    return s_Playing;
}
void Application::SetPlaying(bool playing)
{
    s_Playing = playing;
}
bool Application::IsDevelopmentBuild()
{
    return Facts::Now().Application.DevelopmentBuild;
}

bool Application::GetRunInBackground()
{
    return s_RunInBackground;
}
void Application::SetRunInBackground(bool run)
{
    s_RunInBackground = run;
}
std::string Application::GetClipboard()
{
    return s_Clipboard;
}
void Application::SetClipboard(std::string text)
{
    s_Clipboard = std::move(text);
}

// Ends nothing by itself: whoever runs the main loop has to ask WantsToQuit.
void Application::Quit()
{
    s_WantsToQuit = true;
}
void Application::Terminate(int code)
{
    // The first code stays: after Terminate(3) and Terminate(0) ExitCode gives 3.
    if (!s_ExitCode)
        s_ExitCode = code;
    Quit();
}
bool Application::WantsToQuit()
{
    return s_WantsToQuit;
}
int Application::ExitCode()
{
    // 0 also when nobody has asked to quit, so ask WantsToQuit first.
    return s_ExitCode.value_or(0);
}
// Both go together. A code left behind would win over that of the next Terminate.
void Application::ForgetQuit()
{
    s_WantsToQuit = false;
    s_ExitCode.reset();
}

void Application::OpenUrl(const std::string& address)
{
    // Movies go into the same list, so it holds addresses and paths mixed, in the order of the
    // calls.
    s_Opened.push_back(address);
    Log::Write(LogKind::Message, "Opened outside the game: " + address);
}

// The colour and both numbers are ignored; the call returns at once, as nothing is played.
void Application::PlayMovie(const std::string& path, Color, int, int)
{
    s_Opened.push_back(path);
    Log::Write(LogKind::Message, "Full-screen movie: " + path);
}

bool PackagePath::Split(const std::string& path, std::string& package, std::string& name)
{
    // The slash belongs to what is searched for, so a bare GetStreamingPath() without a name after
    // it is refused. The outputs are left untouched in that case.
    const std::string head = kHead, assets = std::string(kAssets) + "/";
    const size_t border = path.find(assets);
    if (!path.starts_with(head) || border == std::string::npos)
        return false;
    package = path.substr(head.size(), border - head.size());
    // For head + "/data/game" + assets + "/a/b.txt" the package is "/data/game" and the name
    // "a/b.txt". The first match is the border, so later ones stay part of the name.
    name = path.substr(border + assets.size());
    return true;
}

void DescribeApplication()
{
    Describe<Platform>("Platform")
        .Constant("MacOs", Platform::MacOs)
        .Constant("Windows", Platform::Windows)
        .Constant("IPhone", Platform::IPhone)
        .Constant("Android", Platform::Android)
        .Constant("Linux", Platform::Linux);
    // The names repeat those in NameOf; a new language has to be added in both places.
    Describe<Language>("Language")
        .Constant("Chinese", Language::Chinese)
        .Constant("English", Language::English)
        .Constant("Indonesian", Language::Indonesian)
        .Constant("Japanese", Language::Japanese)
        .Constant("Korean", Language::Korean)
        .Constant("Portuguese", Language::Portuguese)
        .Constant("Spanish", Language::Spanish)
        .Constant("Thai", Language::Thai)
        .Constant("ChineseSimplified", Language::ChineseSimplified)
        .Constant("ChineseTraditional", Language::ChineseTraditional)
        .Constant("Unknown", Language::Unknown);
    // Only RunInBackground and Clipboard are given a setter. SetPaths, SetPlaying and Terminate
    // are not registered here and remain for C++ callers.
    Describe<Application>("Application")
        .StaticProperty("PackageId", &Application::GetPackageId)
        .StaticProperty("ProductName", &Application::GetProductName)
        .StaticProperty("Version", &Application::GetVersion)
        .StaticProperty("DataPath", &Application::GetDataPath)
        .StaticProperty("PersistentPath", &Application::GetPersistentPath)
        .StaticProperty("TemporaryPath", &Application::GetTemporaryPath)
        .StaticProperty("StreamingPath", &Application::GetStreamingPath)
        .StaticProperty("Arguments", &Application::GetArguments)
        .StaticProperty("Platform", &Application::GetPlatform)
        .StaticProperty("Language", &Application::GetLanguage)
        .StaticProperty("Reachability", &Application::GetReachability)
        .StaticProperty("RunInBackground", &Application::GetRunInBackground, &Application::SetRunInBackground)
        .StaticProperty("Clipboard", &Application::GetClipboard, &Application::SetClipboard)
        .Static("IsPlaying", &Application::IsPlaying)
        .Static("IsDevelopmentBuild", &Application::IsDevelopmentBuild)
        .Static("Quit", &Application::Quit)
        .Static("OpenUrl", &Application::OpenUrl);
}

} // namespace tessel
