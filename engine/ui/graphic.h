// What is drawn on a canvas: a rectangle with a colour, and more in derived classes.
#pragma once
#include "engine/core/property.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace tessel {

class Graphic : public Component {
    PROPERTY(Color, Tint, Color::White())
    REFERENCE(Material, Material)   // none: the one for all graphics
    PROPERTY(bool, TakesHits, true) // the whole rectangle counts, whatever is drawn

public:
    UiTransform* GetRect() const { return dynamic_cast<UiTransform*>(GetTransform()); }
    Canvas* GetCanvas() const { return GetOwner()->GetInParents<Canvas>(); } // the nearest one

    void OnEnable() override;
    void OnDisable() override;
};

void DescribeGraphic();

} // namespace tessel
