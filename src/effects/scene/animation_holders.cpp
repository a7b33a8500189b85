/*
 * Finds clips by name in a list, and describes the holders of clips and curves by the names that
 * data uses.
 */
#include "src/effects/scene/animation_holders.h"

tessel::Clip* AnimationClipList::GetAnimationClip(const std::string& animName) const
{
    // Empty entries are skipped. The search is linear and compares the clip's own name, so the
    // order of the list decides between clips of equal name.
    for (const auto& clip : Animations)
        if (clip && clip->GetName() == animName)
            return clip.Get();
    return nullptr;
}

void DescribeAnimationHolders()
{
    tessel::Describe<AnimationClipList, tessel::Component>("AnimationClipList")
        .Data("Animations", &AnimationClipList::Animations)
        .Method("GetAnimationClip", &AnimationClipList::GetAnimationClip);
    tessel::Describe<AnimationCurveAsset, tessel::DataAsset>("AnimationCurveAsset")
        .New<>()
        .Data("animCurve", &AnimationCurveAsset::animCurve);
    tessel::Describe<AnimationCurveHolder, tessel::Component>("AnimationCurveHolder")
        .Data("acurveList", &AnimationCurveHolder::acurveList);
    tessel::DescribeSharedList<tessel::SharedRecord<tessel::Curve>>("CurveList");
}
