// What the device is made of.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace tessel {

enum class TextureFormat {
    Alpha8 = 1,
    Rgb24 = 3,
    Rgba32 = 4,
    RgbaHalf = 17,
    Etc2Rgba8 = 47,
    Astc4x4 = 48,
    Astc6x6 = 50
};
// Default is the device's own with 8 bits a channel. Half and Float: 16 and 32 bits of floating point a channel.
enum class RenderTextureFormat {
    Default,
    Rgba32,
    RgbaHalf,
    RgbaFloat,
    Rgb111110Float,
    Rgb10A2,
    RgHalf,
    R8,
    R16,
    RHalf,
    RFloat,
    Depth
};
enum class GraphicsKind { OpenGlEs2 = 8, OpenGlEs3 = 11, Metal = 16, Vulkan = 21 };

struct SystemInfo {
    static std::string GetDeviceModel(), GetDeviceId(), GetOperatingSystem();
    static std::string GetProcessorType(), GetGraphicsName(), GetGraphicsVendor();
    static int GetProcessorCount(), GetMemoryMb(), GetGraphicsMemoryMb(), GetGraphicsId(), GetGraphicsVendorId();
    static int GetShaderLevel(), GetRenderTargets();
    static std::vector<int> GetNavigationAgents();
    static int GetBaseUtcOffset(); // minutes that the time zone is ahead of UTC, without summer time
    static float GetBattery();     // 0…1, negative: unknown
    static bool GetInstancing(), GetMotionVectors(), GetImageEffects(), GetAccelerometer();
    static int64_t GetFreeDiskSpace(); // bytes, in the storage folder
    static bool Supports(TextureFormat format);
    static bool Supports(RenderTextureFormat format);
    static GraphicsKind GetGraphicsKind();
    static bool GetLinearColorSpace(); // else gamma
};

} // namespace tessel
