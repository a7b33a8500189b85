/*
 * Gets the scripts, panels and pictures of the account windows from files into AssetPool and hands
 * out instances from there. The script frame is loaded at once, from the cached file or else the
 * packaged one; panels and pictures load in routines on the Loom and answer through callbacks.
 * Requests for one file share a load by waiting under its path. A bundle is closed after its
 * assets have moved to the pool. Init and RemoveCacheAsset end the current life, which stops
 * running loads and silences their remaining callbacks.
 */
#include "src/gamenative/runtime/asset_manager.h"

#include "engine/assets/bundle.h"
#include "engine/assets/passing_assets.h"
#include "engine/assets/texture.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/scene/template.h"
#include "src/gamenative/runtime/asset_pool.h"
#include "src/gamenative/runtime/bundle_trust.h"
#include "src/gamenative/runtime/loom.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qovagn_logger.h"

#include <set>

using tessel::Bundle, tessel::Files, tessel::Format, tessel::Lower, tessel::Texture;
using Log = QOVAGNLogger;

namespace {

// The platform's prefix and the ending are added here, so callers pass the bare name. One that
// SafeJoin refuses gives an empty path.
std::string PackagedPath(const std::string& name)
{
    const std::string streaming = tessel::Application::GetStreamingPath();
    if (Files::SafeJoin(streaming, name))
        return Format("{0}/QOVAGameNative/{1}{2}.assetbundle", streaming, AssetManager::kPlatformPrefix, name);
    Log::LogError("\"" + name + "\" is no name of a bundle");
    return "";
}

// Null when the pool has no such asset, when it is no template, or when the template has no root.
tessel::SceneObject* InstanceOf(const std::string& panelName, const std::string& bundleName)
{
    const auto* found =
        dynamic_cast<tessel::Template*>(AssetPool::GetObject(panelName + AssetManager::PanelAssetSuffix, bundleName));
    if (!found || !found->Root())
        return nullptr;
    tessel::SceneObject* instance = Clone(*found->Root());
    instance->SetName(found->GetName() + "(Clone)"); // whatever its root is called: the destroy message relies on it
    return instance;
}

// A bundle that stayed open could never be opened again, so a load that is cut off takes its bundle along.
class Opening {
public:
    explicit Opening(const std::string& path) : m_Operation(Bundle::OpenAsync(path)) {}
    Opening(const Opening&) = delete;
    ~Opening()
    {
        // An operation that is not done has no bundle to close yet. Unload(true) takes the loaded
        // assets along, as a load that was cut off has handed them to nobody.
        if (Bundle* bundle = m_Operation->IsDone() ? m_Operation->Result() : nullptr)
            bundle->Unload(true);
    }

    const std::shared_ptr<tessel::Operation<Bundle*>> m_Operation;
};

} // namespace

void AssetManager::Init()
{
    ForgetPathsAndLoads();
    AssetPool::Init();
}

void AssetManager::RemoveCacheAsset()
{
    Log::LogWarning("----------AssetManager::RemoveCacheAsset!!!");
    AssetPool::Clear();
    ForgetPathsAndLoads();
}

// The new turn is taken first, so an AnswerRequests that is still in its loop, with a callback
// that led here, finds its life over. The handles are moved out before the stopping, which leaves
// s_Loads empty whatever a stopped load does.
void AssetManager::ForgetPathsAndLoads()
{
    s_Life = s_Lives.Take();
    _assetLocalPathDic.clear();
    _loadingAssetList.clear();
    for (const tessel::RoutineHandle& load : std::exchange(s_Loads, {}))
        Loom::StopRoutine(load);
}

void AssetManager::LoadFrameAssetBundle()
{
    // Only noted in the callback: nothing that loading throws may cross the library.
    static std::string s_Cached;
    // If the callback is never called, the path stays empty and the packaged frame is loaded,
    // instead of the path from an earlier call.
    s_Cached.clear();
    QOVAGameNative::GetFramePath([](const char* path) { s_Cached = path ? path : ""; });
    if (!Files::Exists(s_Cached) || !LoadCachedFrame(s_Cached))
        LoadStreamingAssetLuaBundle(FrameAssetBundleName);
}

