// A scene's light, shadow and fog as values and keywords for all shaders. Of two scenes the last to publish wins; when
// it ends, the other one publishes again.
#pragma once
#include "engine/core/wishes.h"
#include "engine/scene/transform.h"

class PostProcessingProfile;

class K4VRenderSetting : public tessel::Component {
public:
    void UpdateGlobalParam(); // values of transforms that are not set stay as they are

    // Scripts read the presets back, and turn the transforms themselves.
    void SaveCustomLightForwardForIntro() { SaveForward(CustomLight.Get(), CustomLightForwardIntro); }
    void SaveCustomLightForwardForBattle() { SaveForward(CustomLight.Get(), CustomLightForwardBattle); }
    void SaveCustomShadowForwardForIntro() { SaveForward(CustomShadow.Get(), CustomShadowForwardIntro); }
    void SaveCustomShadowForwardForBattle() { SaveForward(CustomShadow.Get(), CustomShadowForwardBattle); }

    void OnCreate() override;
    void OnDestroy() override;

    tessel::Ref<tessel::Transform> CustomLight;  // shines along its forward axis, and casts shadows so
    tessel::Ref<tessel::Transform> ShadowPlane;  // through its position, across its up axis
    tessel::Ref<tessel::Transform> CustomShadow; // another direction for the shadows
    tessel::Ref<tessel::Transform> CameraPostion;
    tessel::Color ShadowColor = tessel::Color::Clear();
    bool EnableHighFog = false;
    tessel::Color FlogColor{0.5f, 0.5f, 0.5f, 1};
    float FogStart = -1, FogEnd = -10; // heights; they must differ
    bool SpecularBake = false;
    float SpecularFactor = 0.7f;
    float BackIntensity = 1, LineIntensity = 1;
    bool EnableCellClip = false;
    bool MutilAspectCell = false; // the scene brings its own manager of cells
    tessel::Vec4 ClipParam{0};
    tessel::Ref<PostProcessingProfile> Profile; // for scripts
    tessel::Vec3 CustomLightForwardIntro{0, 1, 0}, CustomLightForwardBattle{0, 1, 0};
    tessel::Vec3 CustomShadowForwardIntro{0, 1, 0}, CustomShadowForwardBattle{0, 1, 0};

private:
    static void SaveForward(const tessel::Transform* from, tessel::Vec3& to);
    static void PutInForce(const tessel::Ref<K4VRenderSetting>& setting);
    void Publish() const;
    void PublishLightAndShadow() const;
    void PublishFog() const;

    inline static tessel::Ref<K4VRenderSetting> s_InForce; // the keywords are its own
    tessel::Wish m_InForce, m_Clip;
};

void DescribeK4VRenderSetting();
