/*
 * Gives both audio managers their common ground: checks on values from scripts, loading through
 * the resource manager, a wait measured on the sound clock, and tasks tied to an owner. Loads
 * yield a request that the caller keeps, reads through ClipOf and gives back with ReleaseRequest.
 * The checks only report and answer; it is the caller who drops the play.
 */
#include "src/audio/audio_common.h"

#include "engine/assets/data_asset.h"
#include "engine/audio/media.h"
#include "engine/core/log.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/renew.h"
#include "src/resource/resource_manager.h"

#include <cmath>

namespace {

ResourceManager* Resources()
{
    return BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
}

// Another name loads nothing, and without a word.
void CheckSheetName(const std::string& name, LoadType loadType)
{
    // Only a warning: the load still goes ahead with the name as given.
    if (loadType == LoadType::CueSheetAudio && !name.ends_with(".acb"))
        tessel::Log::Once(tessel::LogKind::Warning,
                          "There is no cue sheet \"" + name + "\": the name of one ends in \".acb\"");
}

} // namespace

bool AcceptCue(const std::string& acb, const std::string& cue)
{
    const bool isNamed = !acb.empty() && !cue.empty();
    if (!isNamed)
        tessel::Log::Once(tessel::LogKind::Warning, "A sound needs the names of its cue sheet and its cue, and got \"" +
                                                        acb + "\" and \"" + cue + "\"");
    return isNamed;
}

void TellSheetNotLoaded(const std::string& acb, const char* request)
{
    tessel::Log::Once(tessel::LogKind::Warning, "The cue sheet \"" + acb + "\" is not loaded yet: ask for it with " +
                                                    request + ", some frames before its first sound");
}

bool AcceptSpeed(float speed)
{
    // NaN fails the comparison and infinity the second test, so neither reaches a player.
    const bool isSound = speed > 0 && std::isfinite(speed);
    if (!isSound)
        LogWrapper::LogWarning("[Audio] a play speed must be above 0, refused:", speed);
    return isSound;
}

ResRequestPtr LoadAudioSync(const std::string& name, LoadType loadType)
{
    CheckSheetName(name, loadType);
    return Resources() ? Resources()->SyncLoadAsset(name, loadType) : nullptr;
}

ResRequestPtr LoadAudioAsync(const std::string& name, LoadType loadType)
{
    CheckSheetName(name, loadType);
    return Resources() ? Resources()->AsyncLoadAsset(name, loadType) : nullptr;
}

std::string MediaFilePath(const std::string& name)
{
    return Resources() ? Resources()->LoadAsset(name, LoadType::CueSheetAudio, true) : "";
}

tessel::AudioClip* ClipOf(const ResRequestPtr& request)
{
    // Comes before the object is read, because a request whose asset was disposed has to load
    // again first.
    Renew(request, LoadType::Audio);
    return request ? request->ObjAs<tessel::AudioClip>() : nullptr;
}

void ReleaseRequest(ResRequestPtr& request)
{
    // The caller's pointer is already empty while Dispose runs, so a second release of the same
    // variable finds nothing to do.
    if (const auto taken = std::exchange(request, nullptr))
        taken->Dispose();
}

tessel::Routine SoundSeconds(float seconds)
{
    // The end is fixed once and compared each frame, so the wait overshoots by up to a frame but
    // does not add up errors. Zero or negative seconds end without waiting.
    const double end = tessel::Media::Now() + seconds;
    while (tessel::Media::Now() < end)
        co_await tessel::NextFrame{};
}

void OwnedTasks::Start(tessel::Routine routine)
{
    TaskManager* scheduler = TaskManager::Instance();
    if (!scheduler)
        return LogWrapper::LogError("[Audio] nothing can be loaded or faded: the scene has no TaskManager");
    // Finished tasks are dropped at each start, which keeps the list from growing with every sound
    // played.
    std::erase_if(m_Tasks, [](auto& task) { return task.expired(); });
    // Held weakly, so this list does not keep a task alive. When the scheduler finds no task for
    // the id, there is nothing left to stop.
    if (auto task = scheduler->FindTask(scheduler->StartTask(std::move(routine))))
        m_Tasks.push_back(task);
}

void OwnedTasks::StopAll()
{
    // The list is emptied before the first Stop, so a change to m_Tasks during the loop cannot
    // disturb the iteration.
    for (auto& owned : std::exchange(m_Tasks, {}))
        if (auto task = owned.lock())
            task->Stop();
}
