// While it is enabled, a camera of the effect's own has post-processing with the effect's profile, and the main camera
// may have none.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"

class BlurComponent;
class PostProcessingProfile;

class EffectWithImageEffect : public tessel::Component {
public:
    // The fields are read when it is enabled.
    tessel::Ref<tessel::Camera> imageCamera; // one that has post-processing of its own is left alone
    tessel::Ref<PostProcessingProfile> profile;
    bool disableMainProcesing = true;
    tessel::Ref<BlurComponent> m_BlurComponent; // is pointed at imageCamera

    void OnEnable() override;
    void OnDisable() override;

private:
    tessel::Wish m_Processing, m_MainProcesing;
};

void DescribeEffectWithImageEffect();
