#include "engine/render/mesh.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"

namespace tessel {

void DescribeMeshes()
{
    Describe<Mesh, Asset>("Mesh");
    Describe<MeshFilter, Component>("MeshFilter").Stored("Mesh", &MeshFilter::GetMesh, &MeshFilter::SetMesh);
    Describe<MeshRenderer, Renderer>("MeshRenderer");
    Describe<SkinnedRenderer, Renderer>("SkinnedRenderer")
        .Stored("Mesh", &SkinnedRenderer::GetMesh, &SkinnedRenderer::SetMesh)
        .Stored("LocalBounds", &SkinnedRenderer::GetLocalBounds, &SkinnedRenderer::SetLocalBounds);
    Assets::SetMaker(AssetKind::Mesh, MakeDescribed<Mesh>);
}

} // namespace tessel
