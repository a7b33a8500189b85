// What the configuration and the platform facade ask of the folders above them. Each may be none.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/value.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace tessel {
class SceneObject;
}

struct AppAbove {
    // The resource system's versions; none while there is no manager or no manifest.
    std::function<std::optional<std::string>()> m_LocalAppVersion, m_LocalResVersion;
    std::function<std::string(const std::string& name)> m_FindInExpansionFile; // its path there, or empty
    std::function<bool()> m_IsAppleVerify;                                     // this build is under store review
    std::function<tessel::Value()> m_AppleVerifyBulletin;                      // the server for such builds
    std::function<bool()> m_IsEnableHotUpdate;

    std::function<std::string(const std::string& section, const std::string& key, const std::string& fallback)>
        m_SdkConfig;
    std::function<void(bool isNative)> m_TestCrash;

    std::function<void(tessel::Vec2 screenPoint, std::vector<tessel::SceneObject*>& hits)> m_RaycastUI;

    // On a thread of the platform, under AndroidPlatformHelper::mResolutionChangeLock.
    std::function<void(int32_t w, int32_t h)> m_OnDefaultScreen;
};
inline AppAbove g_AppAbove;