// False means that the cached frame was no use and the caller has to fall back.
bool AssetManager::LoadCachedFrame(const std::string& path)
{
    const bool loaded = LoadAssetBundle(path);
    Log::LogWarning(Format("load frame with path {0} state is {1}", path, loaded ? "success" : "failed"));
    if (loaded)
        return true;
    // Only a file in the game's own storage is deleted; a path that points elsewhere is left
    // alone.
    if (BundleTrust::LiesInStorage(path))
        Files::Delete(path);
    QOVAGameNative::GetFramePath(nullptr);
    Log::LogWarning("Loaded Failed, asset has been deleted,framePath Clear! framePath is " + path);
    return false;
}

void AssetManager::LoadStreamingAssetLuaBundle(const std::string& name)
{
    const std::string path = PackagedPath(name + kLuaPostfix);
    Log::Log(" load lua frame with defaultPath " + path);
    LoadAssetBundle(path);
}

// Opens, reads and closes within the call. It takes all or nothing: on a failure the assets go
// with the bundle, on success they stay for the pool.
bool AssetManager::LoadAssetBundle(const std::string& path)
{
    Log::Log(Format("AssetManager.LoadAssetBundle: {0}", path));
    Bundle* bundle = BundleTrust::Allows(path) ? Bundle::Open(path) : nullptr;
    if (!bundle)
        return false;
    try {
        const std::vector<tessel::Asset*> assets = bundle->LoadAll();
        // A damaged asset is missing from what LoadAll returns: five names and four assets mean
        // that one is broken.
        if (assets.size() < bundle->GetAssetNames().size())
            throw std::runtime_error("some of its assets are damaged");
        AssetPool::ParseAssetBundle({assets.begin(), assets.end()}, "");
    } catch (const std::exception& error) {
        Log::LogError(Format("Error When LoadAssetBundle {0}: {1}", path, error.what()));
        bundle->Unload(true);
        return false;
    }
    bundle->Unload(false);
    return true;
}

std::optional<std::string> AssetManager::GetLuaBytes(const std::string& chunkName)
{
    return AssetPool::GetLuaBytes(chunkName);
}

// Cuts the name at its first dot and takes off the platform's prefix: the prefix followed by
// "Auth.assetbundle" is stored under "auth". A name without the prefix is logged and not stored.
void AssetManager::SaveFileLocalPath(const std::string& fileName, const std::string& filePath)
{
    const std::string name = fileName.substr(0, fileName.find('.'));
    if (name.starts_with(kPlatformPrefix))
        SaveFileLocalPathDirect(name.substr(kPlatformPrefix.size()), filePath);
    else
        Log::LogError(Format("Illegal file name {0}, does not start with {1}", name, kPlatformPrefix));
}

void AssetManager::SaveFileLocalPathDirect(const std::string& key, const std::string& filePath)
{
    _assetLocalPathDic[Lower(key)] = filePath;
    Log::Log(Format("SaveFileLocalPath -- [{0}] = {1}", key, filePath));
}

std::string AssetManager::GetFileLocalPath(const std::string& name, bool lua)
{
    const auto stored = _assetLocalPathDic.find(Lower(name) + (lua ? kLuaPostfix : ""));
    if (stored != _assetLocalPathDic.end() && !stored->second.empty())
        return stored->second;
    std::string path = PackagedPath(name);
    Log::Log(Format("Cannot get the local path based on fileName:{0}, will load default from stream assets path:[{1}]",
                    name, path));
    return path;
}

// A panel already in the pool is answered inside this call, others later, so callers must be ready
// for both. The callback gets null when the panel cannot be had.
void AssetManager::GetPanelGameObject(const std::string& panelName, PanelCallback onResult,
                                      const std::string& bundleName)
{
    Log::Log(bundleName.empty() ? Format("AssetManager.GetPanelGameObject:{0}", panelName)
                                : Format("AssetManager.GetPanelGameObject:{0} from {1}", panelName, bundleName));
    if (tessel::SceneObject* instance = InstanceOf(panelName, bundleName))
        return onResult(instance);
    const std::string path = GetFileLocalPath(bundleName.empty() ? panelName : bundleName, false);
    std::vector<PanelRequest>& requests = _loadingAssetList[path];
    // Listed before the load starts: for a path that is not allowed the routine comes to
    // AnswerRequests without waiting once, and would miss a request added later.
    requests.push_back({panelName, bundleName, std::move(onResult)});
    if (requests.size() > 1)
        Log::LogWarning(Format("Load AssetBundle repeatedly,path :{0} ", path));
    else
        Run(LoadPanelBundle(path));
}

