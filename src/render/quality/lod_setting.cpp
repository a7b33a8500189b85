/*
 * Turns a performance score or a GPU name into a quality level and hands out the record of the
 * level in force. The level is kept in the preferences and not in the asset, so CurentLODLevel
 * reads it afresh at each call, and the script properties built on GetCurentSetting change record
 * as soon as another level is stored. Reading clamps to the records there are, while storing
 * checks against 0 to 2 alone.
 */
#include "src/render/quality/lod_setting.h"

#include "engine/device/application.h"
#include "engine/device/preferences.h"

#include <algorithm>
#include <stdexcept>

// Records beyond the third are ignored: five count as 3, two as 2.
int LODSetting::LevelCount() const
{
    return std::min(static_cast<int>(Setting.size()), kLowestLevel + 1);
}

// With no records the upper bound is 2, since LevelCount() - 1 would be -1 and std::clamp needs an
// upper bound that is not below the lower one. With two records a stored 7 reads as 1.
int LODSetting::CurentLODLevel() const
{
    return std::clamp(tessel::Preferences::GetInt(LODLEVELKEY), 0, Setting.empty() ? kLowestLevel : LevelCount() - 1);
}

void LODSetting::SetCurentLODLevel(int level)
{
    if (level >= 0 && level <= kLowestLevel)
        tessel::Preferences::Set(LODLEVELKEY, level);
}

LODRenderSetting& LODSetting::GetCurentSetting()
{
    // Has to come before the index: with no records CurentLODLevel still answers 0 to 2.
    if (Setting.empty())
        throw std::out_of_range("This LODSetting has no levels: use LODManager.Instance.setting.");
    return Setting[CurentLODLevel()];
}

// Takes the first record that fits, so thresholds have to fall from level to level; a low one at
// level 0 would hide the rest. The comparison is strict: against a threshold of 150, 150 fails and
// 151 passes.
int LODSetting::GetLODLevelUsePerformanceScore(float score)
{
    for (int level = 0; level < LevelCount(); ++level)
        if (static_cast<float>(Setting[level].PerformanceScore) < score) {
            SetCurentLODLevel(level);
            return level;
        }
    // With no records this is 0 rather than -1.
    return std::max(0, LevelCount() - 1);
}

// A name matches if it contains an entry, with upper and lower case told apart. An empty entry
// would match every name.
bool LODSetting::HasDeviceNames(const std::string& name, const Names& names)
{
    return std::ranges::any_of(names.Items(),
                               [&](const std::string& part) { return name.find(part) != std::string::npos; });
}

// Unlike the choice by score, this stores nothing. Lists are tried from level 0 on, so a name
// found in two gets the higher quality. On other platforms there are no lists, and the answer is
// -1.
int LODSetting::GetLODLevelUseDeviceName(const std::string& name) const
{
    std::vector<Names> lists;
    if (tessel::Application::GetPlatform() == tessel::Platform::Android)
        lists = {m_AndroidDeviceNamesLOD0, m_AndroidDeviceNamesLOD1, m_AndroidDeviceNamesLOD2};
    else if (tessel::Application::GetPlatform() == tessel::Platform::IPhone)
        lists = {m_IOSDeviceNamesLOD0, m_IOSDeviceNamesLOD1, m_IOSDeviceNamesLOD2};
    for (int level = 0; level < std::ssize(lists); ++level)
        if (HasDeviceNames(name, lists[level]))
            return level;
    return -1;
}

namespace {

using R = LODRenderSetting;

// A field of every record, and under another name the property that reaches it in the current one.
template <auto Field>
void DescribeLevelField(tessel::Description<R>& record, const char* field, tessel::Description<LODSetting>& asset,
                        const char* property)
{
    using T = std::remove_cvref_t<decltype(R().*Field)>;
    record.Data(field, Field);
    // Both lambdas call GetCurentSetting at each access, so a script reads and writes the level in
    // force at that moment, and the access throws if there are no records.
    asset.Property(
        property, +[](LODSetting& self) { return self.GetCurentSetting().*Field; },
        +[](LODSetting& self, T value) { self.GetCurentSetting().*Field = value; });
}

} // namespace

