// The sound players of AudioManager, or its voice players. UI plays and in-game ones share a pool.
#pragma once
#include "src/audio/clips/simple_sfx_player.h"
#include "src/audio/player_pool.h"

class SfxPool : public PlayerPool<SimpleSfxPlayer> {
public:
    struct Making { // of a new player
        tessel::SceneObject& m_Root;
        float m_Volume;
        bool m_Mute;
    };
    void SetUp(const Making& making); // with the sources that are under the root, and ten more
    SimpleSfxPlayer* TakeNext(bool isInGame, bool autoCreate, const Making& making); // none when it is empty

    std::vector<SimpleSfxPlayer*> InGame() const; // the active ones
    bool IsInGamePlaying(int32_t playingId) const;
    bool HasInGameEnded(int32_t playingId) const;
    void PauseInGame();
    void UnPause(); // those of the last PauseInGame

private:
    void Create(const Making& making);

    int32_t m_NextId = 1;
    std::vector<SimpleSfxPlayer*> m_PlayerToPause;
};
