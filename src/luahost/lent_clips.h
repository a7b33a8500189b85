// The clips that an object's players have from others: a hero who got "wave" with two weapons waves until both are
// taken away, and then as he did without them. It comes with the first such clip.
#pragma once
#include "engine/animation/clip.h"
#include "engine/core/wishes.h"

class LentClips : public tessel::Component {
public:
    // Every clip of `from`, under the clip's own name. Twice is as good as once.
    static void Lend(tessel::ClipPlayer& from, tessel::ClipPlayer& to);
    static void TakeBack(tessel::ClipPlayer& from, tessel::ClipPlayer& to);

    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;

private:
    using Place = tessel::Wishes<tessel::Ref<tessel::Clip>>; // what a player has under one name
    struct Loan {
        tessel::Ref<tessel::ClipPlayer> m_From, m_To;
        tessel::Ref<tessel::Clip> m_Clip;
        std::string m_Name;
        Place m_Place;
        tessel::Wish m_Wish;
    };
    Place PlaceOf(tessel::ClipPlayer& player, const std::string& name) const;
    void Add(tessel::ClipPlayer* from, tessel::ClipPlayer& to, tessel::Clip& clip, const std::string& name);

    std::vector<Loan> m_Loans;
};

void DescribeLentClips();
