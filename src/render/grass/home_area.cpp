/*
 * Gives a new home area square default outlines and registers its outlines and materials by name.
 */
#include "src/render/grass/home_area.h"

#include "engine/core/type.h"

using namespace tessel;

// The corners go round in order: a half of 2 gives (-2, -2), (2, -2), (2, 2), (-2, 2).
HomeArea::Outline HomeArea::Square(float half)
{
    return std::vector<Vec3>{{-half, 0, -half}, {half, 0, -half}, {half, 0, half}, {-half, 0, half}};
}

void DescribeHomeArea()
{
    DescribeSharedList<Vec3>("Vector3List");
    Describe<HomeArea, Component>("HomeArea")
        .Data("InterPoints", &HomeArea::InterPoints)
        .Data("ExterPoints", &HomeArea::ExterPoints)
        .Data("RiverPoints", &HomeArea::RiverPoints)
        .Data("FishingPoints", &HomeArea::FishingPoints)
        .Data("ExterMat", &HomeArea::ExterMat)
        .Data("InterMat", &HomeArea::InterMat);
}
