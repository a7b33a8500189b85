// Two limits that keep the in-game sounds of AudioManager from piling up.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

class AudioManager;

// So many copies of one sound: a further one stops the oldest.
class PlayingAudioLimitCtrl {
public:
    PlayingAudioLimitCtrl(AudioManager& mng, size_t limitCnt) : mAudioMng(mng), mSameAudioPlayingLimitCnt(limitCnt) {}

    void NotifySfxPlayerActive(const std::string& soundName, int32_t playingId);
    void Update(float dt); // now and then it forgets the names that have fallen silent
    void CleanUp() { mPlayingSfxPlayerMap.clear(); }

private:
    static constexpr float mCheckClearMapTimeLen = 10; // seconds
    void CheckClearMap();

    AudioManager& mAudioMng;
    const size_t mSameAudioPlayingLimitCnt;
    std::map<std::string, std::vector<int32_t>> mPlayingSfxPlayerMap; // oldest first; some may have ended
    float mTimeAcc = 0;
};

enum class EAudioCategory { AC_NONE = -1, AC_MonsterCollide = 1, AC_MonsterHitFlyOrDead = 2, AC_Born = 3 };

struct AudioNameAndPriority {
    int32_t AudioId;
    int32_t Priority; // smaller ranks higher
};

// So many places in each category: a sound takes that of a worse one, or is not played.
class PlayingAudioLimitByCategoryAndPriority {
public:
    explicit PlayingAudioLimitByCategoryAndPriority(size_t limitCnt) : m_PlayingLimitCountInCategory(limitCnt) {}

    bool CheckCanPlay(EAudioCategory category, int32_t priority) const;
    // Answers the id that lost its place, which the caller stops, or -1.
    int32_t AddPlayableSfxPlayerRecord(EAudioCategory category, int32_t playingId, int32_t priority);
    void RemoveStopableSfxPlayerRecord(int32_t playingId);
    void CleanUp() { m_AudioCategorySet.clear(); }

private:
    const size_t m_PlayingLimitCountInCategory;
    std::map<EAudioCategory, std::vector<AudioNameAndPriority>> m_AudioCategorySet; // in the order they were given
};
