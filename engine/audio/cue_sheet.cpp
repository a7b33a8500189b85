/*
 * Loads sheets, looks up their cues and keeps a share in the playbacks made of them, so that these
 * end with the sheet. The constructor enters each sheet in a static list and the destructor
 * removes it, which lets StopAll reach every living sheet.
 */
#include "engine/audio/cue_sheet.h"

#include "engine/assets/assets.h"
#include "engine/audio/playback.h"

#include <algorithm>

namespace tessel {

namespace {

// Never freed: a sheet may be held by another static.
std::vector<CueSheet*>& AllSheets()
{
    static auto* sheets = new std::vector<CueSheet*>;
    return *sheets;
}

} // namespace

std::shared_ptr<CueSheet> CueSheet::Load(const std::string& sheetPath, const std::string& wavesPath)
{
    std::string reason;
    // The bank comes first because parsing the sheet needs its waves. Without a path it is empty,
    // and a sheet with a streamed cue then fails.
    const auto bank = wavesPath.empty() ? WaveBankFile() : LoadMediaFile<WaveBankFile>(wavesPath, reason);
    auto sheet = bank ? LoadMediaFile<SheetFile>(sheetPath, reason, *bank) : std::nullopt;
    if (!sheet) {
        Log::Warning("A cue sheet cannot be loaded: " + reason);
        return nullptr;
    }
    return std::make_shared<CueSheet>(std::move(sheet->m_Cues));
}

std::shared_ptr<Operation<std::shared_ptr<CueSheet>>> CueSheet::LoadAsync(std::string sheetPath, std::string wavesPath)
{
    return Assets::Later<std::shared_ptr<CueSheet>>(
        [sheet = std::move(sheetPath), waves = std::move(wavesPath)] { return Load(sheet, waves); });
}

CueSheet::CueSheet(std::vector<CueInfo> cues) : m_Cues(std::move(cues))
{
    AllSheets().push_back(this);
}

CueSheet::~CueSheet()
{
    std::erase(AllSheets(), this);
    // Players share these playbacks, so letting go of them would not end them.
    StopPlaybacks();
}

const CueInfo* CueSheet::Find(const std::string& cue) const
{
    const auto found = std::ranges::find(m_Cues, cue, &CueInfo::m_Name);
    // The pointer goes into m_Cues and is valid until Dispose or the sheet's end.
    return found == m_Cues.end() ? nullptr : &*found;
}

std::optional<WaveInfo> CueSheet::Wave(const std::string& cue) const
{
    const CueInfo* info = Find(cue);
    return info ? info->m_Wave : std::nullopt;
}

bool CueSheet::IsUnused() const
{
    // Also true for a sheet that has never played.
    return std::ranges::all_of(m_Playbacks, &Playback::IsOver);
}

void CueSheet::Dispose()
{
    m_Cues.clear();
    StopPlaybacks();
}

void CueSheet::Enlist(std::shared_ptr<Playback> playback)
{
    std::erase_if(m_Playbacks, [](auto& older) { return older->IsOver(); });
    m_Playbacks.push_back(std::move(playback));
}

void CueSheet::StopPlaybacks()
{
    // The list is emptied before the first Stop, so the loop runs over a separate vector.
    for (auto& playback : std::exchange(m_Playbacks, {}))
        playback->Stop();
}

void CueSheet::StopAll()
{
    for (CueSheet* sheet : AllSheets())
        sheet->StopPlaybacks();
}

} // namespace tessel
