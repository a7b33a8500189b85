// What the two audio managers have in common.
#pragma once
#include "engine/core/routine.h"
#include "src/resource/res_request.h"

class Task;
namespace tessel {
class AudioClip;
}

// Keys of the engine's preferences: both managers share one stored volume of each kind.
inline constexpr const char *BGM_VOLUME_PREF = "BGMVolume", *SOUND_VOLUME_PREF = "SoundVolume",
                            *VOICE_VOLUME_PREF = "VoiceVolume";

inline constexpr int32_t kNoPlay = -1; // in place of a playing id

// For values from scripts. False comes with a warning.
bool AcceptSpeed(float speed);
bool AcceptCue(const std::string& acb, const std::string& cue); // both are named

// In plain words, beside the line that the manager writes: `request` is the operation that loads it.
void TellSheetNotLoaded(const std::string& acb, const char* request);

// None when there is no such name, and while the client ends.
ResRequestPtr LoadAudioSync(const std::string& name, LoadType loadType);
ResRequestPtr LoadAudioAsync(const std::string& name, LoadType loadType);
std::string MediaFilePath(const std::string& name);      // as the middleware reads it; empty: none
tessel::AudioClip* ClipOf(const ResRequestPtr& request); // likewise SheetOf: after App.DisposeAll it loads again
void ReleaseRequest(ResRequestPtr& request);             // disposes and clears it; it may be none

tessel::Routine SoundSeconds(float seconds); // as sounds run: they stand still while the application is paused

// Tasks of the scheduler that end with their owner: their routines may use `this` after a wait.
class OwnedTasks {
public:
    OwnedTasks() = default;
    OwnedTasks(const OwnedTasks&) = delete;
    ~OwnedTasks() { StopAll(); }

    void Start(tessel::Routine routine); // its first step runs inside the call
    void StopAll();

private:
    std::vector<std::weak_ptr<Task>> m_Tasks;
};
