// Finds the runtime's bundles, packaged or downloaded, and loads them into the AssetPool. Main thread only.
//
// A bundle is loaded whole and closed at once. An empty bundle name is none. Answers may come inside the call or frames
// later; after Init or RemoveCacheAsset those that were still to come do not.
#pragma once
#include "engine/core/turn.h"
#include "engine/scene/component.h"

#include <functional>
#include <map>
#include <optional>

namespace tessel {
class Texture;
}

class AssetManager {
public:
    static constexpr const char* FrameAssetBundleName = "frame";
    static constexpr const char* PanelAssetSuffix = "_copy";
    static constexpr std::string_view kPlatformPrefix = "android_";
    static constexpr const char* kLuaPostfix = sizeof(void*) == 4 ? "_lua32" : "_lua64";

    static void Init();
    static void RemoveCacheAsset();

    static void LoadFrameAssetBundle(); // the one that the native side has cached, else the packaged one
    static void LoadStreamingAssetLuaBundle(const std::string& name);
    static bool LoadAssetBundle(const std::string& path);
    static std::optional<std::string> GetLuaBytes(const std::string& chunkName);

    // Downloaded files, which go before the packaged ones of their names.
    static void SaveFileLocalPath(const std::string& fileName, const std::string& filePath);
    static void SaveFileLocalPathDirect(const std::string& key, const std::string& filePath);
    static std::string GetFileLocalPath(const std::string& name, bool lua); // empty for a name that leaves the folder

    using PanelCallback = std::function<void(tessel::SceneObject*)>; // a new instance, or none
    using ImageCallback = std::function<void(tessel::Texture*)>;     // the pool's, or none
    static void GetPanelGameObject(const std::string& panelName, PanelCallback onResult, const std::string& bundleName);
    static void LoadLocalImageAsync(const std::string& path, ImageCallback onResult);

    static void ReleaseAsset(const std::string& fileName, const std::string& suffix);
    static void ReleaseAsset(const std::string& fileName, const std::string& bundleName, const std::string& suffix);
    static void ReleasePanel(const std::string& panelName, const std::string& bundleName = "");

private:
    struct PanelRequest {
        std::string m_PanelName, m_BundleName;
        PanelCallback m_OnResult;
    };

    static bool LoadCachedFrame(const std::string& path);
    static tessel::Routine LoadPanelBundle(std::string path);
    static tessel::Routine LoadImage(std::string path, ImageCallback onResult);
    static void AnswerRequests(const std::string& path, bool loaded);
    static void Run(tessel::Routine load);
    static void ForgetPathsAndLoads();

    inline static std::map<std::string, std::string> _assetLocalPathDic;
    inline static std::map<std::string, std::vector<PanelRequest>> _loadingAssetList; // by path: all who wait for it
    inline static std::vector<tessel::RoutineHandle> s_Loads;
    inline static tessel::Turns s_Lives; // ended by ForgetPathsAndLoads, which any answer may cause
    inline static tessel::Turn s_Life = s_Lives.Take();
};