void DescribeLODSetting()
{
    auto record = tessel::Describe<R>("LODRenderSetting");
    auto asset = tessel::Describe<LODSetting, tessel::DataAsset>("LODSetting");
    DescribeLevelField<&R::IsActorShowOutline>(record, "IsActorShowOutline", asset, "isActorShowOutline");
    DescribeLevelField<&R::IsOpenImageProcess>(record, "IsOpenImageProcess", asset, "isOpenImageProcess");
    DescribeLevelField<&R::IsOpenBloomImageProcess>(record, "IsOpenBloomImageProcess", asset,
                                                    "isOpenBloomImageProcess");
    DescribeLevelField<&R::IsOpenToneMappingImageProcess>(record, "IsOpenToneMappingImageProcess", asset,
                                                          "IsOpenToneMappingImageProcess");
    DescribeLevelField<&R::IsOpenDistortionImageProcess>(record, "IsOpenDistortionImageProcess", asset,
                                                         "isOpenDistortionImageProcess");
    DescribeLevelField<&R::IsOpenAntialiasing>(record, "IsOpenAntialiasing", asset, "IsOpenAntialiasing");
    DescribeLevelField<&R::IsOpenVignette>(record, "IsOpenVignette", asset, "IsOpenVignette");
    DescribeLevelField<&R::IsOpenHDR>(record, "IsOpenHDR", asset, "isOpenHDR");
    DescribeLevelField<&R::IsOpenFog>(record, "IsOpenFog", asset, "isOpenFog");
    DescribeLevelField<&R::IsActorShowShadow>(record, "IsActorShowShadow", asset, "isActorShowShadow");
    DescribeLevelField<&R::ShadowItemRTSize>(record, "ShadowItemRTSize", asset, "shadowItemRTSize");
    DescribeLevelField<&R::ShadowDistance>(record, "ShadowDistance", asset, "ShadowDistance");
    DescribeLevelField<&R::MeshSkinLODDistance>(record, "MeshSkinLODDistance", asset, "meshSkinLODDistance");
    DescribeLevelField<&R::LowSkinQuality>(record, "LowSkinQuality", asset, "lowSkinQuality");
    DescribeLevelField<&R::HighSkinQuality>(record, "HighSkinQuality", asset, "highSkinQuality");
    DescribeLevelField<&R::MaxResolution>(record, "MaxResolution", asset, "MaxResolution");
    // Stays out of DescribeLevelField because its property has no setter.
    record.Data("PerformanceScore", &R::PerformanceScore);
    // Lets scripts make a LODSetting of their own. It starts without records, so its level
    // properties throw.
    asset.New<>()
        .Property(
            "PerformanceScore", +[](LODSetting& self) { return self.GetCurentSetting().PerformanceScore; })
        .Property("CurentLODLevel", &LODSetting::CurentLODLevel, &LODSetting::SetCurentLODLevel)
        .Data("Setting", &LODSetting::Setting)
        .Data("m_AndroidDeviceNamesLOD0", &LODSetting::m_AndroidDeviceNamesLOD0)
        .Data("m_AndroidDeviceNamesLOD1", &LODSetting::m_AndroidDeviceNamesLOD1)
        .Data("m_AndroidDeviceNamesLOD2", &LODSetting::m_AndroidDeviceNamesLOD2)
        .Data("m_IOSDeviceNamesLOD0", &LODSetting::m_IOSDeviceNamesLOD0)
        .Data("m_IOSDeviceNamesLOD1", &LODSetting::m_IOSDeviceNamesLOD1)
        .Data("m_IOSDeviceNamesLOD2", &LODSetting::m_IOSDeviceNamesLOD2)
        .Method("GetLODLevelUsePerformanceScore", &LODSetting::GetLODLevelUsePerformanceScore)
        .Method("GetLODLevelUseDeviceName", &LODSetting::GetLODLevelUseDeviceName);
}
