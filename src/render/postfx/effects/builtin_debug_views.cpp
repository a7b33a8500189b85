/*
 * Records the commands that put the camera's depth, normals or motion vectors in place of its
 * image, and tells the context so. The mode decides through GetCameraFlags which textures the
 * camera has to provide, and HasWork follows from the same flags. The motion view is built up in
 * temporary textures from up to three layers. Its arrows are a mesh that is kept until the grid
 * changes or OnDisable runs.
 */
#include "src/render/postfx/effects/builtin_debug_views.h"

#include "engine/render/mesh.h"

using namespace tessel;

namespace {

// The values go to Blit and Draw as pass numbers, so their order has to be that of the passes in
// the shader.
enum DebugPass { kDepth, kNormals, kMovecOpacity, kMovecImaging, kMovecArrows };
// Bounds the arrow mesh: 128 × 128 cells of three corners are 49,152 vertices.
constexpr int kMostArrowsInLine = 128;

} // namespace

// HasWork is false for these two modes, as GetCameraFlags gives None for them, so they have to be
// asked about by name.
bool BuiltinDebugViewsComponent::willInterrupt() const
{
    return active() || context->Shows(DebugViewMode::AmbientOcclusion) || context->Shows(DebugViewMode::FocusPlane);
}

// A mode that gets flags here also counts as work for this component. PopulateCommandBuffer then
// needs a branch for it, or it would be drawn as motion vectors.
unsigned BuiltinDebugViewsComponent::GetCameraFlags() const
{
    switch (settings().mode) {
    case DebugViewMode::Depth:
        return DepthMode::Depth;
    case DebugViewMode::Normals:
        return DepthMode::DepthNormals;
    case DebugViewMode::MotionVectors:
        return DepthMode::Depth | DepthMode::MotionVectors;
    default:
        return DepthMode::None;
    }
}

CameraEvent BuiltinDebugViewsComponent::GetCameraEvent() const
{
    return settings().mode == DebugViewMode::MotionVectors ? CameraEvent::BeforeImageEffects
                                                           : CameraEvent::BeforeImageEffectsOpaque;
}

void BuiltinDebugViewsComponent::PopulateCommandBuffer(CommandBuffer& cb)
{
    Material* material = MaterialOf("Hidden/Post FX/Builtin Debug Views");
    material->SetKeyword("SOURCE_GBUFFER", context->isGBufferAvailable());
    if (settings().mode == DebugViewMode::Depth) {
        // A scale of 0.25 gives the factor 4, so a quarter of the far distance already reaches 1.
        // The lower bound prevents a division by zero.
        material->Set("_DepthScale", 1 / Within(settings().depth.scale, 0.001f, 1));
        cb.Blit(nullptr, RenderTarget::Camera(), material, kDepth);
    } else if (settings().mode == DebugViewMode::Normals) {
        cb.Blit(nullptr, RenderTarget::Camera(), material, kNormals);
    } else {
        RecordMotionVectors(cb, material);
    }
    context->Interrupt();
}

// Three layers, each with an opacity of its own: these are commands of the list, as the material has only one value.
void BuiltinDebugViewsComponent::RecordMotionVectors(CommandBuffer& cb, Material* material)
{
    const auto& shown = settings().motionVectors;
    const TextureDescription size{context->width(), context->height()};
    // Names the texture that holds the result so far. The layers are put together here because a
    // pass can't read the camera's image while writing to it.
    const char* image = "_TempRT";
    cb.TakeTexture(image, size);
    cb.SetGlobal("_Opacity", Within(shown.sourceOpacity, 0, 1));
    GraphicsUtils::Blit(cb, RenderTarget::Camera(), image, material, kMovecOpacity);

    // With either value at 0 the layer would show nothing, so neither the second texture nor the
    // pass is spent on it.
    if (shown.motionImageOpacity > 0 && shown.motionImageAmplitude > 0) {
        cb.TakeTexture("_TempRT2", size);
        cb.SetGlobal("_Opacity", Within(shown.motionImageOpacity, 0, 1));
        cb.SetGlobal("_Amplitude", Within(shown.motionImageAmplitude, 0, 1000));
        GraphicsUtils::Blit(cb, image, "_TempRT2", material, kMovecImaging);
        // The old texture goes back and `image` moves on to the new one. So one texture is left to
        // return at the end, with or without this layer.
        cb.GiveBack(std::exchange(image, "_TempRT2"));
    }
    if (shown.motionVectorsOpacity > 0 && shown.motionVectorsAmplitude > 0) {
        const int rows = std::clamp(shown.motionVectorsResolution, 1, kMostArrowsInLine);
        // The columns follow the aspect so that cells are about square: 20 rows at 1920 × 1080
        // give 20 * 1920 / 1080 = 35 columns. A very narrow image still gets one.
        const glm::ivec2 grid(std::clamp(rows * size.m_Width / size.m_Height, 1, kMostArrowsInLine), rows);
        // The size of a cell as a share of the image. It may sit on the material, unlike the
        // opacity, because one draw alone uses it.
        material->Set("_Scale", 1.0f / Vec2(grid));
        cb.SetGlobal("_Opacity", Within(shown.motionVectorsOpacity, 0, 1));
        cb.SetGlobal("_Amplitude", Within(shown.motionVectorsAmplitude, 0, 1000));
        // Draw names no target: the arrows land on that of the last Blit, which is `image` in both
        // cases. A blit to elsewhere must not come between.
        cb.Draw(Arrows(grid), Matrix(1), material, 0, kMovecArrows);
    }
    cb.Blit(image, RenderTarget::Camera());
    cb.GiveBack(image);
}

