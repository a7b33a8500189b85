#include "engine/ui/graphic.h"

#include "engine/core/type.h"

namespace tessel {

void Graphic::OnEnable()
{
    if (UiTransform* rect = GetRect())
        rect->m_Graphic = this;
}

void Graphic::OnDisable()
{
    if (UiTransform* rect = GetRect(); rect && rect->m_Graphic == this)
        rect->m_Graphic = nullptr;
}

void DescribeGraphic()
{
    Describe<Graphic, Component>("Graphic")
        .Stored("Tint", &Graphic::GetTint, &Graphic::SetTint)
        .Stored("Material", &Graphic::GetMaterial, &Graphic::SetMaterial)
        .Stored("TakesHits", &Graphic::GetTakesHits, &Graphic::SetTakesHits);
}

} // namespace tessel
