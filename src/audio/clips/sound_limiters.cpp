/*
 * Keeps two independent records of playing ids: by sound name, where a play too many stops the
 * oldest, and by category, where a better priority takes a place. The first stops sounds itself
 * through AudioManager; the second just names the loser for its caller to stop.
 */
#include "src/audio/clips/sound_limiters.h"

#include "src/audio/audio_manager.h"

#include <algorithm>

void PlayingAudioLimitCtrl::NotifySfxPlayerActive(const std::string& soundName, int32_t playingId)
{
    std::vector<int32_t>& ids = mPlayingSfxPlayerMap[soundName];
    ids.push_back(playingId);
    // One id is added per call, so dropping one restores the limit: with a limit of 3 the fourth
    // play stops the first.
    if (ids.size() > mSameAudioPlayingLimitCnt) {
        mAudioMng.StopInnerGameSfx(ids.front());
        ids.erase(ids.begin());
    }
}

void PlayingAudioLimitCtrl::Update(float dt)
{
    mTimeAcc += dt;
    if (mTimeAcc >= mCheckClearMapTimeLen) {
        mTimeAcc = 0;
        CheckClearMap();
    }
}

void PlayingAudioLimitCtrl::CheckClearMap()
{
    std::erase_if(mPlayingSfxPlayerMap, [this](auto& entry) {
        return std::ranges::all_of(entry.second, [this](int32_t id) { return mAudioMng.HasInnerSfxEnded(id); });
    });
}

bool PlayingAudioLimitByCategoryAndPriority::CheckCanPlay(EAudioCategory category, int32_t priority) const
{
    const auto places = m_AudioCategorySet.find(category);
    return places == m_AudioCategorySet.end() || places->second.size() < m_PlayingLimitCountInCategory ||
           std::ranges::any_of(places->second, [&](auto& holder) { return holder.Priority > priority; });
}

// CheckCanPlay has to be asked beforehand, as kNoPlay is the answer both for a free place and for
// a refusal.
int32_t PlayingAudioLimitByCategoryAndPriority::AddPlayableSfxPlayerRecord(EAudioCategory category, int32_t playingId,
                                                                           int32_t priority)
{
    auto& places = m_AudioCategorySet[category];
    int32_t evicted = kNoPlay;
    if (places.size() >= m_PlayingLimitCountInCategory) {
        // Searched from the back, so the newest of the worse ones goes: with 5, 9, 7 held, a 4
        // evicts the 7.
        const auto worse =
            std::find_if(places.rbegin(), places.rend(), [&](auto& holder) { return holder.Priority > priority; });
        if (worse == places.rend())
            return kNoPlay;
        evicted = worse->AudioId;
        // base() of a reverse iterator points one element further on, hence the step.
        places.erase(std::next(worse).base());
    }
    places.push_back({playingId, priority});
    return evicted;
}

void PlayingAudioLimitByCategoryAndPriority::RemoveStopableSfxPlayerRecord(int32_t playingId)
{
    for (auto& [category, places] : m_AudioCategorySet)
        std::erase_if(places, [&](auto& holder) { return holder.AudioId == playingId; });
}
