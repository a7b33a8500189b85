// Wipes the image beside it in or out: a band in which it fades moves from the bottom edge to the top edge. Whoever
// changes a field marks the image's vertices.
#pragma once
#include "src/ui/text/effects/a_mesh_effect.h"

class ScrollFadeImage : public AMeshEffect {
public:
    void ModifyMesh(tessel::VertexList& vh) override; // takes the first quad; leaves a mesh that has none

    float Value = 0.2f;     // 0…1
    float FadeWidth = 0.5f; // of the image's height; above 0.99 nothing fades
    bool UpToDown = true;   // what is below the band shows; else what is above it
};

void DescribeScrollFadeImage();
