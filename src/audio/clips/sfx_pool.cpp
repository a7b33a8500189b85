/*
 * Hands out pooled players under new ids and answers questions about them by id. SetUp fills the
 * pool, TakeNext takes a free player or makes one, and the in-game queries and pauses work on the
 * active players marked m_IsInGame.
 */
#include "src/audio/clips/sfx_pool.h"

#include "engine/scene/scene_object.h"

using tessel::AudioSource;

void SfxPool::SetUp(const Making& making)
{
    constexpr int kMorePlayers = 10;
    for (AudioSource* source : making.m_Root.AllInChildren<AudioSource>())
        Add(std::make_unique<SimpleSfxPlayer>(*source, making.m_Volume, making.m_Mute));
    for (int i = 0; i < kMorePlayers; ++i)
        Create(making);
}

void SfxPool::Create(const Making& making)
{
    auto* object = new tessel::SceneObject("SfxPlayer");
    object->GetTransform()->SetParent(making.m_Root.GetTransform());
    Add(std::make_unique<SimpleSfxPlayer>(*object->Add<AudioSource>(), making.m_Volume, making.m_Mute));
}

SimpleSfxPlayer* SfxPool::TakeNext(bool isInGame, bool autoCreate, const Making& making)
{
    if (!HasFree() && !autoCreate)
        return nullptr;
    if (!HasFree())
        Create(making);
    // Ids are never negative and the increment never overflows: after 2147483646 the counter holds
    // INT32_MAX, and the next play gets 0.
    if (m_NextId == INT32_MAX)
        m_NextId = 0;
    SimpleSfxPlayer& player = Take(m_NextId++);
    player.m_IsInGame = isInGame;
    return &player;
}

std::vector<SimpleSfxPlayer*> SfxPool::InGame() const
{
    auto players = Active();
    std::erase_if(players, [](SimpleSfxPlayer* player) { return !player->m_IsInGame; });
    return players;
}

bool SfxPool::IsInGamePlaying(int32_t playingId) const
{
    const SimpleSfxPlayer* player = Find(playingId);
    return player && player->m_IsInGame && player->IsPlaying();
}

bool SfxPool::HasInGameEnded(int32_t playingId) const
{
    const SimpleSfxPlayer* player = Find(playingId);
    // A paused player has not ended, yet IsInGamePlaying is false for it too, so the two are not
    // opposites.
    return !player || !player->m_IsInGame || player->IsOver();
}

void SfxPool::PauseInGame()
{
    // Remembered so that UnPause resumes these and leaves later sounds alone.
    m_PlayerToPause = InGame();
    for (SimpleSfxPlayer* player : m_PlayerToPause)
        player->Pause();
}

void SfxPool::UnPause()
{
    for (SimpleSfxPlayer* player : std::exchange(m_PlayerToPause, {}))
        player->UnPause();
}
