// The load queue: opens bundles and loads assets a little each frame, at most one step at once and one new routine.
//
// The resource manager hands it work and hears of each end. Openings and loose resources go first, the newest before
// the others; then open bundles whose handles wait, the oldest before the others.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/resource/i_load_queue_owner.h"

#include <variant>

class LocalLoader : public BaseUtil::ASingleton<LocalLoader> {
public:
    void ReportTo(ILoadQueueOwner& owner) { m_Owner = &owner; } // before any work comes
    void Update();                                              // the frame step
    void Dispose() override;

    // Queued.
    void LoadAsset(const std::shared_ptr<AssetInfo>& asset);
    void LoadAssetBundle(const std::shared_ptr<ABInfo>& ab);
    void LoadAssetFromAB(const std::shared_ptr<ABInfo>& ab); // answers the handles that wait for an open bundle
    bool IsAnswering(const ABInfo& ab) const;

    // Now.
    static void LoadAssetSync(AssetInfo& asset);
    tessel::Bundle* LoadAssetBundleSync(const std::string& abname); // an opening in flight is finished and taken over
    static void LoadAssetFromABSync(ABInfo& ab, const AssetBack& back);

    uint32_t m_SyncLoadNum = 0; // not 0: a step at once each frame, and routines only while more than so many wait
    int32_t m_Loadn = 0;        // templates copied in this frame

    // Milliseconds of each opening by bundle, while speed statistics are on.
    using LoadTimes = std::map<std::string, std::vector<int64_t>>;
    const LoadTimes& ABLoadTimes() const { return m_ABLoadTimes; }
    const LoadTimes& ABAsyncLoadTimes() const { return m_ABAsyncLoadTimes; }

private:
    friend class BaseUtil::NonPublicCtor<LocalLoader>;
    LocalLoader() = default;

    // A bundle whose last user let go is not opened any more; a loose resource is held until it is loaded.
    using Queued = std::variant<Use<AssetInfo>, std::weak_ptr<ABInfo>>;
    std::optional<Queued> TakeNewest(); // without those that nobody needs any more
    void StartAsync();
    void StepAtOnce();

    tessel::Routine OpenAsync(std::string abname);
    tessel::Routine LoadAsync(Use<AssetInfo> asset);
    tessel::Routine AnswerAsync(std::shared_ptr<ABInfo> ab);
    void AnswerOne(const std::shared_ptr<ABInfo>& ab);
    void Finish(const std::shared_ptr<ABInfo>& ab);

    enum class LoadMode { None, Sync, Async };
    struct Answering {
        Use<ABInfo> m_AB;
        LoadMode m_Mode = LoadMode::None;
    };

    ILoadQueueOwner* m_Owner = nullptr;
    std::vector<Queued> m_Reses;
    std::vector<Answering> m_ABs;
    std::map<std::string, std::shared_ptr<tessel::Operation<tessel::Bundle*>>> m_CreateABs; // openings in flight
    LoadTimes m_ABLoadTimes, m_ABAsyncLoadTimes;
};
