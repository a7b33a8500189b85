/*
 * Records which clips a player has from others, in a component on the receiving object. Each loan
 * holds a wish for its clip in a place, and loans to one player under one name share that place.
 * An erased loan takes its wish with it, and the place then corrects the player through SetClip,
 * which also tells the hooks.
 */
#include "src/luahost/lent_clips.h"

#include "engine/core/type.h"
#include "engine/scene/scene_object.h"
#include "src/luahost/luahost_above.h"

using namespace tessel;

namespace {

Clip* ClipOf(ClipPlayer* player, const std::string& name)
{
    ClipState* state = player ? player->Find(name) : nullptr;
    return state ? state->m_Clip.Get() : nullptr;
}

// Null empties the name. An unchanged clip returns early, so the hooks hear of real changes only:
// of a replaced clip as removed, then of the new one as added.
void SetClip(ClipPlayer* player, const std::string& name, Clip* clip)
{
    Clip* before = ClipOf(player, name);
    if (!player || clip == before)
        return;
    if (clip)
        player->AddClip(clip, name);
    else
        player->RemoveName(name);
    if (before && g_LuaHostAbove.m_OnClipRemoved)
        g_LuaHostAbove.m_OnClipRemoved(*player->GetOwner(), before);
    if (clip && g_LuaHostAbove.m_OnClipAdded)
        g_LuaHostAbove.m_OnClipAdded(*player->GetOwner(), clip);
}

} // namespace

void LentClips::Lend(ClipPlayer& from, ClipPlayer& to)
{
    auto* lent = to.GetOwner()->Get<LentClips>();
    if (!lent)
        lent = to.GetOwner()->Add<LentClips>();
    for (const auto& state : from.States())
        if (state->m_Clip)
            lent->Add(&from, to, *state->m_Clip, state->m_Clip->GetName());
}

void LentClips::TakeBack(ClipPlayer& from, ClipPlayer& to)
{
    if (auto* lent = to.GetOwner()->Get<LentClips>())
        std::erase_if(lent->m_Loans, [&](const Loan& loan) {
            // What a player lent that has ended goes with the next one of its kind.
            return loan.m_To == &to && (loan.m_From == &from || (!loan.m_From && ClipOf(&from, loan.m_Name)));
        });
}

// The copied player may already hold lent clips as if they were its own. So the first loop puts
// the originals back before the second lends anew; otherwise PlaceOf would take a lent clip for
// the original.
void LentClips::OnCloned(Component& copy, CopyMap& copies) const
{
    const auto twin = [&](const Ref<ClipPlayer>& player) {
        const auto found = copies.find(player.Id());
        return found == copies.end() ? player.Get() : static_cast<ClipPlayer*>(found->second);
    };
    for (const Loan& loan : m_Loans)
        if (loan.m_To)
            SetClip(twin(loan.m_To), loan.m_Name, loan.m_Place.Original().Get());
    for (const Loan& loan : m_Loans)
        if (loan.m_To && loan.m_Clip)
            static_cast<LentClips&>(copy).Add(twin(loan.m_From), *twin(loan.m_To), *loan.m_Clip, loan.m_Name);
}

LentClips::Place LentClips::PlaceOf(ClipPlayer& player, const std::string& name) const
{
    for (const Loan& loan : m_Loans)
        if (loan.m_To == &player && loan.m_Name == name)
            return loan.m_Place;
    // The place holds a Ref, not the reference, because it can outlast the player; ClipOf and
    // SetClip accept the null that is then left.
    const Ref<ClipPlayer> self = &player;
    return Place([=] { return Ref<Clip>(ClipOf(self.Get(), name)); },
                 [=](const Ref<Clip>& clip) { SetClip(self.Get(), name, clip.Get()); });
}

void LentClips::Add(ClipPlayer* from, ClipPlayer& to, Clip& clip, const std::string& name)
{
    Loan loan{from, &to, &clip, name, PlaceOf(to, name), nullptr};
    // The new wish comes before the old loan goes, so that lending again does not leave the place
    // without a wish in between.
    loan.m_Wish = loan.m_Place.Want(&clip);
    std::erase_if(m_Loans, [&](const Loan& old) { // it is the newest again
        return from && old.m_From == from && old.m_To == &to && old.m_Name == name;
    });
    m_Loans.push_back(std::move(loan));
}

void DescribeLentClips()
{
    Describe<LentClips, Component>("LentClips");
}
