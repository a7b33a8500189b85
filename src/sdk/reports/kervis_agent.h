// Crash reports: crashes, uncaught exceptions and logged errors go to the publisher's service through its crash
// library.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

// Answers the library's questions while a crash is being reported, on the thread that crashed.
struct KervisCallback {
    enum Question : int32_t { ExtraData = 1011, ExtraMessage, SetLogPath, LogUploadResult };
    virtual ~KervisCallback() = default;
    virtual std::string OnCrashBaseRetEvent(int32_t methodId, int32_t crashType) = 0;
};

// The two questions about the log file, for whoever wants only these.
struct KervisLogCallback {
    virtual ~KervisLogCallback() = default;
    virtual std::string OnSetLogPathEvent(int32_t methodId, int32_t crashType) = 0; // the file to send along
    virtual void OnLogUploadResultEvent(int32_t methodId, int32_t crashType, int32_t result) = 0;
};

struct KervisAgent {
    static void ConfigCrashServerUrl(const std::string& crashServerUrl);
    static void InitWithAppId(const std::string& appId); // once; nothing for an empty id
    static void ReRegistAllMonitors();
    static void RegisterCrashCallback(std::shared_ptr<KervisCallback> callback);
    static void SetAppVersion(const std::string& appVersion);
    static void TestJavaCrash(); // only once it runs
    static void TestNativeCrash();

    inline static bool s_DebugMode = false; // its own diagnostic lines
};
