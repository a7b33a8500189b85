// The words that the game and the publisher's scripts have agreed on.
#pragma once
#include <string_view>

// The values travel, not the names: an event reaches the game's handler under its CALL_GAME text,
// and a CALL_GAMENATIVE text becomes the `type` of the JSON that Send builds. The scripts hold
// spellings of their own, so a value must change on both sides at once. A string_view does not
// turn into the std::string that QOVAGameNative::CallGame takes unless it is converted explicitly.
struct QOVAGameNativeConfig {
    // Events, from the scripts to the game.
    static constexpr std::string_view CALL_GAME_ON_GAME_NATIVE_SDK_READY = "OnGameNativeSDKReady";
    static constexpr std::string_view CALL_GAME_ON_GAME_NATIVE_SDK_DISABLED = "OnGameNativeSDKDisabled";
    static constexpr std::string_view CALL_GAME_ON_GAME_NATIVE_SDK_ERROR = "OnGameNativeSDKError";
    // The value does not follow from the name: dot here, point in what is sent.
    static constexpr std::string_view CALL_GAME_SHOW_RED_DOT = "ShowRedPoint";
    static constexpr std::string_view CALL_GAME_JUMP_GAME_NATIVE = "CallGameJumpGameNative";
    static constexpr std::string_view CALL_GAME_JUMP_GAME = "CallGameJumpGame";
    static constexpr std::string_view CALL_GAME_JUMP_WEBVIEW = "CallGameJumpWebView";
    static constexpr std::string_view CALL_GAME_ON_PANEL_READY = "OnPanelReady";
    static constexpr std::string_view CALL_GAME_ON_PANEL_CREATED = "OnPanelCreated";
    static constexpr std::string_view CALL_GAME_ON_PANEL_CLOSED = "OnPanelClosed";
    static constexpr std::string_view CALL_GAME_SHARE = "Share";
    static constexpr std::string_view CALL_GAME_SHOW_TEXT_TIP = "CallGameShowTextTip";
    static constexpr std::string_view CALL_GAME_SHOW_LOADING = "CallGameShowLoading";
    static constexpr std::string_view CALL_GAME_SHOW_RECEIVED_ITEM = "CallGameShowReceivedItem";
    static constexpr std::string_view CALL_GAME_REFRESH_CURRENCY = "CallGameRefreshCurrency";
    static constexpr std::string_view CALL_GAME_REFRESH_PLAYER_LEVEL = "CallGameRefreshPlayerLevel";
    static constexpr std::string_view CALL_GAME_REFRESH_USER_DATA = "CallGameRefreshUserData";
    // Unlike its neighbours this value has no CallGame in front; the prefix is no rule and cannot
    // be derived.
    static constexpr std::string_view CALL_GAME_REFRESH_USER_DATA_TOKENS = "RefreshUserDataTokens";
    static constexpr std::string_view CALL_GAME_IS_POP_PANEL_ALLOWED = "CallGameIsPopPanelAllowed";
    static constexpr std::string_view CALL_GAME_GET_CURRENCY = "GetCurrency";
    static constexpr std::string_view CALL_GAME_PLAY_SOUND = "PlaySound";
    static constexpr std::string_view CALL_GAME_SHOW_ITEM_ICON = "ShowItemIcon";
    static constexpr std::string_view CALL_GAME_SHOW_ITEM_TIPS = "ShowItemTips";
    static constexpr std::string_view CALL_GAME_SHOW_ITEM = "ShowItem";

    // Types of commands, from the game to the scripts.
    static constexpr std::string_view CALL_GAMENATIVE_SHARE_RESULT = "ShareResult";
    // Its content is the level in decimal digits, as text: "12".
    static constexpr std::string_view CALL_GAMENATIVE_UPDATE_PLAYER_LEVEL = "UpdatePlayerLevel";
    static constexpr std::string_view CALL_GAMENATIVE_INFORM_GAME_EVENT = "InformGameEvent";
    // Its content is "1" or "0", not a JSON boolean.
    static constexpr std::string_view CALL_GAMENATIVE_IS_POP_PANEL_ALLOWED_RESULT = "IsPopPanelAllowedResult";
    static constexpr std::string_view CALL_GAMENATIVE_NOTIFY_GAME_TASK_COMPLETED = "NotifyGameTaskCompleted";

    // One variable shared by the files that include this, and the only member here that can change
    // at run time.
    inline static bool UseLinearColorSpace = false; // pictures are loaded alike either way
};
