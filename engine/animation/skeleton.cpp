/*
 * Keeps the times of a skeleton's animation tracks and what it shows. Each frame StepAll moves the
 * tracks on and then has Rebuild take over the current tint and data. The getters for the last
 * pieces, the mesh and the texture read that copy, so new data shows only after the next Rebuild.
 * The track times do not change the pieces.
 */
#include "engine/animation/skeleton.h"

#include "engine/animation/running.h"
#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/scene/time.h"

namespace tessel {

void SkeletonState::SetAnimation(int track, const std::string& name, bool loop)
{
    // Replaces the whole track of that number, its time included, or makes a new one.
    m_Tracks[track] = {name, loop};
}

void SkeletonState::Seek(float seconds)
{
    for (auto& [number, track] : m_Tracks)
        track.m_Time = seconds > 0 ? seconds : 0;
}

const SkeletonState::Track* SkeletonState::Find(int track) const
{
    // Looks up without the index operator, which would add a missing track.
    auto found = m_Tracks.find(track);
    return found == m_Tracks.end() ? nullptr : &found->second;
}

void ASkeleton::Step(float seconds)
{
    // The time only adds up: it does not wrap for a loop or halt at an end, and a negative scale
    // takes it below 0.
    for (auto& [number, track] : m_State->m_Tracks)
        track.m_Time += seconds * m_TimeScale;
}

void ASkeleton::Rebuild()
{
    m_DrawnTint = GetTint();
    m_DrawnData = m_Data;
}

const std::vector<SkeletonData::Piece>& ASkeleton::GetLastPieces() const
{
    // Outlives the call, so that a reference can be returned while no data has been taken over.
    static const std::vector<SkeletonData::Piece> kNone;
    return m_DrawnData ? m_DrawnData->GetPieces() : kNone;
}

Mesh* ASkeleton::GetLastMesh() const
{
    return GetLastPieces().empty() ? nullptr : GetLastPieces().front().m_Mesh.Get();
}

Texture* ASkeleton::MainTexture() const
{
    const Material* material = GetLastPieces().empty() ? nullptr : GetLastPieces().front().m_Material.Get();
    // Falls back to the texture of Graphic when there is no piece, no material or no texture on
    // it.
    return material && material->GetMainTexture() ? material->GetMainTexture() : Graphic::MainTexture();
}

void ASkeleton::OnEnable()
{
    // The base is enabled first and disabled last, so the skeleton is stepped only while its
    // graphic part is enabled.
    Graphic::OnEnable();
    Running<ASkeleton>::Add(this);
}
void ASkeleton::OnDisable()
{
    Running<ASkeleton>::Remove(this);
    Graphic::OnDisable();
}

void ASkeleton::StepAll()
{
    Running<ASkeleton>::Each([](ASkeleton& skeleton) {
        skeleton.Step(Time::Delta());
        // Also picks up a changed tint or data when no time has passed.
        skeleton.Rebuild();
    });
}

void DescribeSkeletons()
{
    Describe<SkeletonData::Piece>("SkeletonPiece")
        .Data("Mesh", &SkeletonData::Piece::m_Mesh)
        .Data("Material", &SkeletonData::Piece::m_Material);
    Describe<SkeletonData, Asset>("SkeletonData").Stored("Pieces", &SkeletonData::GetPieces, &SkeletonData::SetPieces);
    Assets::SetMaker(AssetKind::Skeleton, MakeDescribed<SkeletonData>);
    Describe<SkeletonState>("SkeletonState")
        .Method("SetAnimation", &SkeletonState::SetAnimation)
        .Method("Seek", &SkeletonState::Seek);
    Describe<ASkeleton, Graphic>("Skeleton")
        .Stored("Data", &ASkeleton::GetData, &ASkeleton::SetData)
        .Stored("TimeScale", &ASkeleton::GetTimeScale, &ASkeleton::SetTimeScale)
        .Property("State", &ASkeleton::GetState)
        .Property("LastMesh", &ASkeleton::GetLastMesh);
    // This class and the next build on the ASkeleton described just above and add only what is
    // their own.
    Describe<SkeletonGraphic, ASkeleton>("SkeletonGraphic");
    Describe<SkeletonMultiGraphic, ASkeleton>("SkeletonMultiGraphic")
        .Stored("OwnMaterials", &SkeletonMultiGraphic::GetOwnMaterials, &SkeletonMultiGraphic::SetOwnMaterials);
}

} // namespace tessel
