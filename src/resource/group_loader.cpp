/*
 * Gathers load requests under one name and calls a finish function once all are done. Single
 * loads, whole groups and loads recorded from elsewhere enter the handles through Join. Update
 * drops the disposed ones and lets CheckFinish see whether the rest are done. New registers the
 * group with the resource manager, and Dispose takes it out again.
 */
#include "src/resource/group_loader.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

namespace {
// A disposed handle holds nobody up.
bool IsDone(const ResRequestPtr& request)
{
    return request->Ready() || !request->CheckNotNull();
}

bool IsScript(LoadType loadType)
{
    return loadType == LoadType::Lua || loadType == LoadType::LuaBytes;
}

} // namespace

// By the suffix of what is no script. A sprite of an atlas has none.
bool IsOfType(std::string_view name, LoadType loadType)
{
    static const std::map<LoadType, std::vector<std::string_view>> s_Suffixes{
        {LoadType::SceneObject, {".prefab"}},
        {LoadType::EngineObject, {".tessel"}},
        {LoadType::Sprite, {".sprite", ""}},
        {LoadType::SpriteAtlas, {".spriteatlas"}},
        {LoadType::Text, {".txt", ".json", ".bytes", ".csv", ".cfg"}},
        {LoadType::Audio, {".sound", ".wav"}},
        {LoadType::Mat, {".mat"}},
        {LoadType::CSV, {".csv"}},
        {LoadType::Texture, {".png", ".jpg"}},
        {LoadType::Config, {".cfg"}},
        {LoadType::VideoClip, {".movie"}}};
    const auto suffixes = s_Suffixes.find(loadType);
    // A kind that isn't in the table takes any name. Without a dot, rfind gives npos, which min
    // turns into the length: the suffix is then empty instead of substr throwing. So "a.b.png"
    // gives ".png", and "hero" fits only Sprite.
    return suffixes == s_Suffixes.end() ||
           std::ranges::count(suffixes->second, name.substr(std::min(name.rfind('.'), name.size())));
}

std::shared_ptr<GroupLoader> GroupLoader::New(std::string name)
{
    // The group must be owned by a shared pointer from the start, as recording and finishing
    // obtain further ones from it.
    std::shared_ptr<GroupLoader> group(new GroupLoader(std::move(name)));
    ResourceManager::Instance()->RegLoader(group);
    return group;
}

ResRequestPtr GroupLoader::Join(const ResRequestPtr& request)
{
    // After Dispose the caller still gets its request, but the group no longer holds it.
    if (request && !disposed)
        handles.insert(request);
    return request;
}

ResRequestPtr GroupLoader::LoadAsync(const std::string& file, LoadType loadType)
{
    return Join(ResourceManager::Instance()->AsyncLoadAsset(file, loadType));
}

ResRequestPtr GroupLoader::LoadSync(const std::string& file, LoadType loadType)
{
    return Join(ResourceManager::Instance()->SyncLoadAsset(file, loadType));
}

void GroupLoader::LoadGroup(const std::string& pattern, LoadType loadType)
{
    std::map<std::string, std::string> files;
    ResourceManager* manager = ResourceManager::Instance();
    const std::string ending = tessel::Lower(pattern);
    IsScript(loadType) ? manager->GetNames(ending, files) : manager->GetOtherNames(ending, files);
    // The ending alone doesn't settle the kind: "n" matches both "a.png" and "a.json", and for
    // Texture only the first stays.
    if (!IsScript(loadType))
        std::erase_if(files, [&](auto& entry) { return !IsOfType(entry.first, loadType); });
    if (files.empty())
        tessel::Log::Once(tessel::LogKind::Warning,
                          "The group \"" + name + "\" loads nothing: no name of this kind ends in \"" + pattern + "\"");
    for (auto& [file, path] : files)
        LoadAsync(file, loadType);
}

