// Players that are free, or active under a playing id, and the plays that wait for their recording. The pool owns its
// players and never ends one.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

template <class Player>
class PlayerPool {
public:
    Player& Add(std::unique_ptr<Player> player) // as a free one
    {
        PutBack(*player);
        return *m_All.emplace_back(std::move(player));
    }
    bool HasFree() const { return !m_Free.empty(); }
    Player& Take(int32_t playingId) // the one freed last; there must be one
    {
        Player& player = *m_Free.back();
        m_Free.pop_back();
        player.playingId = playingId;
        m_Active[playingId] = &player;
        return player;
    }
    // Between these two a player is neither active nor free: so it fades out.
    void Deactivate(Player& player)
    {
        m_Active.erase(player.playingId);
        m_Waiting.erase(player.playingId);
    }
    void PutBack(Player& player) { m_Free.push_back(&player); }

    // A play may wait for its recording: its player is active and silent, and nobody else's.
    void BeginWait(int32_t playingId) { m_Waiting.insert(playingId); }
    bool EndWait(int32_t playingId) { return m_Waiting.erase(playingId) > 0; } // false: it was stopped meanwhile
    bool IsWaiting(int32_t playingId) const { return m_Waiting.contains(playingId); }

    Player* Find(int32_t playingId) const
    {
        const auto found = m_Active.find(playingId);
        return found == m_Active.end() ? nullptr : found->second;
    }
    std::vector<Player*> Active() const // a copy: they may be freed during the walk
    {
        std::vector<Player*> players;
        for (auto& [id, player] : m_Active)
            players.push_back(player);
        return players;
    }
    const std::vector<Player*>& Free() const { return m_Free; }
    std::vector<Player*> ActiveAndFree() const
    {
        auto players = Active();
        players.insert(players.end(), m_Free.begin(), m_Free.end());
        return players;
    }

private:
    std::vector<std::unique_ptr<Player>> m_All;
    std::vector<Player*> m_Free;
    std::map<int32_t, Player*> m_Active;
    std::set<int32_t> m_Waiting;
};
