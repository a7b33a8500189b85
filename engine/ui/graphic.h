// What is drawn on a canvas: a rectangle with a colour, and more in derived classes.
#pragma once
#include "engine/core/property.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace tessel {

class Graphic : public Component {
    REFERENCE(Material, Material)   // none: the one for all graphics
    PROPERTY(bool, TakesHits, true) // the whole rectangle counts, whatever is drawn

public:
    Color GetTint() const { return m_Tint; }
    void SetTint(Color tint);

    void SetVerticesDirty() { m_OnVerticesDirty(); } // what it draws has changed
    Event<> m_OnVerticesDirty;

    UiTransform* GetRect() const { return dynamic_cast<UiTransform*>(GetTransform()); }
    Canvas* GetCanvas() const { return GetOwner()->GetInParents<Canvas>(); } // the nearest one

    void OnEnable() override;
    void OnDisable() override;

private:
    Color m_Tint = Color::White();
};

void DescribeGraphic();

} // namespace tessel