void GroupLoader::UnLoad(const ResRequestPtr& request)
{
    // Only a pending request is let go this way, without being disposed of; a ready one stays with
    // the group.
    if (request && !request->Ready())
        handles.erase(request);
}

void GroupLoader::BeginRecord()
{
    LogWrapper::LogAssert(!m_Recorder, "BeginRecord Already");
    // A second call keeps the first recorder. Overwriting it would lose the only value by which
    // EndRecord can remove it.
    if (m_Recorder)
        return;
    // A shared pointer in here would form a ring, the group holding the recorder and the recorder
    // the group.
    m_Recorder = [self =
                      weak_from_this()](const ResRequestPtr& request) { // a disposed group is kept by its script alone
        if (auto group = self.lock())
            group->Join(request);
    };
    ResourceManager::Instance()->m_OnLoadResource.Add(m_Recorder);
}

void GroupLoader::EndRecord()
{
    LogWrapper::LogAssert(bool(m_Recorder), "Not BeginRecord Yet");
    ResourceManager::Instance()->m_OnLoadResource.Remove(std::exchange(m_Recorder, nullptr));
}

void GroupLoader::OnFinish(FinishFunction func)
{
    LogWrapper::LogAssert(!m_Func, "Can Not OnFinish Twices");
    m_Func = std::move(func);
    // When everything is done already, or nothing was loaded, the function is called right here,
    // before OnFinish returns.
    CheckFinish();
}

void GroupLoader::CheckFinish()
{
    if (!m_Func || !std::all_of(handles.begin(), handles.end(), IsDone))
        return;
    // Taken out before the call, so that the function can set a new one and load more with the
    // same group.
    const auto func = std::exchange(m_Func, nullptr);
    const auto done = std::exchange(handles, {}); // loads of the call still find in memory what nobody else holds
    try {
        func(shared_from_this());
    } catch (...) {
        // What the function throws ends here and doesn't reach Update or OnFinish. It isn't called
        // a second time.
        tessel::Log::CurrentException("the finish function of the load group " + name);
    }
}

void GroupLoader::Update()
{
    if (disposed) // scripts may say so too
        return;
    std::erase_if(handles, [](auto& request) { return !request->CheckNotNull(); });
    CheckFinish();
}

double GroupLoader::GetProgress() const
{
    // Three of four done give 0.75. An empty group counts as complete, which also avoids dividing
    // zero by zero; that is its state after finishing too.
    return handles.empty() ? 1 : double(std::count_if(handles.begin(), handles.end(), IsDone)) / double(handles.size());
}

int64_t GroupLoader::GetSize() const
{
    std::map<std::string, int64_t> sizes;
    // Keyed by path, so a file counts once however many requests it has: two for a file of 10
    // bytes and one for another of 5 give 15.
    for (auto& request : handles)
        sizes[request->GetPath()] = request->GetSize();
    int64_t sum = 0;
    for (auto& [path, size] : sizes)
        sum += size;
    return sum;
}

std::map<std::string, int32_t> GroupLoader::GetResources() const
{
    std::map<std::string, int32_t> counts;
    // A new path starts at zero, so the result is the number of requests for each file.
    for (auto& request : handles)
        ++counts[request->GetPath()];
    return counts;
}

void GroupLoader::SetLast()
{
    ResourceManager::Instance()->SetLast(this);
}

void GroupLoader::Dispose()
{
    // The flag is set first: a second call does nothing, and Join takes in nothing from here on.
    if (std::exchange(disposed, true))
        return;
    if (m_Recorder) {
        // Ends a recording still open, or the manager's event would keep the recorder.
        EndRecord();
        LogWrapper::LogWarning("Lack Of EndRecord", name);
    }
    handles.clear();
    m_Func = nullptr;
    // Has to stay last, since the group may be destroyed in this call and no member can be touched
    // after it.
    ResourceManager::Instance()->UnregLoader(this); // maybe the last to hold it
}
