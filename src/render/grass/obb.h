// A turned rectangle on the ground. Its vectors are (x, z) of the world.
#pragma once
#include "engine/core/geometry.h"

struct OBB {
    struct OBBLocal {
        tessel::Vec2 center{0}, size{0};
        float rotation = 0; // degrees about the vertical axis
    };

    OBB() = default;
    OBB(tessel::Vec2 middle, tessel::Vec2 extent, float degrees);

    // The scale of a matrix moves the centre and leaves the size.
    static OBB TransformToWorld(const tessel::Matrix& localToWorld, const OBBLocal& box);
    static OBBLocal TransformToLocal(const tessel::Matrix& worldToLocal, const OBB& box);

    tessel::Vec3 Center() const { return {center.x, 0, center.y}; }
    tessel::Vec3 Size() const { return {size.x, 0, size.y}; }
    tessel::Quat Rotation() const { return tessel::FromEuler({0, rotation, 0}); }
    tessel::Vec2 ClosestPointOBB(tessel::Vec2 point) const;
    bool Intersects(const OBB& other) const; // boxes that only touch do not

    // For a box from a file, which need not hold more than these three.
    void Derive() { *this = OBB(center, size, rotation); }
    tessel::Vec2 center{0}, size{0};
    float rotation = 0;

    tessel::Vec2 halfSize{0};
    tessel::Vec2 p0{0}, p1{0}, p2{0}, p3{0};
    tessel::Vec2 axisX{1, 0}, axisY{0, 1};
    float minAxisX = 0, maxAxisX = 0, minAxisY = 0, maxAxisY = 0; // of the corners along each axis, as d * |d|

private:
    std::pair<float, float> Project(tessel::Vec2 axis) const;
    bool ProjectionIsNotIntersect(tessel::Vec2 axis, float min, float max) const;
};

void DescribeOBB();
