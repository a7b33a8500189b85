// Engine-wide settings of how rich the picture is.
#pragma once

namespace tessel {

enum class ShadowQuality { Off, Hard, All };

struct Quality {
    static ShadowQuality GetShadows() { return s_Shadows; }
    static void SetShadows(ShadowQuality shadows) { s_Shadows = shadows; }

private:
    inline static ShadowQuality s_Shadows = ShadowQuality::All;
};

} // namespace tessel
