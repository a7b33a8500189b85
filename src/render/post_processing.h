// The effects that a camera puts over its whole picture. Stands in for them: it keeps which are on.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/scene/component.h"

struct TiltShiftModel {
    bool enabled = false;
};

class PostProcessingProfile : public tessel::DataAsset {
public:
    TiltShiftModel tiltShift;
};

class PostProcessing : public tessel::Component {
public:
    void SetTiltShiftActive(bool isActive)
    {
        if (profile)
            profile->tiltShift.enabled = isActive;
    }
    tessel::Ref<PostProcessingProfile> profile;
};
