// Loads that scripts wait for together: how far they are, and one call when all are ready.
//
// The resource manager keeps and steps a group until it is disposed, also when its script holds it no longer.
#pragma once
#include "src/resource/res_request.h"

#include <set>

bool IsOfType(std::string_view name, LoadType loadType); // by its ending

class GroupLoader : public std::enable_shared_from_this<GroupLoader> {
public:
    static std::shared_ptr<GroupLoader> New(std::string name);

    ResRequestPtr LoadAsync(const std::string& file, LoadType loadType);
    ResRequestPtr LoadSync(const std::string& file, LoadType loadType);
    void LoadGroup(const std::string& pattern, LoadType loadType); // every name of that type that ends so
    void UnLoad(const ResRequestPtr& request);                     // the group goes on without it; a ready one stays
    void BeginRecord();                                            // every load of the whole client joins the group…
    void EndRecord();                                              // …until here

    using FinishFunction = tessel::Delegate<void(std::shared_ptr<GroupLoader>)>;
    // Called once, at once when nothing is left to wait for: say it after the loads. It may set the next one.
    void OnFinish(FinishFunction func);
    void CheckFinish();
    void Update(); // the frame step

    double GetProgress() const;                          // 0…1
    int64_t GetSize() const;                             // bytes of the files behind its loads, each once
    std::map<std::string, int32_t> GetResources() const; // those files, with the number of loads from each
    void SetLast();                                      // it is stepped after all others
    void Dispose();                                      // its handles belong to whoever asked for them

    bool disposed = false;

private:
    explicit GroupLoader(std::string name) : name(std::move(name)) {}
    ResRequestPtr Join(const ResRequestPtr& request);

    const std::string name;
    std::set<ResRequestPtr> handles;
    FinishFunction m_Func;
    tessel::Delegate<void(const ResRequestPtr&)> m_Recorder; // none unless it is recording
};
