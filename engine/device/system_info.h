// What the device is made of.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace tessel {

enum class TextureFormat { Alpha8 = 1, Rgb24 = 3, Rgba32 = 4, Etc2Rgba8 = 47, Astc4x4 = 48, Astc6x6 = 50 };

struct SystemInfo {
    static std::string GetDeviceModel(), GetDeviceId(), GetOperatingSystem();
    static std::string GetProcessorType(), GetGraphicsName(), GetGraphicsVendor();
    static int GetProcessorCount(), GetMemoryMb(), GetGraphicsMemoryMb(), GetGraphicsId(), GetGraphicsVendorId();
    static int GetShaderLevel(), GetRenderTargets();
    static std::vector<int> GetNavigationAgents();
    static float GetBattery(); // 0…1, negative: unknown
    static bool GetInstancing(), GetMotionVectors(), GetImageEffects(), GetAccelerometer();
    static int64_t GetFreeDiskSpace(); // bytes, in the storage folder
    static bool Supports(TextureFormat format);
};

} // namespace tessel
