// Keeps the cue sheets of one kind of sound loaded. A sheet is held (it has references), pooled (it has none, and goes
// once it is old and idle) or on its way; releases may come before it arrives.
#pragma once
#include "src/resource/res_request.h"

enum class ResState {
    Invalid = -1,
    Valid,            // held
    AutoRelease,      // pooled
    AsyncLoading,     // will be held
    AsyncRelease,     // will be pooled
    AsyncForceRelease // will be disposed
};
const char* NameOf(ResState state);

class AcbResourceClass {
public:
    static constexpr int32_t C_FORCERELEASETAG = -9999;
    static constexpr int32_t kNever = -1;

    // The pool is examined every so many seconds, or kNever; a sheet's age counts in ticks from the end of its load.
    AcbResourceClass(int32_t nReleaseDeltaTime, int32_t nAcbCanDisposeTime)
        : m_nCheckDeltaTime(nReleaseDeltaTime), m_nAcbCanDisposeTime(nAcbCanDisposeTime)
    {
    }

    ResState GetResourceState(const std::string& acb) const;
    ResRequestPtr GetResRequest(const std::string& acb) const; // of a held or pooled sheet
    int32_t GetRetainCount(const std::string& acb) const;

    // Without `bAutoRelease` the caller holds one more reference.
    int32_t SyncLoadAcb(const std::string& acb, bool bAutoRelease);   // 0, or -1 with an error line
    tessel::Routine AsyncLoadAcb(std::string acb, bool bAutoRelease); // until it is settled; must not outlive the cache
    void ReleaseAcb(const std::string& acb, bool bForceRelease);      // forced: whatever holds or plays it
    void ClearAllAcbResource();

    void LateUpkeep(); // once a frame
    static int32_t GetAudioManagerSecTick();

private:
    int32_t LoadAcbSync(const std::string& acb, bool bAutoRelease);
    tessel::Routine LoadAcbAsync(std::string acb);
    bool IsLoading(const std::string& acb) const { return GetResourceState(acb) >= ResState::AsyncLoading; }
    void AddResource(const std::string& acb, ResRequestPtr request);
    int32_t StopAutoRelease(const std::string& acb);
    void ReleaseRetainCount(const std::string& acb);
    void DisposeAcb(const std::string& acb);
    void CheckAndReleaseRes();

    const int32_t m_nCheckDeltaTime, m_nAcbCanDisposeTime;
    float m_fDeltaTime = 0;
    std::map<std::string, ResRequestPtr> m_Name2AcbRes, m_Name2AutoReleaseAcbRes; // no name is in both
    std::map<std::string, int32_t> m_Name2Ref;                                    // of those held or on their way
};
