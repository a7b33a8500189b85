/*
 * Loads the settings asset of the soft shadows on demand, keeps it for later calls and describes
 * its fields and depth types by name.
 */
#include "src/render/shadows/volume_shadow_setting.h"

#include "engine/assets/builtin_store.h"

VolumeShadowSetting* VolumeShadowSetting::Load()
{
    static tessel::Ref<VolumeShadowSetting> s_Kept;
    // A failed load, or an asset of another type, leaves the reference null, so the next call
    // tries again.
    if (!s_Kept)
        s_Kept = dynamic_cast<VolumeShadowSetting*>(
            tessel::BuiltinStore::Load(tessel::AssetKind::Data, "VolumeShadowSetting"));
    return s_Kept.Get();
}

void DescribeVolumeShadowSetting()
{
    tessel::Describe<VolumeShadowSetting::DepthType>("VolumeShadowSetting.DepthType")
        .Constant("PrePass", VolumeShadowSetting::DepthType::PrePass)
        .Constant("DepthCopy", VolumeShadowSetting::DepthType::DepthCopy);
    tessel::Describe<VolumeShadowSetting, tessel::DataAsset>("VolumeShadowSetting")
        .Data("enable", &VolumeShadowSetting::enable)
        .Data("depthType", &VolumeShadowSetting::depthType)
        .Data("itemRTSize", &VolumeShadowSetting::itemRTSize)
        .Data("shadowDistance", &VolumeShadowSetting::shadowDistance);
}
