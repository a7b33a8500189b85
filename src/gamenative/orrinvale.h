// The account-UI plugin: the game's side of the publisher's login and account windows. Main thread only.
//
// Results come only as events to the observers, possibly inside the call. The result of a sign-in is none of them: the
// window's script hands it to the SDK, whose observers hear it.
#pragma once
#include "engine/core/delegate.h"
#include "src/gamenative/qova_user_data.h"

#include <vector>

namespace tessel {
class Font;
class SceneObject;
} // namespace tessel

enum class OVEventType {
    DEFAULT = 0,
    GN_REPEAT = 1, // Init of a plugin that is started already
    GN_DISABLED = 2,
    GN_READY = 3,
    OPEN_LOGIN = 4,
    CLOSE_LOGIN = 5,
    OPEN_ACCOUNT_CENTER = 6,
    CLOSE_ACCOUNT_CENTER = 7,
};

struct OVBaseEventResult {
    OVBaseEventResult(OVEventType type, std::string json) : ovEventType(type), extraJson(std::move(json)) {}

    OVEventType ovEventType;
    std::string extraJson;
};

struct OrrinvaleEvent {
    using OnOVEventResultHandler = tessel::Delegate<void(const OVBaseEventResult&)>;

    // In the order of their adding; one that fails is logged and the next one called.
    static void CallOVEvent(const OVBaseEventResult& result);

    static inline std::vector<OnOVEventResultHandler> OVBaseEvents;
};

struct OrrinvaleDefine {
    static constexpr const char* ChannelName = "Orrinvale";
    static constexpr int ChannelId = 131;
    static constexpr int AccountPlatType = 131;
    static constexpr const char* DefaultActivity = "Orrinvale";
};

class Orrinvale {
public:
    static constexpr const char* Version = "1.17.02";
    static constexpr const char* DefaultActivityKey = "ORRINVALE_ACTIVITY";

    // GN_READY follows when the scripts are ready. A start that fails raises no event, and may be tried again.
    static void Init(const std::string& host, const QOVAUserData& userData, const std::vector<tessel::Font*>& fonts,
                     bool isTest);
    static bool IsStarted(); // false after such a start, and when there are no scripts that could raise one
    static void Close();
    static void SetLanguage(const std::string& language);
    static void SetUIRoot(tessel::SceneObject* root); // the windows become its children

    static void OpenLoginPanel();
    static void OpenAccountCenter();
    static void AutoLogin();
    static void QueryBindRewardStatus(const std::string& event_id);
    static void SendBindReward(const std::string& event_id, const std::string& extraJson);

    // Added twice is called twice. An observer that is no engine object removes itself before it dies.
    static void AddOVEventObserver(OrrinvaleEvent::OnOVEventResultHandler handler);
    static void RemoveOVEventObserver(const OrrinvaleEvent::OnOVEventResultHandler& handler);

    // What the runtime's scripts tell the game.
    static void OnGameNativeEvent(const std::string& eventName, const std::string& json);

    static void EndOfRun(); // the engine stops: forgets the start and the observers
};

void DescribeOrrinvale();