// The path is taken by value because the routine outlives its caller.
tessel::Routine AssetManager::LoadPanelBundle(std::string path)
{
    // Lives in the routine itself, so stopping the routine destroys it and closes the bundle.
    std::optional<Opening> opening;
    tessel::Ref<Bundle> bundle;
    if (BundleTrust::Allows(path)) {
        opening.emplace(path);
        co_await opening->m_Operation;
        bundle = opening->m_Operation->Result();
    }
    if (!bundle) {
        Log::LogError(Format("Failed to load assetbundle with path: {0}!", path));
        AnswerRequests(path, false);
        co_return;
    }
    const auto assets = bundle->LoadAllAsync();
    co_await assets;
    // Gathered after the waiting, so requests that joined meanwhile count too. A request for panel
    // "orrinvale" and one for "auth" from bundle "orrinvale" share a file, which is then entered
    // under "" and under "orrinvale".
    std::set<std::string> bundleNames; // one panel may ask for the file by its own name, another as its bundle
    for (const PanelRequest& request : _loadingAssetList[path])
        bundleNames.insert(request.m_BundleName);
    for (const std::string& bundleName : bundleNames)
        AssetPool::ParseAssetBundle(assets->Result(), bundleName);
    if (bundle)
        bundle->Unload(false);
    AnswerRequests(path, true);
}

void AssetManager::AnswerRequests(const std::string& path, bool loaded)
{
    // A callback may close the plugin. This copy then no longer holds, and the remaining requests
    // go unanswered instead of getting windows in a runtime that has ended.
    const tessel::Turn life = s_Life;
    // Taken out before the first callback, so that one asking for the same file again starts a new
    // load instead of joining a finished one.
    const std::vector<PanelRequest> requests = std::move(_loadingAssetList[path]);
    _loadingAssetList.erase(path);
    for (size_t i = 0; i < requests.size() && life; ++i) {
        const auto& [panelName, bundleName, onResult] = requests[i];
        tessel::SceneObject* instance = loaded ? InstanceOf(panelName, bundleName) : nullptr;
        if (loaded && !instance)
            Log::LogError(
                Format("AssetBundle load success,but file {0} can not load from the assetbundle!", panelName));
        onResult(instance);
    }
}

// The file's path serves as its key in the pool, so a picture loaded before is answered at once.
void AssetManager::LoadLocalImageAsync(const std::string& path, ImageCallback onResult)
{
    SaveFileLocalPathDirect(path, path);
    if (auto* texture = dynamic_cast<Texture*>(AssetPool::GetObject(path, "")))
        onResult(texture);
    else
        Run(LoadImage(path, std::move(onResult)));
}

// Calls back with null on failure. Only a file that exists but cannot be read as a picture is
// logged here.
tessel::Routine AssetManager::LoadImage(std::string path, ImageCallback onResult)
{
    const auto request = Texture::LoadFile("file://" + path);
    co_await request;
    Texture* texture = request->Result();
    if (texture) {
        texture->SetName(path);
        texture->SetWrapMode(tessel::WrapMode::Clamp);
        AssetPool::AddAsset(path, tessel::PassingAssets::Add(texture), 1); // a second load of the file may replace it
    } else if (Files::Exists(path)) {
        Log::LogWarning("资源解析失败： file://" + path + "\nit is no whole PNG or JPEG picture");
    }
    onResult(texture);
}

void AssetManager::Run(tessel::Routine load)
{
    // Finished loads are dropped at each new one, which keeps the list from growing over a long
    // session.
    std::erase_if(s_Loads, [](const tessel::RoutineHandle& other) { return other->IsOver(0); });
    if (Loom* loom = Loom::Current()) {
        tessel::RoutineHandle handle = loom->StartRoutine(std::move(load));
        s_Loads.push_back(std::move(handle));
    }
}

// With two arguments the second is the suffix, not the bundle's name; the asset is then looked for
// under no bundle.
void AssetManager::ReleaseAsset(const std::string& fileName, const std::string& suffix)
{
    ReleaseAsset(fileName, "", suffix);
}

void AssetManager::ReleaseAsset(const std::string& fileName, const std::string& bundleName, const std::string& suffix)
{
    AssetPool::ReleaseAsset(fileName + suffix, bundleName);
}

// Adds the same suffix that InstanceOf looks up, so panel and bundle names must be those given to
// GetPanelGameObject.
void AssetManager::ReleasePanel(const std::string& panelName, const std::string& bundleName)
{
    ReleaseAsset(panelName, bundleName, PanelAssetSuffix);
}
