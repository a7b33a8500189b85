// The running application as its platform sees it. Paths have no closing separator and follow Android's rules on this
// host too: DataPath is the application package file, StreamingPath lies inside it.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/geometry.h"

#include <string>
#include <vector>

namespace tessel {

enum class Platform { MacOs = 1, Windows = 2, IPhone = 8, Android = 11, Linux = 13 };
enum class Language {
    Chinese = 6,
    English = 10,
    Indonesian = 20,
    Japanese = 22,
    Korean = 23,
    Portuguese = 28,
    Spanish = 34,
    Thai = 36,
    ChineseSimplified = 40,
    ChineseTraditional = 41,
    Unknown = 42
};
const char* NameOf(Language language); // as written here; "Unknown" for any other number

struct Application {
    // For the engine's start.
    static void SetPaths(std::string package, std::string storage);

    static std::string GetPackageId(), GetProductName(), GetVersion();
    static std::string GetDataPath(), GetPersistentPath(), GetTemporaryPath(), GetStreamingPath();
    static std::vector<std::string> GetArguments();
    static Platform GetPlatform();
    static Language GetLanguage();
    static int GetReachability(); // 0 none, 1 carrier, 2 local network
    static bool IsPlaying();      // between the engine's start and its stop
    static void SetPlaying(bool playing);
    static bool IsDevelopmentBuild();

    static bool GetRunInBackground();
    static void SetRunInBackground(bool run);
    static std::string GetClipboard();
    static void SetClipboard(std::string text);

    // The frame is finished first; then OnQuit of all, the destruction of everything, and the end of the process.
    static void Quit();
    static void Terminate(int code); // the same, with that exit code
    static bool WantsToQuit();
    static int ExitCode();
    static void ForgetQuit(); // for the next start in the same process

    static void OpenUrl(const std::string& address);
    static void PlayMovie(const std::string& path, Color background, int control, int scaling);
    inline static std::vector<std::string>
        s_Opened; // addresses and movies that were asked for: nothing here can show them
};

// Paths of files in the application package: "jar:file://" + package + "!/assets/" + name.
struct PackagePath {
    static constexpr const char* kHead = "jar:file://";
    static constexpr const char* kAssets = "!/assets";
    // The package file and the name in it; false for an ordinary path.
    static bool Split(const std::string& path, std::string& package, std::string& name);
};

} // namespace tessel
