/*
 * Passes commands for playing, seeking, speed and tint to at most one skeleton graphic of each of
 * two kinds. All of them go through EachGraphic, which finds the graphics when they are first
 * needed. A timeline's asset creates a behaviour that begins an animation on the SkeletonObject
 * and freezes it at the end; m_LastClip on that object settles which of several overlapping clips
 * may freeze it.
 */
#include "src/effects/scene/skeleton_object.h"

#include "engine/scene/scene_object.h"

using tessel::ASkeleton;

template <class Visit>
void SkeletonObject::EachGraphic(Visit visit)
{
    const bool isHidden = !GetOwner()->IsActiveInHierarchy(); // scripts may play something before they show it
    const auto visitFirst = [&]<class T>(tessel::Ref<T>& known) {
        // A graphic that is already known is used without a search. Below a hidden object,
        // inactive children are searched as well.
        const tessel::Ref<T> graphic = known ? known : GetOwner()->GetInChildren<T>(isHidden);
        if (!isHidden) // else it may be one that stays hidden
            known = graphic;
        // Either kind may be missing, and the other still gets the command.
        if (graphic)
            visit(*graphic);
    };
    visitFirst(m_SkeletonMultObject);
    visitFirst(m_SkelentonGraphic);
}

void SkeletonObject::SetTimeScale(float timeScale)
{
    EachGraphic([=](ASkeleton& graphic) { graphic.SetTimeScale(timeScale); });
}

void SkeletonObject::PlayAnimation(const std::string& name, bool looping)
{
    EachGraphic([&](ASkeleton& graphic) { graphic.GetState()->SetAnimation(0, name, looping); });
}

void SkeletonObject::Seek(float time)
{
    EachGraphic([=](ASkeleton& graphic) { graphic.GetState()->Seek(time); });
}

void SkeletonObject::Begin(const std::string& name, bool looping, float time)
{
    // An empty name does not prevent the seek, which then moves whatever is already playing.
    if (!name.empty())
        PlayAnimation(name, looping);
    if (time > 0)
        Seek(time);
}

void SkeletonObject::OnFrame()
{
    // An intensity of 0 leaves the color as it is, and 1 doubles it, so 0.5 becomes 1. Alpha is
    // not multiplied.
    const float factor = intensity + 1;
    const tessel::Color tint{color.r * factor, color.g * factor, color.b * factor, color.a};
    EachGraphic([&](ASkeleton& graphic) { graphic.SetTint(tint); });
    // The pass above has already searched for this graphic, so it is set from the first frame in
    // which it can be found.
    if (m_SkeletonMultObject)
        m_SkeletonMultObject->SetOwnMaterials(true);
}

std::unique_ptr<tessel::TimelineBehaviour> SkeletonAnimatonControlAsset::Create(tessel::Timeline& timeline,
                                                                                tessel::SceneObject*)
{
    auto behaviour = std::make_unique<SkeletonAnimatonControlBehaviour>();
    // A reference to something other than a SkeletonObject gives null here, and the behaviour then
    // does nothing.
    behaviour->m_SkeletonObject = dynamic_cast<SkeletonObject*>(timeline.Resolve(m_SkeletonObject));
    behaviour->m_AnimationName = m_AnimationName;
    behaviour->m_BeginTime = m_BeginTime;
    behaviour->m_Loop = m_Loop;
    return behaviour;
}

void SkeletonAnimatonControlBehaviour::OnPlay()
{
    if (!m_SkeletonObject)
        return;
    // From here on, the end of an earlier clip that overlaps this one no longer freezes the
    // skeleton.
    m_SkeletonObject->m_LastClip = this;
    // The clip before may have left the scale at 0, and the new animation would then stand still.
    m_SkeletonObject->SetTimeScale(1);
    m_SkeletonObject->Begin(m_AnimationName, m_Loop, m_BeginTime);
}

void SkeletonAnimatonControlBehaviour::OnPause()
{
    // With clips from 0.3 to 0.7 and from 0.5 to 1, the first finds the second recorded at 0.7 and
    // leaves the speed alone; the second freezes the skeleton at 1.
    if (m_SkeletonObject && m_SkeletonObject->m_LastClip == this)
        m_SkeletonObject->SetTimeScale(0);
}

void DescribeSkeletonObject()
{
    using S = SkeletonObject;
    tessel::Describe<S, tessel::Component>("SkeletonObject")
        .Data("color", &S::color)
        .Data("intensity", &S::intensity)
        .Data("animatoinName", &S::animatoinName)
        .Data("playBeginTime", &S::playBeginTime)
        .Data("loop", &S::loop)
        .Method("SetTimeScale", &S::SetTimeScale)
        .Method("PlayAnimation", &S::PlayAnimation)
        .Method("Seek", &S::Seek)
        .Method("CreateInstance", &S::CreateInstance);
    tessel::Describe<SkeletonObjectHolder, tessel::Component>("SkeletonObjectHolder")
        .Data("m_SkeletonObject", &SkeletonObjectHolder::m_SkeletonObject);
    using A = SkeletonAnimatonControlAsset;
    tessel::Describe<A, tessel::TimelineClip>("SkeletonAnimatonControlAsset")
        .Data("m_SkeletonObject", &A::m_SkeletonObject)
        .Data("m_AnimationName", &A::m_AnimationName)
        .Data("m_BeginTime", &A::m_BeginTime)
        .Data("m_Loop", &A::m_Loop);
}
