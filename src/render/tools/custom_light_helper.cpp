/*
 * Turns its own object to a direction picked by index from ForwardArray, and describes the helper
 * and two editor components to the engine.
 */
#include "src/render/tools/custom_light_helper.h"

#include "engine/scene/scene_object.h"

using namespace tessel;

void CustomLightHelper::SetForwardIndex(int32_t index)
{
    // The number is kept even if no direction belongs to it; the object then stays as it is.
    forwardIndex = index;
    SetForwardByIndex(index);
}

void CustomLightHelper::SetForwardByIndex(int32_t index)
{
    // With three directions, 0 to 2 turn the object.
    if (index >= 0 && index < std::ssize(ForwardArray))
        GetTransform()->SetForward(ForwardArray[index]);
}

void DescribeCustomLightHelper()
{
    using H = CustomLightHelper;
    Describe<H, Component>("CustomLightHelper")
        .Data("ForwardArray", &H::ForwardArray)
        .Data("forwardIndex", &H::forwardIndex)
        .Property("ForwardIndex", &H::ForwardIndex, &H::SetForwardIndex)
        .Method("SetForwardByIndex", &H::SetForwardByIndex);
    Describe<CustomLightGizmos, Component>("CustomLightGizmos");
    Describe<CustomShadowPlaneGizmos, Component>("CustomShadowPlaneGizmos")
        .Data("PlaneColor", &CustomShadowPlaneGizmos::PlaneColor);
}
