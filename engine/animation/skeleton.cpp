#include "engine/animation/skeleton.h"

#include "engine/scene/time.h"

namespace tessel {

namespace {
std::vector<ASkeleton*> s_Running;
} // namespace

const SkeletonState::Track* SkeletonState::Find(int track) const
{
    auto found = m_Tracks.find(track);
    return found == m_Tracks.end() ? nullptr : &found->second;
}

void ASkeleton::Step(float seconds)
{
    for (auto& [number, track] : m_State->m_Tracks)
        track.m_Time += seconds;
}

void ASkeleton::OnEnable()
{
    Graphic::OnEnable();
    s_Running.push_back(this);
}
void ASkeleton::OnDisable()
{
    std::erase(s_Running, this);
    Graphic::OnDisable();
}

void ASkeleton::StepAll()
{
    for (ASkeleton* skeleton : s_Running) { // calls nobody
        skeleton->Step(Time::Delta());
        skeleton->Rebuild();
    }
}

void DescribeSkeletons()
{
    Describe<SkeletonState>("SkeletonState").Method("SetAnimation", &SkeletonState::SetAnimation);
    Describe<ASkeleton, Graphic>("Skeleton").Property("State", &ASkeleton::GetState);
    Describe<SkeletonGraphic, ASkeleton>("SkeletonGraphic");
    Describe<SkeletonMultiGraphic, ASkeleton>("SkeletonMultiGraphic")
        .Stored("OwnMaterials", &SkeletonMultiGraphic::GetOwnMaterials, &SkeletonMultiGraphic::SetOwnMaterials);
}

} // namespace tessel
