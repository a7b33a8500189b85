// What is in memory: one record for each loose resource and each bundle in use. A record counts its uses and disposes
// itself when the last one ends. Main thread.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/operation.h"
#include "engine/core/turn.h"
#include "engine/core/value.h"
#include "engine/scene/component.h"
#include "src/resource/load_type.h"

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class ResRequest;
struct ICanLoadResource;
namespace tessel {
class Bundle;
class Sprite;
} // namespace tessel

// A handle on its way to its object. It is wanted until it is answered, disposed, or armed for another load.
struct AssetBack {
    explicit AssetBack(std::shared_ptr<ResRequest> request); // armed for it
    bool IsWanted() const { return static_cast<bool>(m_Turn); }
    bool StillNeedsObj() const; // wanted, and without an object

    // For loaders. Callbacks of a new instance may end this load: then the instance ends too. They may also load more
    // templates; an instance that leads to itself gets no object in the end.
    void Deliver(const std::function<tessel::Value()>& make) const;

    std::shared_ptr<ResRequest> m_Request;
    tessel::Turn m_Turn;
};

class ResourceInfo {
public:
    ResourceInfo(std::string name, ICanLoadResource& resourceMgr) : m_Name(std::move(name)), m_ResourceMgr(resourceMgr)
    {
    }
    ResourceInfo(const ResourceInfo&) = delete;
    virtual ~ResourceInfo() = default;

    int Refn() const { return m_Refn; }
    bool IsDisposed() const { return m_Disposed; }
    void Dispose(); // lets go of everything, whatever the count; its caller holds the record
    void Abandon(); // from now on uses count for nothing: the manager is gone

    // The handles that wait here, oldest first. One leaves when it is answered, disposed or armed for another load.
    void AddBack(AssetBack back) { m_Backs.push_back(std::move(back)); }
    std::optional<AssetBack> FirstBack();
    std::deque<AssetBack> TakeBacks() { return std::exchange(m_Backs, {}); }

    const std::string m_Name;
    ICanLoadResource& m_ResourceMgr;

    bool m_IsLoading = false;     // somebody serves these handles, and goes on until none is left
    tessel::RoutineHandle m_Load; // the one that does so over some frames; it ends with the record
    void EndLoad()
    {
        m_IsLoading = false;
        m_Load = nullptr;
    }

protected:
    virtual void OnDispose() = 0;

private:
    template <class T>
    friend class Use;
    void DecRef()
    {
        if (--m_Refn == 0)
            Dispose();
    }

    int32_t m_Refn = 0;
    bool m_Disposed = false;
    std::deque<AssetBack> m_Backs;
};

// One use of a record, counted for as long as it lives.
template <class T>
class Use {
public:
    Use() = default;
    explicit Use(std::shared_ptr<T> record) : m_Record(std::move(record))
    {
        if (m_Record)
            ++m_Record->m_Refn;
    }
    Use(Use&& other) noexcept = default;
    Use& operator=(Use other) noexcept
    {
        m_Record.swap(other.m_Record);
        return *this;
    }
    ~Use()
    {
        if (m_Record)
            m_Record->DecRef();
    }
    T* operator->() const { return m_Record.get(); }
    T& operator*() const { return *m_Record; }
    explicit operator bool() const { return m_Record != nullptr; }
    const std::shared_ptr<T>& Record() const { return m_Record; }

private:
    std::shared_ptr<T> m_Record;
};

// A loose resource: an asset of the engine's built-in store, a plain file, or a cue sheet.
class AssetInfo : public ResourceInfo {
public:
    AssetInfo(std::string name, LoadType loadType, ICanLoadResource& resourceMgr)
        : ResourceInfo(std::move(name), resourceMgr), m_LoadType(loadType)
    {
    }
    bool AssetObjIsValid() const; // it is loaded
    void LoadAsset(tessel::AssetKind kind);
    tessel::Routine LoadAssetAsync(tessel::AssetKind kind);

    const LoadType m_LoadType; // of the first request
    tessel::Ref<tessel::Asset> m_Asset;
    tessel::Value m_AssetObj; // the cue sheet, for its own loader
    std::string m_strAwb;     // name of the wave bank attached to it

protected:
    void OnDispose() override;

private:
    std::shared_ptr<tessel::Operation<tessel::Asset*>> m_Request; // the load in flight
};

// A bundle file, or a plain file that the manifest lists like one.
//
//   Closed ── asynchronous load ──> Opening ──> Open ── the last use ends ──> Dropped
//     │  ^                             │         ^
//     │  └──── it cannot be opened ────┘         │
//     └── synchronous load, or its bundle still waited to be unloaded
//
// A plain file, and a bundle that is not on the device, stay Closed. The handles of a record wait while anything that
// it needs is Opening.
class ABInfo : public ResourceInfo, public std::enable_shared_from_this<ABInfo> {
public:
    enum class State { Closed, Opening, Open, Dropped };

    ABInfo(std::string abname, bool isAB, ICanLoadResource& resourceMgr);
    ~ABInfo() override;
    void SetDepends(const std::vector<std::shared_ptr<ABInfo>>& depends); // once

    State GetState() const;
    void SetOpening() { m_State = State::Opening; }
    void SetOpened(tessel::Bundle* ab);                      // none: it cannot be opened
    tessel::Bundle* GetBundle() const { return m_AB.Get(); } // none unless it is open
    bool HasAllItNeeds() const;                              // every other bundle that its assets may use is open

    // What its assets may use, whatever is needed first in front, itself last.
    const std::vector<ABInfo*>& Needs() const { return m_Needs; }

    // Loaded under `path`: none, unless the same was loaded before.
    tessel::Asset* GetAsset(tessel::AssetKind kind, const std::string& path) const;
    tessel::Asset* LoadAsset(tessel::AssetKind kind, const std::string& path);
    tessel::Routine LoadAssetAsync(tessel::AssetKind kind, std::string path); // GetAsset has it afterwards

    // Sprites of an atlas by name: copies that end with the record. None when there is no such atlas.
    using SpriteMap = std::map<std::string, tessel::Ref<tessel::Sprite>>;
    const SpriteMap* GetAtlas(const std::string& path) const;
    const SpriteMap* LoadAtlas(const std::string& path);
    tessel::Routine LoadAtlasAsync(std::string path);

    const bool m_IsAB;                                             // false: a plain file
    bool m_KeepsObjects = false;                                   // what was loaded from it stays when it is dropped
    bool m_IsReplaced = false;                                     // another record has its name by now
    std::shared_ptr<tessel::Operation<tessel::Bundle*>> m_Opening; // in flight

protected:
    void OnDispose() override;

private:
    using Key = std::pair<tessel::AssetKind, std::string>;
    void Note(const Key& key, tessel::Asset* asset, int64_t begin, bool isAsync);

    State m_State = State::Closed;
    tessel::Ref<tessel::Bundle> m_AB;
    std::vector<Use<ABInfo>> m_Depends;
    std::vector<ABInfo*> m_Needs; // alive through m_Depends
    std::map<Key, tessel::Ref<tessel::Asset>> m_Assets;
    std::map<Key, std::shared_ptr<tessel::Operation<tessel::Asset*>>> m_Requests; // loads in flight
    std::map<std::string, SpriteMap> m_Atlas;
};

// An open bundle without a record. It is unloaded in its turn, or taken back when somebody asks for it before.
struct UnloadAbInfo {
    std::string abname;
    tessel::Ref<tessel::Bundle> ab;
    bool isReplaced; // it is not taken back
};
