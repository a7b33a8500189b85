// Host services that scripts need and that have nothing in common.
#pragma once
#include "engine/animation/clip.h"
#include "engine/core/geometry.h"
#include "engine/core/type.h"

#include <string>
#include <vector>

class CommonLuaHelper {
public:
    std::optional<std::string> GetConfig(const std::string& key, // of the application configuration
                                         const std::optional<std::string>& fallback);
    std::string GetLanguage(); // of the device: "English"
    bool IsDebug() { return false; }
    static bool UseLogWrapper() { return true; }
    bool UseGoogleObb() { return true; }
    void PlayMovie(const std::string& path, tessel::Color background, int32_t control, int32_t scaling);
    void InitCameraShake();
    void CameraShakeDispose();
    void SetShadowSettingActive(bool active);
    int32_t GetTick();        // milliseconds since the system started; wraps around
    int64_t GetMicrosecond(); // of the local date and time, since the year 1
    void GCCollect();         // lets go of assets that nobody uses

    // Clips of clip players. Of several sources that add a clip to one target, the last to remove it takes it, and the
    // target has its own again. An "AircraftEventHandler" on the target's object is told.
    std::vector<tessel::Ref<tessel::Clip>> GetAllAnimationClip(tessel::ClipPlayer* player);
    void AddAnimTo(tessel::ClipPlayer* source, tessel::ClipPlayer* target);
    void RemoveAnimTo(tessel::ClipPlayer* source, tessel::ClipPlayer* target);
    void TriggerAircraftAnimationEvent(tessel::ClipPlayer* player, const std::string& clip, float time);

    tessel::SharedList<std::string> NewStringList() { return {}; }
    std::string GetAssetLongName(const std::string& name);
    std::string GetObbAccessPath(const std::string& longName);
    int32_t GetNavAgentID(int32_t index);
    void CopeTextToClipboard(const std::string& text); // an empty one changes nothing
    void SetRoleShaderLodLevel(int32_t /*level*/) {}
    void AddFpsTools();
    void ReportException(const std::string& message, const std::string& stack);
};

void DescribeCommonLuaHelper();
