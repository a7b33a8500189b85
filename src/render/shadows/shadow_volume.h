// A region of the scene, or all of it, and where the light for the actors' soft shadows comes from there.
#pragma once
#include "engine/scene/collider.h"
#include "engine/scene/transform.h"

namespace K4V {

class ShadowVolume : public tessel::Component {
public:
    enum class LightType { Directional, Point }; // along its own forward, or from its position

    float groupdWorldHeight() const { return groudPostion ? groudPostion->GetPosition().y : 0; }

    void OnEnable() override;
    void OnDisable() override;

    LightType type = LightType::Directional;
    bool isGlobal = true;
    tessel::Ref<tessel::Collider> triggerCollider; // the region: a local volume needs one, a global one may have one
    bool worldHeightClip = false;                  // shadows are cut off at the ground's height
    tessel::Ref<tessel::Transform> groudPostion;
    float strength = 0.5f;
};

void DescribeShadowVolume();

} // namespace K4V
