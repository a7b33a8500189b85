// The settings of all effects, as an asset. Every camera that uses it follows what is written into it.
//
//   { "type": "PostProcessingProfile", "vignette": { "m_Enabled": true, "m_Settings": { "intensity": 0.3 } } }
#pragma once
#include "engine/assets/data_asset.h"
#include "src/render/postfx/effects/ambient_occlusion.h"
#include "src/render/postfx/effects/antialiasing.h"
#include "src/render/postfx/effects/bloom.h"
#include "src/render/postfx/effects/builtin_debug_views.h"
#include "src/render/postfx/effects/chromatic_aberration.h"
#include "src/render/postfx/effects/color_grading.h"
#include "src/render/postfx/effects/depth_of_field.h"
#include "src/render/postfx/effects/distortion.h"
#include "src/render/postfx/effects/grain.h"
#include "src/render/postfx/effects/motion_blur.h"
#include "src/render/postfx/effects/tilt_shift.h"
#include "src/render/postfx/effects/user_lut.h"
#include "src/render/postfx/effects/vignette.h"

// Holds one shared model for each kind of effect. PostProcessing::Effects::Bind hands them out
// again in every frame, so a model that a script puts in place of another works from the next
// frame on, and an effect keeps the old one alive until then. A new effect needs a field here, an
// entry in DescribePostProcessingProfile, and a place in Bind and in All().
class PostProcessingProfile : public tessel::DataAsset {
public:
    tessel::SharedRecord<BuiltinDebugViewsModel> debugViews;
    // Serves both TAA and FXAA, by its `method`.
    tessel::SharedRecord<AntialiasingModel> antialiasing;
    tessel::SharedRecord<AmbientOcclusionModel> ambientOcclusion;
    tessel::SharedRecord<DepthOfFieldModel> depthOfField;
    tessel::SharedRecord<MotionBlurModel> motionBlur;
    tessel::SharedRecord<BloomModel> bloom;
    // Also holds the baked table that OnDying drops.
    tessel::SharedRecord<ColorGradingModel> colorGrading;
    tessel::SharedRecord<UserLutModel> userLut;
    tessel::SharedRecord<ChromaticAberrationModel> chromaticAberration;
    tessel::SharedRecord<GrainModel> grain;
    tessel::SharedRecord<VignetteModel> vignette;
    tessel::SharedRecord<DistortionModel> distortion;
    tessel::SharedRecord<TiltShiftModel> tiltShift;

protected:
    void OnDying() override;
};

void DescribePostProcessingProfile(); // with its models
