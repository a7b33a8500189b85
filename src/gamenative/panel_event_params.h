// What the scripts send with their events about panels, as JSON.
#pragma once
#include <string>

struct GNPanelReadyEventExtraParam {
    std::string asset_version;
    // Set by the plugin before it passes the event on: true after OnGameNativeSDKReady, false
    // after OnGameNativeSDKError.
    bool is_cdn_asset = false;
};
struct GNPanelReadyEventParam {
    // Tells whose panel it is; the plugin raises nothing for a module other than its own.
    std::string module;
    bool isPopPanel = false;
    GNPanelReadyEventExtraParam extraParams;
};

struct GNPanelCreatedEventExtraParam {
    // The window's name, such as "AuthWindow".
    std::string panel_name;
};
struct GNPanelCreatedEventParam {
    std::string module;
    GNPanelCreatedEventExtraParam extraParams;
};

using GNPanelCloseEventExtraParam = GNPanelCreatedEventExtraParam;
struct GNPanelCloseEventParam {
    std::string module;
    bool isPopPanel = false, isInsertPanel = false;
    GNPanelCloseEventExtraParam extraParams;
};

void DescribePanelEventParams();