// One pointed triangle for each cell. Its uv is the middle of the cell, where the shader puts it and reads the motion.
Mesh* BuiltinDebugViewsComponent::Arrows(glm::ivec2 grid)
{
    // The mesh has to be tested too, as OnDisable clears it but leaves m_Grid as it was.
    if (m_Arrows && m_Grid == grid)
        return m_Arrows.Get();
    std::vector<Vec3> vertices;
    std::vector<Vec2> uvs;
    std::vector<int> triangles;
    for (int row = 0; row < grid.y; ++row)
        for (int column = 0; column < grid.x; ++column)
            for (Vec3 corner : {Vec3(-0.1f, 0, 0), Vec3(0, 1, 0), Vec3(0.1f, 0, 0)}) {
                // Taken before the vertex is added, so it is that vertex's own index. Cells share
                // no vertices, since all three corners carry the uv of their cell.
                triangles.push_back(static_cast<int>(vertices.size()));
                vertices.push_back(corner);
                uvs.push_back((Vec2(column, row) + 0.5f) / Vec2(grid));
            }
    // Destroys the mesh of the former grid before its pointer is overwritten.
    OnDisable();
    m_Grid = grid;
    m_Arrows = new Mesh;
    m_Arrows->SetName("Motion Vector Arrows");
    m_Arrows->SetVertices(std::move(vertices));
    m_Arrows->SetUvs(std::move(uvs));
    m_Arrows->SetTriangles(std::move(triangles));
    return m_Arrows.Get();
}

void BuiltinDebugViewsComponent::OnDisable()
{
    // The member is emptied first, so a second call can't destroy the mesh twice. Arrows comes
    // here without a mesh on its first build, so Destroy has to accept null.
    GraphicsUtils::Destroy(std::exchange(m_Arrows, nullptr).Get());
}

void DescribeBuiltinDebugViewsModel()
{
    using S = BuiltinDebugViewsModel::Settings;
    // Modes that other effects draw are listed too, since all share this one setting. The strings
    // stand apart from the C++ names: renaming a member doesn't change them.
    Describe<DebugViewMode>("BuiltinDebugViewsModel.Mode")
        .Constant("None", DebugViewMode::None)
        .Constant("Depth", DebugViewMode::Depth)
        .Constant("Normals", DebugViewMode::Normals)
        .Constant("MotionVectors", DebugViewMode::MotionVectors)
        .Constant("AmbientOcclusion", DebugViewMode::AmbientOcclusion)
        .Constant("EyeAdaptation", DebugViewMode::EyeAdaptation)
        .Constant("FocusPlane", DebugViewMode::FocusPlane)
        .Constant("PreGradingLog", DebugViewMode::PreGradingLog)
        .Constant("LogLut", DebugViewMode::LogLut)
        .Constant("UserLut", DebugViewMode::UserLut);
    Describe<S::Depth>("BuiltinDebugViewsModel.DepthSettings").Data("scale", &S::Depth::scale);
    Describe<S::MotionVectors>("BuiltinDebugViewsModel.MotionVectorsSettings")
        .Data("sourceOpacity", &S::MotionVectors::sourceOpacity)
        .Data("motionImageOpacity", &S::MotionVectors::motionImageOpacity)
        .Data("motionImageAmplitude", &S::MotionVectors::motionImageAmplitude)
        .Data("motionVectorsOpacity", &S::MotionVectors::motionVectorsOpacity)
        .Data("motionVectorsResolution", &S::MotionVectors::motionVectorsResolution)
        .Data("motionVectorsAmplitude", &S::MotionVectors::motionVectorsAmplitude);
    DescribeModel<BuiltinDebugViewsModel>("BuiltinDebugViewsModel")
        .Data("mode", &S::mode)
        .Data("depth", &S::depth)
        .Data("motionVectors", &S::motionVectors);
}
