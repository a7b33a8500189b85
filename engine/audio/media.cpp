/*
 * Holds the state that sounds and movies share: whether a key was given, the registered project
 * and the manager object. Control names are looked up in that project. Shutdown stops the cues and
 * clears key and project, but keeps the manager object.
 */
#include "engine/audio/media.h"

#include "engine/audio/cue_sheet.h"
#include "engine/core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>

namespace tessel {

namespace {
bool s_HasDecrypter = false;
ProjectFile s_Project;
Ref<SceneObject> s_ManagerObject;
} // namespace

double Media::Now()
{
    return Time::UnscaledNow();
}

void Media::InitDecrypter(const DecrypterConfig& config)
{
    s_HasDecrypter = !config.m_Key.empty();
}

bool Media::HasDecrypter()
{
    return s_HasDecrypter;
}

bool Media::RegisterProject(const std::string& path)
{
    std::string reason;
    auto project = LoadMediaFile<ProjectFile>(path, reason);
    if (!project) {
        Log::Error("The sound project cannot be registered: " + reason);
        return false;
    }
    // Replaced only after a successful parse, so a failed registration leaves the former project
    // in force.
    s_Project = std::move(*project);
    return true;
}

void Media::UnregisterProject()
{
    s_Project = {};
}

bool Media::HasControl(const std::string& name)
{
    // With no project registered the list is empty and every name is refused.
    return std::ranges::count(s_Project.m_Controls, name) > 0;
}

SceneObject* Media::ManagerObject()
{
    if (!s_ManagerObject)
        s_ManagerObject = new SceneObject("Media");
    return s_ManagerObject.Get();
}

void Media::Shutdown()
{
    CueSheet::StopAll();
    UnregisterProject();
    s_HasDecrypter = false;
}

} // namespace tessel
