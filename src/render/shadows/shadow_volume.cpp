/*
 * Keeps a volume registered with the shared VolumeShadowManager for as long as it is enabled, and
 * describes its light types, fields and ground height to the engine by name.
 */
#include "src/render/shadows/shadow_volume.h"

#include "engine/core/type.h"
#include "src/render/shadows/volume_shadow_manager.h"

namespace K4V {

void ShadowVolume::OnEnable()
{
    VolumeShadowManager::instance().RegisterVolume(this);
}

void ShadowVolume::OnDisable()
{
    VolumeShadowManager::instance().UnRegisterVolume(this);
}

void DescribeShadowVolume()
{
    tessel::Describe<K4V::ShadowVolume::LightType>("ShadowVolume.LightType")
        .Constant("Directional", K4V::ShadowVolume::LightType::Directional)
        .Constant("Point", K4V::ShadowVolume::LightType::Point);
    // groupdWorldHeight has only a getter, worked out at each read from groudPostion; to change
    // the height, move that transform.
    tessel::Describe<ShadowVolume, tessel::Component>("ShadowVolume")
        .Data("lightType", &ShadowVolume::type) // in a template "type" names the class
        .Data("isGlobal", &ShadowVolume::isGlobal)
        .Data("triggerCollider", &ShadowVolume::triggerCollider)
        .Data("worldHeightClip", &ShadowVolume::worldHeightClip)
        .Data("groudPostion", &ShadowVolume::groudPostion)
        .Data("strength", &ShadowVolume::strength)
        .Property("groupdWorldHeight", &ShadowVolume::groupdWorldHeight);
}

} // namespace K4V
