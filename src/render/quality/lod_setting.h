// What each quality level means, and which phones get which. Level 0 is the highest, 2 the lowest.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/render/renderer.h"

struct LODRenderSetting {
    bool IsActorShowOutline = false;
    bool IsOpenImageProcess = false; // post-processing as a whole
    bool IsOpenBloomImageProcess = false;
    bool IsOpenToneMappingImageProcess = false;
    bool IsOpenDistortionImageProcess = false;
    bool IsOpenAntialiasing = false;
    bool IsOpenVignette = false;
    bool IsOpenHDR = false;
    bool IsOpenFog = false;
    bool IsActorShowShadow = true;
    int32_t ShadowItemRTSize = 256;
    float ShadowDistance = 60;
    float MeshSkinLODDistance = 20; // beyond it actors have the low skin quality
    tessel::SkinQuality LowSkinQuality = tessel::SkinQuality::Auto, HighSkinQuality = tessel::SkinQuality::Auto;
    int32_t MaxResolution = 0;    // of the screen's width; not above 0: no cap
    int32_t PerformanceScore = 0; // a phone must beat it to get this level
};

class LODSetting : public tessel::DataAsset {
public:
    static constexpr const char* LODLEVELKEY = "LODLEVEL_KEY";
    static constexpr int kLowestLevel = 2;

    // The level lives in the preferences. It reads as one that has a record, whatever is stored.
    int CurentLODLevel() const;
    void SetCurentLODLevel(int level); // anything but 0…2 is dropped
    // The record behind the scripts' level properties (isOpenFog, shadowItemRTSize …). Changes last until the asset is
    // unloaded. Throws when there are no records.
    LODRenderSetting& GetCurentSetting();

    // The first level whose threshold the score beats, which is then stored; else the last, which is not.
    int GetLODLevelUsePerformanceScore(float score);
    int GetLODLevelUseDeviceName(const std::string& name) const; // -1: no list of this platform has a part of it

    using Names = tessel::SharedList<std::string>;
    std::vector<LODRenderSetting> Setting; // by level
    Names m_AndroidDeviceNamesLOD0, m_AndroidDeviceNamesLOD1, m_AndroidDeviceNamesLOD2;
    Names m_IOSDeviceNamesLOD0, m_IOSDeviceNamesLOD1, m_IOSDeviceNamesLOD2;

private:
    static bool HasDeviceNames(const std::string& name, const Names& names);
    int LevelCount() const;
};

void DescribeLODSetting();
