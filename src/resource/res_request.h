// The handle of one load. Whoever asked keeps it, waits for it, and disposes it to release the resource. One that is
// dropped without disposal, on whatever thread, is released on the main thread in the next frame.
#pragma once
#include "engine/core/routine.h"
#include "src/resource/resource_info.h"

class ResRequest : public tessel::Wait, public std::enable_shared_from_this<ResRequest> {
public:
    ResRequest() = default;
    explicit ResRequest(std::string name) : m_Name(std::move(name)) {}
    ResRequest(std::string name, LoadType loadType, std::shared_ptr<AssetInfo> assetInfo);
    ResRequest(std::string name, LoadType loadType, std::shared_ptr<ABInfo> abinfo);
    ~ResRequest() override;

    // Arms the handle, a disposed one too: it uses the record from now on and waits for its object.
    void SetAsset(std::string name, LoadType loadType, std::shared_ptr<AssetInfo> assetInfo);
    void SetABInfo(std::string name, LoadType loadType, std::shared_ptr<ABInfo> abinfo);
    const std::shared_ptr<AssetInfo>& GetAssetInfo() const { return m_AssetInfo.Record(); }
    const std::shared_ptr<ABInfo>& GetABInfo() const { return m_ABInfo.Record(); }
    void UseAssetInfo(std::shared_ptr<AssetInfo> assetInfo) { m_AssetInfo = Use<AssetInfo>(std::move(assetInfo)); }
    void UseABInfo(std::shared_ptr<ABInfo> abinfo) { m_ABInfo = Use<ABInfo>(std::move(abinfo)); }

    // The engine asset; an inactive instance of a template; the bytes of a text or a file; none while nothing is
    // loaded, and when nothing could be.
    const tessel::Value& Obj() const { return m_Obj; }
    void SetObj(tessel::Value object) { m_Obj = std::move(object); }
    void SetReady(); // answered, with or without an object
    template <class T>
    T* ObjAs() const // none when it is something else
    {
        return m_Obj.To<T*>();
    }

    bool Ready() const { return m_State == State::Ready || !m_Obj.IsNone(); }
    bool keepWaiting() const { return m_State == State::Waiting; } // nothing comes to a disposed one any more
    bool IsOver(float) override { return !keepWaiting(); }
    bool CheckNotNull() const { return m_State != State::Disposed; }
    bool IsUpToDate() const; // who loads the same now gets the same: not after the manager's DisposeAll or an update
    std::string GetPath() const; // of the loose resource, or the bundle entry that holds the name
    int64_t GetSize() const;     // bytes of that entry; 0 for a loose resource

    std::shared_ptr<ResRequest> Share() const; // another handle of the same object, which must not be a template's

    // Releases the resource, once. The instance of a template ends; any other object stays readable.
    void Dispose();
    static void DisposeDropped(); // for the frame step

    // Only with ResourceConfig::s_Profiler: every armed handle with the calls that armed it, and when.
    static std::map<int32_t, std::string> GetResRequests(); // names
    static std::optional<std::string> GetTrace(const std::string& name, int32_t guid);
    static float GetTime(const std::string& name); // the latest, seconds since the start; 0: none
    static void DisposeAll();

    // What scripts may write besides. A load under way keeps its type.
    LoadType GetLoadType() const { return m_LoadType; }
    void SetLoadType(LoadType loadType);
    bool GetReady() const { return m_State == State::Ready; }
    void MarkReady(bool ready);

    std::string m_Name;
    LoadType m_LoadType = LoadType::Unknown;
    int32_t m_nCustomParam = -1; // the caller's own
    tessel::Value m_RemoteInfo;  // the scripts' own

private:
    friend struct AssetBack;
    enum class State { Waiting, Ready, Disposed };

    // What ends with a handle. Any thread may move one, only the main thread lets go.
    struct Held {
        void Release();
        LoadType m_LoadType;
        int32_t m_ProfileId;
        tessel::Value m_Obj;
        Use<AssetInfo> m_AssetInfo;
        Use<ABInfo> m_ABInfo;
    };
    struct ReleaseStack;
    static ReleaseStack s_Dropped;
    Held TakeHeld();
    void Arm(std::string name, LoadType loadType);

    tessel::Value m_Obj;
    Use<AssetInfo> m_AssetInfo;
    Use<ABInfo> m_ABInfo;
    State m_State = State::Waiting;
    tessel::Turns m_Loads;   // the load that it was armed for, until that is answered
    int32_t m_ProfileId = 0; // 0: not profiled
    int m_Depth = 0;         // how many deliveries led to this load, each by the callbacks of the one before
    inline static int s_Depth = 0;
};
using ResRequestPtr = std::shared_ptr<ResRequest>;

void DescribeResRequest();
