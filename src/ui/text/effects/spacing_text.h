// Spreads the letters of a line evenly from the rectangle's left edge to its right one; a single one stands left.
#pragma once
#include "src/ui/text/effects/a_mesh_effect.h"

class SpacingText : public AMeshEffect {
public:
    void OnEnable() override;
    void ModifyMesh(tessel::VertexList& vh) override;
};

void DescribeSpacingText();
