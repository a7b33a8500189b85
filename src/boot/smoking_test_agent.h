// A small robot for automated tests: once the scripts run, it signs in with a test account and hands over to a test
// script. Development builds only; in others the component removes itself.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/component.h"

#include <optional>
#include <string>

class SmokingTestAgent : public tessel::Component {
public:
    inline static bool IsActive = false;  // signed in, and the test script has begun
    inline static bool IsWorking = false; // cleared with the robot

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
    tessel::Routine Launcher();

private:
    void OnLogMessageReceived(const tessel::LogEntry& entry); // exceptions go to the scripts' handler
};

struct SmokingTestHub {
    inline static std::string BoardLogPath, FullLogPath,
        StartupArgumentFilePath;                              // beside the data path, or as scripts say
    inline static std::optional<std::string> StartupArgument; // for the test script; set by scripts

    static std::optional<std::string> LoadArgumentFromFile() { return StartupArgument; }
    static void OpenLogFile(const std::string& filepath); // one of the two logs above, outside the game
    static bool IsCNVersion() { return false; }
};

// Settings that test scripts read and set for a poster of failures to a work chat. It sends nothing.
struct KraxoPoster {
    inline static std::string BotGUID;
    inline static bool IsActive = false, IsEnabled = false, IsPauseOnError = true;
    inline static int32_t CurrenErrorCount = 0, MaxErrorCount = 1;
    inline static std::string DefaultMessageColor = "#ffffff", ErrorMessageColor = "#ff0000",
                              InfoMessageColor = "#0f613d";

    static std::optional<std::string> MessagePrefix(); // the machine's first address
    static void ChangeBotGUID(const std::string& guid) { BotGUID = guid; }
};

void DescribeSmokingTest();
