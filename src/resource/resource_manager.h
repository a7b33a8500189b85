// Every resource by its short name. The lookup finds it; this half loads it, over some frames when asked to, counts the
// handles that use it, and unloads it when the last one is gone.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/resource/res_request.h"
#include "src/resource/resource_lookup.h"

#include <set>

namespace tessel {
class LuaState;
}
class GroupLoader;

class ResourceManager : public BaseUtil::ASingleton<ResourceManager>, public ResourceLookup {
public:
    bool Init();                // false: the client cannot start
    void Update(float deltaMs); // the frame step
    void Dispose() override;
    bool IsReady() const { return LocalManifest() != nullptr; }

    // None, with an error line, when the name is found nowhere. Otherwise the handle is ready on return, or in a later
    // frame, or at once when everything is in memory. What cannot be loaded leaves it ready without an object.
    ResRequestPtr SyncLoadAsset(const std::string& name, LoadType loadType);
    ResRequestPtr AsyncLoadAsset(const std::string& name, LoadType loadType);
    // The same into the caller's handle; the asynchronous one ends when it is ready.
    tessel::Routine SyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request);
    tessel::Routine AsyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request);
    // The path of the file that holds the resource; empty when there is none.
    std::string LoadAsset(const std::string& name, LoadType loadType, bool bDontSetAndroidStreamingPath) override;

    // A pinned bundle is open, with all that it needs, until it is let go, however often it was pinned. Its assets stay
    // then, and so do the bundles that it needed, until everything is let go.
    void CacheAB(const std::string& abname);
    tessel::Asset* LoadABAsset(const std::string& abname, const std::string& assetName);
    void DiposeAB(const std::string& abname);
    void PinShaders(); // the client's own pin, which nobody takes away

    // For the hot update, when files have come. Bundles whose file was replaced, and those that need them, as all do
    // the shaders, stay as they are for whoever holds a handle, and pins and later loads get the new ones. New shaders
    // count for the others once all that is open can be opened again, at the latest when the update is over.
    void SetReplacedAside(bool isOver = false);

    bool IsLoaded(const std::string& name); // can be loaded without a download
    bool IsLoadedAb(const std::string& abname) const;
    tessel::Bundle* GetLoadedAB(const std::string& abname) const;
    int64_t GetSize(const std::string& name) const { return IsReady() ? LocalManifest()->GetSize(name) : 0; }

    // Handles that were armed for a load, and those that became ready. A callback that throws does not stop the others.
    using OnLoadResource = tessel::Event<const ResRequestPtr&>;
    OnLoadResource m_OnLoadResource, m_OnLoadedResource;

    // Stepped every frame in this order, and kept until they unregister.
    void RegLoader(std::shared_ptr<GroupLoader> loader) { m_Loaders.push_back(std::move(loader)); }
    void UnregLoader(const GroupLoader* loader);
    void SetLast(const GroupLoader* loader);

    void LoadLods(tessel::LuaState& lua); // names that the other detail levels use instead

    // Lets go of everything but the shaders, whoever still holds a handle. Handles that wait become ready without an
    // object.
    void DisposeAll();

    // For diagnostics.
    std::vector<std::string> GetAssets() const, GetABs() const;    // names of all records
    std::map<int32_t, std::string> GetResRequests() const;         // live handles, while they are profiled
    using LoadTimes = std::map<std::string, std::vector<int64_t>>; // milliseconds, while speed statistics are on
    const LoadTimes& AssetLoadTimes() const { return m_AssetLoadTimes; }
    const LoadTimes& AssetAsyncLoadTimes() const { return m_AssetAsyncLoadTimes; }

    // For records.
    void AddAssetLoadTime(const std::string& path, int64_t milliseconds, bool isAsync) override;
    void DelAssetInfo(AssetInfo& record) override;
    void DelABInfo(ABInfo& record) override;

private:
    friend class BaseUtil::NonPublicCtor<ResourceManager>;
    ResourceManager() = default;

    // The way of a load: resource_load.cpp has it in this order.
    std::string PrepareName(const std::string& name, LoadType loadType) const;
    void TellMissing(const std::string& name, LoadType loadType);
    ResRequestPtr Load(const std::string& asked, LoadType loadType, bool isAsync, ResRequestPtr request);
    void Begin(const AssetBack& back);
    void End(const ResRequestPtr& request);
    void End(const AssetBack& back); // unless it is not wanted any more
    // Handles that cannot be answered at once wait with their record, for one routine that serves them all.
    template <class Record>
    void LoadOverFrames(const std::shared_ptr<Record>& record);

    void LoadFromResource(const ResRequestPtr& request, const std::string& name, LoadType loadType, bool isAsync);
    static void LoadNow(AssetInfo& asset);
    void Answer(AssetInfo& asset);
    tessel::Routine LoadForBacks(std::shared_ptr<AssetInfo> asset);

    void LoadFromAB(const ResRequestPtr& request, const std::string& name, LoadType loadType, bool isAsync);
    std::shared_ptr<ABInfo> LoadAB(const std::string& abname); // the record, with those of all that it needs
    bool CheckDownloaded(const std::string& abname) const;     // with an error line when it is not
    void OpenOverFrames(const ABInfo& record);                 // and all that it needs
    void OpenNow(const ABInfo& record);
    bool SaveFromUnloading(ABInfo& record); // true: its bundle was still open, and is its own again
    void BeginOpening(ABInfo& ab);
    void FinishOpening(ABInfo& ab);
    std::optional<AssetBack> FirstToLoad(ABInfo& ab);
    tessel::Routine LoadForBacks(std::shared_ptr<ABInfo> ab);

    Use<ABInfo> Pin(const std::string& abname);
    void NoteShaders();
    void KeepObjects(ABInfo& record); // also when it is dropped
    bool IsReplaced(const ABInfo& record);
    void UnloadOldest();

    std::map<std::string, std::shared_ptr<AssetInfo>> m_Assets;
    std::map<std::string, std::shared_ptr<ABInfo>> m_ABs;
    std::vector<std::shared_ptr<ABInfo>> m_SetAside; // replaced ones that are still in use
    std::map<std::string, Use<ABInfo>> m_Caches;     // pinned
    Use<ABInfo> m_Shaders;                           // the client's own pin
    std::string m_KnownShaders;                      // the file that all open bundles know; empty without shaders
    std::map<const ABInfo*, Use<ABInfo>> m_Kept;     // what objects may use that stay without their bundle
    std::deque<UnloadAbInfo> m_UnloadAbInfos;        // oldest first
    std::vector<std::shared_ptr<GroupLoader>> m_Loaders, m_SteppedLoaders;
    std::map<std::string, std::string> m_HighReses, m_LowReses;
    std::set<std::string> m_Missing; // names that were looked for among all others, which takes a while
    LoadTimes m_AssetLoadTimes, m_AssetAsyncLoadTimes;
    float m_UsedTime = 0; // milliseconds since the manifest was last offered to be saved
};
