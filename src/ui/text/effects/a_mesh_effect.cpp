/*
 * Has the graphic beside an effect rebuild its vertices, finds the text that an effect needs, and
 * makes ModifyMesh callable by name.
 */
#include "src/ui/text/effects/a_mesh_effect.h"

#include "engine/scene/component_faults.h"

using namespace tessel;

void AMeshEffect::SetVerticesDirty() const
{
    if (auto* graphic = GetOwner()->Get<Graphic>())
        graphic->SetVerticesDirty();
}

Text* TextBeside(const Component& component)
{
    auto* text = component.GetOwner()->Get<Text>();
    if (!text)
        LogFault(component, "needs a text");
    return text;
}

void DescribeAMeshEffect()
{
    Describe<AMeshEffect, Component>("AMeshEffect")
        .Method(
            "ModifyMesh", +[](AMeshEffect& effect, std::shared_ptr<VertexList> vh) {
                // ModifyMesh takes a reference, so a call without a vertex list has to end here.
                if (vh)
                    effect.ModifyMesh(*vh);
            });
}
