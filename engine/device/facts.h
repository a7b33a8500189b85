// What the phone would tell: screen, battery, network, system. One record for the whole process, filled from a facts
// file and changed by tests and by the file's own events at any time.
//
//   { "Screen": { "Width": 2400, "Height": 1080 }, "Application": { "Language": 6 },
//     "events": [ { "at": 5, "set": { "Screen.Width": 1200 } }, { "at": 6, "pause": true },
//                 { "at": 8, "pause": false }, { "at": 9, "message": ["scene object", "method", "text"] } ],
//     "finger": [ { "tap": "Greet" } ] }
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/value.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace tessel {

struct ApplicationFacts {
    std::string PackageId = "com.corvane.nalvora";
    std::string ProductName = "Nalvora";
    std::string Version = "1.0.0";
    bool DevelopmentBuild = false;
    int Platform = 11;
    int Language = 10;
    int Reachability = 2;
    std::vector<std::string> Arguments;
};

struct ScreenFacts {
    int Width = 1920, Height = 1080;
    Rect SafeArea; // empty: the whole screen
    float Dpi = 400;
};

struct SystemFacts {
    std::string DeviceModel = "Nalvora Test Phone", DeviceId = "0123456789abcdef",
                OperatingSystem = "Android OS 12 / API-31";
    std::string ProcessorType = "ARM64 FP ASIMD AES", GraphicsName = "Test GPU", GraphicsVendor = "Nalvora";
    int ProcessorCount = 8, MemoryMb = 6144, GraphicsMemoryMb = 2048, GraphicsId = 0, GraphicsVendorId = 0;
    int ShaderLevel = 45, RenderTargets = 8;
    std::optional<int> BaseUtcOffset; // minutes, without summer time; none: that of this host
    std::vector<int> NavigationAgents;
    float Battery = 0.8f; // 0…1, negative: unknown
    bool Instancing = true, MotionVectors = true, ImageEffects = true, Accelerometer = true;
    int64_t FreeDiskSpace = -1;            // negative: that of the storage folder on this host
    std::vector<int> TextureFormats;       // supported; empty: all
    std::vector<int> RenderTextureFormats; // the same
    int GraphicsKind = 11;                 // OpenGL ES 3
    bool LinearColorSpace = false;
    float ReadPixelsMs = 0; // what a read-back from the GPU takes
};

struct RegionFacts {
    std::string Name = "US", TwoLetterISORegionName = "US", ThreeLetterISORegionName = "USA";
    std::string ThreeLetterWindowsRegionName = "USA";
    std::string EnglishName = "United States", NativeName = "United States", DisplayName = "United States";
    std::string ISOCurrencySymbol = "USD", CurrencySymbol = "$";
    std::string CurrencyEnglishName = "US Dollar", CurrencyNativeName = "US Dollar";
};

struct SceneFacts {
    std::map<std::string, int> Layers{
        {"Default", 0},      {"TransparentFX", 1},  {"Ignore Raycast", 2}, {"Water", 4},       {"UI", 5},
        {"UIBackground", 6}, {"UIInvisible", 7},    {"UI3DModule0", 8},    {"UI3DModule1", 9}, {"UI3DModule2", 10},
        {"Scene", 22},       {"OutLineEffect", 23}, {"HeadBar", 24}};
    std::vector<std::string> SortingLayers{"Default"};
};

struct Facts {
    ApplicationFacts Application;
    ScreenFacts Screen;
    SystemFacts SystemInfo;
    RegionFacts Region;
    SceneFacts Scene;
    Map Android;  // answers of platform services by "class.member"
    Value Finger; // what the player does: see engine/testing/finger.h

    static Facts& Now();
    static void Reset();

    // An error text names the file and what is wrong in it; empty when all is well.
    static std::string LoadFile(const std::string& path);
    static std::string Apply(const Value& record);
    // "Screen.Width"; false when there is no such fact or the value does not fit.
    static bool Set(const std::string& name, const Value& value);

    struct Event {
        double At = 0; // seconds since the engine's start
        Map Set;
        std::optional<bool> Pause, Focus;
        std::vector<std::string> Message; // of the platform: to which object, its method, the text
    };
    // Events whose moment has come, each once; their facts are set already.
    static std::vector<Event> TakeDue(double secondsSinceStart);
};

void DescribeFacts();

} // namespace tessel
