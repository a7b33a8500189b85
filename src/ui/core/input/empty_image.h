// Draws nothing and takes every hit on its rectangle.
#pragma once
#include "engine/ui/graphic.h"

class EmptyImage : public tessel::Graphic {
public:
    void OnCreate() override { SetTint({1, 1, 1, 0}); }

protected:
    void OnPopulate(tessel::VertexList&) override {}
};

void DescribeEmptyImage();
