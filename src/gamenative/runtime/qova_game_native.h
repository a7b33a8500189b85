// The core of the runtime for the publisher's panels, and the facade through which the game drives it.
//
// The game calls Init, then AddFont, SetUserData and the Set… registrations, then Start, then commands; Close at the
// end, also from inside one of its handlers. Main thread only.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/value.h"
#include "src/gamenative/qova_user_data.h"

#include <map>

namespace tessel {
class Font;
class SceneObject;
} // namespace tessel

struct ERROR_CODE {
    enum : int { UNKNOWN = -1, SUCCESS, NOT_INITIALIZE, NOT_SUPPORT, UPDATEHOST_ERROR, INVALID_ARGS };
};

enum class SDKEventStep { // the core reports the first three
    kGameNativeSDKInitialized = 1,
    kGameNativeUserDataSet,
    kGameNativeSDKStarted,
    kGameNativeRuleConfigLoaded,
    kGameNativeResourceListParsed,
    kGameNativeResourceFilesDownloaded,
    kGameNativeResourceFilesLoaded,
};

class QOVAGameNative {
public:
    static constexpr const char* GAMENATIVE_OBJECT_NAME = "QOVA_GameNativeObject";
    static constexpr int GAME_NATIVE_MAX_RESTART = 3; // between two closes

    using Text = const std::string&;
    using Currencies = std::vector<std::pair<std::string, std::string>>; // name and amount
    using EventDelegate = tessel::Delegate<void(Text eventName, Text message)>;
    using AddWidgetDelegate = tessel::Delegate<bool(Text parentPath, tessel::SceneObject* widget, Text depth)>;
    using ShowItemDelegate = tessel::Delegate<void(tessel::SceneObject* mount, uint32_t id, uint32_t count,
                                                   bool withTips, Text extraParams)>;
    using ShowItemIconDelegate = tessel::Delegate<void(tessel::SceneObject* image, uint32_t id, Text extraParams)>;

    // These answer an ERROR_CODE. Init throws without the native library; it and SetUserData also when the scripts
    // have something else in the place of their function.
    static int Init(Text host, bool isTest, Text defaultActivityName);
    static int UpdateHost(Text host, bool isTest);
    static int SetUserData(QOVAUserData userData);
    static int Start();
    static int CloseLuaVM();
    static void RestartLuaVM(); // in the next frame, with the same host, user, functions and fonts
    static void EndOfRun();     // the engine stops: lets go of everything, without a word

    static int CmdToGameNative(Text json); // 0, or -1 without a script machine
    static void ShareResult(Text shareType, Text module, bool success);
    static void UpdatePlayerLevel(int playerLevel);
    static void InformGameEvent(Text eventName, Text extraParams);
    static void IsPopPanelAllowedResult(Text module, bool allowed, Text activityClassification);
    static void NotifyGameTaskCompleted(Text taskName, Text extraParams);

    static void CallGame(Text eventName, Text message);
    // A result that the scripts wait for; `reportName` names the caller in the report of a failure.
    static void ExecuteLuaCallback(Text callId, uint32_t retCode, Text content, Text reportName);
    static void ExecuteLuaCallback(Text callId, uint32_t retCode, const tessel::Map& content, Text reportName);

    static void AddFont(tessel::Font* font); // the first of a name counts
    static void AddFont(const std::vector<tessel::Font*>& fonts);
    static tessel::Font* GetFont(Text name);

    // A close forgets the first four.
    static void SetEventDelegate(EventDelegate function) { s_onEventDelegate = std::move(function); }
    static void SetAddWidgetToNodeCallback(AddWidgetDelegate function) { s_funcAddWidgetToNode = std::move(function); }
    static void SetGetCurrencyDelegate(tessel::Delegate<Currencies()> function)
    {
        s_getCurrencyDelegate = std::move(function);
    }
    static void SetGetAccountTokensDelegate(tessel::Delegate<std::string()> function)
    {
        s_getAccountTokensDelegate = std::move(function);
    }
    static void SetPlaySoundDelegate(tessel::Delegate<void(Text)> function)
    {
        _playSoundDelegate = std::move(function);
    }
    static void SetShowItemDelegate(ShowItemDelegate function) { _showItemDelegate = std::move(function); }
    static void SetShowItemIconDelegate(ShowItemIconDelegate function) { _showItemIconDelegate = std::move(function); }

    static const QOVAUserData& CacheUserData() { return cacheUserData; }
    static int GetPlatform();
    static tessel::SceneObject* GetGameNativeObject(); // made when it is missing

    // To the native side; a missing library is logged.
    static void GetFramePath(void (*callback)(const char* file_path));
    static void ReportGameNativeSDKEvent(SDKEventStep step, Text step_name, bool result, int error_code,
                                         Text error_msg);
    static void ReportGameNativeSDKError(Text error_name, int error_code, Text error_msg, Text extra_json = "");

private:
    friend struct QOVAGameNativeToLua;

    static void InternalClose();
    static void Restart();
    static void ForgetGame();

    inline static EventDelegate s_onEventDelegate;
    inline static AddWidgetDelegate s_funcAddWidgetToNode;
    inline static tessel::Delegate<std::string()> s_getAccountTokensDelegate;
    inline static tessel::Delegate<Currencies()> s_getCurrencyDelegate;
    inline static tessel::Delegate<void(Text)> _playSoundDelegate;
    inline static ShowItemDelegate _showItemDelegate;
    inline static ShowItemIconDelegate _showItemIconDelegate;
    inline static Currencies s_defaultCurrency; // the last answer
    inline static std::map<std::string, tessel::Ref<tessel::Font>> _fontDict;

    // What a restart begins with.
    inline static QOVAUserData cacheUserData;
    inline static std::string cacheHost, _defaultActivityName;
    inline static bool cacheIsTest = false;

    inline static int s_restartCounter = 0;
    inline static tessel::Ref<tessel::SceneObject> s_gameNativeObject;
};

struct QOVAGameNativeAPI : private QOVAGameNative {
    using QOVAGameNative::Init, QOVAGameNative::SetUserData, QOVAGameNative::Start, QOVAGameNative::AddFont;
    static int Close() { return CloseLuaVM(); }
    static bool WhetherDeviceIsAvailable() { return true; }

    using QOVAGameNative::CmdToGameNative;
    using QOVAGameNative::InformGameEvent;
    using QOVAGameNative::IsPopPanelAllowedResult;
    using QOVAGameNative::NotifyGameTaskCompleted;
    using QOVAGameNative::ShareResult;
    using QOVAGameNative::UpdatePlayerLevel;

    using QOVAGameNative::SetAddWidgetToNodeCallback;
    using QOVAGameNative::SetEventDelegate;
    using QOVAGameNative::SetGetAccountTokensDelegate;
    using QOVAGameNative::SetGetCurrencyDelegate;
    using QOVAGameNative::SetPlaySoundDelegate;
    using QOVAGameNative::SetShowItemDelegate;
    using QOVAGameNative::SetShowItemIconDelegate;
};
