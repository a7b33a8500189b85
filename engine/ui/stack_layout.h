// Puts the active children of a rectangle in a row, as one centred group: in every frame before the canvases are drawn,
// and at once when asked.
#pragma once
#include "engine/core/property.h"
#include "engine/scene/component.h"

namespace tessel {

class StackLayout : public Component {
    PROPERTY(bool, Vertical, false) // the first child on top
    PROPERTY(float, Spacing, 0)

public:
    void Arrange();
    static void ArrangeBelow(SceneObject& root); // every layout on it and below it
    static void ArrangeAll();                    // for the frame

    void OnEnable() override;
    void OnDisable() override;
};

void DescribeStackLayout();

} // namespace tessel
