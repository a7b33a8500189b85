// What tests of pictures share: a main camera, things to look at, and a frame's drawing as records.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/testing/ui_test_base.h"

namespace tessel {

using RenderRecords = std::vector<RenderRecord>;
using Texts = std::vector<std::string>;

// "Main", at the origin, looking along +z. Switches the render log on.
inline Camera* MakeMainCamera()
{
    RenderLog::s_On = true;
    auto* object = new SceneObject("Main");
    object->SetTag(Camera::kMainTag);
    return object->Add<Camera>();
}

// Of a new shader of that name.
inline Material* MakeMaterial(const std::string& shaderName, int queue = 2000, const Texts& passes = {})
{
    auto* shader = new Shader;
    shader->SetName(shaderName);
    shader->SetRenderQueue(queue);
    shader->SetPasses(passes);
    return new Material(shader);
}

// Edges of 1. Without a material it is culled, but not drawn.
inline MeshRenderer* MakeCube(const std::string& name, Vec3 position, Material* material = nullptr)
{
    SceneObject* object = MakePrimitive(Mesh::Cube());
    object->SetName(name);
    object->GetTransform()->SetPosition(position);
    object->Get<MeshRenderer>()->SetSharedMaterial(material);
    return object->Get<MeshRenderer>();
}

// Runs one frame. Its records, after those that were there before it.
inline RenderRecords DrawFrame(float seconds = 1.0f / 60)
{
    Engine::RunFrame(seconds);
    return RenderLog::Take();
}

inline RenderRecords Only(RenderCommand command, RenderRecords records)
{
    std::erase_if(records, [&](const RenderRecord& record) { return record.m_Command != command; });
    return records;
}

inline RenderRecords OfList(const std::string& name, RenderRecords records)
{
    std::erase_if(records, [&](const RenderRecord& record) { return record.m_List != name; });
    return records;
}

inline Texts Briefs(const RenderRecords& records)
{
    Texts briefs;
    for (const RenderRecord& record : records)
        briefs.push_back(record.Brief());
    return briefs;
}

inline void PrintTo(const RenderRecord& record, std::ostream* out)
{
    *out << record.ToText();
}

// For tests that need no more than the engine; the functions above serve any other fixture too.
class RenderTest : public UiTest {
protected:
    Camera* m_Camera = MakeMainCamera();
};

} // namespace tessel
