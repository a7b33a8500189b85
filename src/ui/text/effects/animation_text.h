// A text whose letters all wave or jitter.
#pragma once
#include "engine/ui/text.h"

class AnimationText : public tessel::Text {
public:
    enum class AnimationType { Wave = 1, Randomjitter = 2 }; // any other number stands still

    void OnFrame() override;

    AnimationType m_AnimationType = AnimationType::Wave;

protected:
    void OnPopulate(tessel::VertexList& toFill) override;
};

void DescribeAnimationText();
