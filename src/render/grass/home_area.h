// The outlines of a player's home on the ground. Only scripts read them.
#pragma once
#include "engine/core/geometry.h"
#include "engine/render/material.h"
#include "engine/scene/component.h"

class HomeArea : public tessel::Component {
public:
    using Outline = tessel::SharedList<tessel::Vec3>;

    Outline InterPoints = Square(2), ExterPoints = Square(5), RiverPoints = Square(2), FishingPoints = Square(5);
    tessel::Ref<tessel::Material> ExterMat, InterMat;

private:
    static Outline Square(float half);
};

void DescribeHomeArea();
