// Turns a light to one of its preset directions, at its start too. The scene's K4VRenderSetting tells shaders of it
// with the next UpdateGlobalParam.
#pragma once
#include "engine/core/geometry.h"
#include "engine/scene/component.h"

class CustomLightHelper : public tessel::Component {
public:
    int32_t ForwardIndex() const { return forwardIndex; }
    void SetForwardIndex(int32_t index);
    void SetForwardByIndex(int32_t index); // nothing happens for one that has no direction

    void OnStart() override { SetForwardByIndex(forwardIndex); }

    std::vector<tessel::Vec3> ForwardArray;
    int32_t forwardIndex = 0;
};

// For an editor, which draws a marker for it.
class CustomLightGizmos : public tessel::Component {};

// For an editor, which draws the plane.
class CustomShadowPlaneGizmos : public tessel::Component {
public:
    tessel::Color PlaneColor{0.4f, 0.4f, 0.4f, 0.5f};
};

void DescribeCustomLightHelper();
