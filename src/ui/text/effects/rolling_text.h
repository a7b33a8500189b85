// Lets a line that is wider than its rectangle slide to the left without end: a letter that has left comes back on the
// right. It cuts nothing; a mask around it does.
#pragma once
#include "src/ui/text/effects/a_mesh_effect.h"

class RollingText : public AMeshEffect, public tessel::IRectListener {
public:
    void RefreshText(std::optional<std::u16string> content); // none: only measures again
    void ModifyMesh(tessel::VertexList& vh) override;

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnEnable() override { RefreshText(std::nullopt); }
    void OnFrame() override;
    void OnRectChanged() override;

    int32_t Speed = 40; // units a second
    int32_t Space = 40; // between the text's end and its next begin

private:
    tessel::Ref<tessel::Text> text;
    float offset = 0;
    int oldAlignment = 0;
    bool oldHorWrap = true;
    bool rolling = false;
};

void DescribeRollingText();
