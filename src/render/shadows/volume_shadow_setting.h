// The settings of the actors' soft shadows: one built-in asset, into which the quality level writes its values.
#pragma once
#include "engine/assets/data_asset.h"

class VolumeShadowSetting : public tessel::DataAsset {
public:
    enum class DepthType { PrePass, DepthCopy }; // the camera's own depth texture, or a copy of its depth buffer

    // None when the application has no such asset. It is kept until the engine stops, and so is what was written into
    // it.
    static VolumeShadowSetting* Load();

    bool enable = true;
    DepthType depthType = DepthType::DepthCopy;
    int32_t itemRTSize = 256;   // edge of one caster's tile, in pixels
    float shadowDistance = 100; // from the main camera
};

void DescribeVolumeShadowSetting();
