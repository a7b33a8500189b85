// A sound bank in memory: named cues, and the playbacks made of them.
#pragma once
#include "engine/audio/media_files.h"
#include "engine/core/operation.h"

#include <memory>

namespace tessel {

class Playback;

class CueSheet {
public:
    // None, with a warning entry that says why, when a file is missing or faulty. `wavesPath` may be empty.
    static std::shared_ptr<CueSheet> Load(const std::string& sheetPath, const std::string& wavesPath);
    static std::shared_ptr<Operation<std::shared_ptr<CueSheet>>> LoadAsync(std::string sheetPath,
                                                                           std::string wavesPath);
    explicit CueSheet(std::vector<CueInfo> cues);
    CueSheet(const CueSheet&) = delete;
    ~CueSheet();

    const std::vector<CueInfo>& Cues() const { return m_Cues; }
    const CueInfo* Find(const std::string& cue) const;
    bool Has(const std::string& cue) const { return Find(cue) != nullptr; }
    std::optional<WaveInfo> Wave(const std::string& cue) const;

    bool IsUnused() const; // nothing of it plays, is paused or is prepared
    void Dispose();        // stops its playbacks; it has no cues from then on

private:
    friend class CuePlayer;
    friend struct Media;
    void Enlist(std::shared_ptr<Playback> playback);
    void StopPlaybacks();
    static void StopAll();

    std::vector<CueInfo> m_Cues;
    std::vector<std::shared_ptr<Playback>> m_Playbacks;
};

} // namespace tessel
