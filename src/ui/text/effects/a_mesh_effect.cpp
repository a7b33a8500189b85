#include "src/ui/text/effects/a_mesh_effect.h"

#include "src/base/log/log_wrapper.h"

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
        LogWrapper::LogError(ClassName(typeid(component)) + " needs a text on " + component.GetOwner()->GetName());
    return text;
}

void DescribeAMeshEffect()
{
    Describe<AMeshEffect, Component>("AMeshEffect")
        .Method(
            "ModifyMesh", +[](AMeshEffect& effect, std::shared_ptr<VertexList> vh) {
                if (vh)
                    effect.ModifyMesh(*vh);
            });
}
