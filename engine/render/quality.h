// Engine-wide settings of how rich the picture is.
#pragma once

namespace tessel {

enum class ShadowQuality { Off, Hard, All };
enum class ShadowProjection { CloseFit, StableFit };

struct QualityValues {
    int m_Level = 2, m_GraphicsTier = 2, m_SkinWeights = 4, m_VSync = 1, m_ShadowCascades = 1;
    ShadowQuality m_Shadows = ShadowQuality::All;
    ShadowProjection m_ShadowProjection = ShadowProjection::StableFit;
    float m_ShadowDistance = 40;
    bool m_Deferred = false, m_Fog = true;
};

struct Quality {
    static int GetLevel() { return s_Now.m_Level; } // the engine's own index: not the level that the client picks
    static void SetLevel(int level) { s_Now.m_Level = level; }
    static int GetGraphicsTier() { return s_Now.m_GraphicsTier; } // 0…2, the highest is the richest
    static void SetGraphicsTier(int tier) { s_Now.m_GraphicsTier = tier; }
    static int GetSkinWeights() { return s_Now.m_SkinWeights; } // bones a vertex
    static void SetSkinWeights(int bones) { s_Now.m_SkinWeights = bones; }
    static int GetVSync() { return s_Now.m_VSync; } // 0: off
    static void SetVSync(int count) { s_Now.m_VSync = count; }
    static ShadowQuality GetShadows() { return s_Now.m_Shadows; }
    static void SetShadows(ShadowQuality shadows) { s_Now.m_Shadows = shadows; }
    static int GetShadowCascades() { return s_Now.m_ShadowCascades; }
    static void SetShadowCascades(int count) { s_Now.m_ShadowCascades = count; }
    static float GetShadowDistance() { return s_Now.m_ShadowDistance; }
    static void SetShadowDistance(float distance) { s_Now.m_ShadowDistance = distance; }
    static ShadowProjection GetShadowProjection() { return s_Now.m_ShadowProjection; }
    static void SetShadowProjection(ShadowProjection projection) { s_Now.m_ShadowProjection = projection; }
    // Cameras with perspective shade from a G-buffer, which lists may read from BeforeReflections on.
    static bool GetDeferred() { return s_Now.m_Deferred; }
    static void SetDeferred(bool deferred) { s_Now.m_Deferred = deferred; }
    // Else scenes are drawn without theirs.
    static bool GetFog() { return s_Now.m_Fog; }
    static void SetFog(bool fog) { s_Now.m_Fog = fog; }

    static void Reset() { s_Now = {}; }

private:
    inline static QualityValues s_Now;
};

void DescribeQuality();

} // namespace tessel
