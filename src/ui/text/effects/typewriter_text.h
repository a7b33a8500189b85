// Shows the text beside it letter by letter, at most one a frame. Nothing shows before the first RefreshText.
#pragma once
#include "src/ui/text/effects/a_mesh_effect.h"

class TypewriterText : public AMeshEffect {
public:
    void RefreshText(const std::u16string& content);
    void ModifyMesh(tessel::VertexList& vh) override;
    void OnFrame() override;

    bool FixedTime = false; // each text takes Duration seconds
    float Duration = 0;
    float stepTime = 0.1f; // seconds a letter

private:
    float timer = 0; // since the last letter
    bool typing = false;
    int32_t idx = 0; // the quads that show
};

void DescribeTypewriterText();
