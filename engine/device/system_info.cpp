/*
 * Reports the device's hardware, system and graphics abilities from the SystemFacts inside the
 * shared Facts. Most getters hand a fact on as it stands. The time zone and the free disk space
 * are asked of the system when the facts leave them open, and an empty list of formats is taken as
 * no restriction. DescribeSystemInfo registers most getters as static properties, but not the
 * format checks, the graphics kind, the color space, the UTC offset or the navigation agents.
 */
#include "engine/device/system_info.h"

#include "engine/core/type.h"
#include "engine/device/application.h"
#include "engine/device/descriptions.h"
#include "engine/device/facts.h"

#include <algorithm>
#include <ctime>
#include <filesystem>

namespace tessel {

namespace {
// Looks the facts up anew at each call, so the getters follow when they change.
const SystemFacts& Now()
{
    return Facts::Now().SystemInfo;
}
} // namespace

std::string SystemInfo::GetDeviceModel()
{
    return Now().DeviceModel;
}
std::string SystemInfo::GetDeviceId()
{
    return Now().DeviceId;
}
std::string SystemInfo::GetOperatingSystem()
{
    return Now().OperatingSystem;
}
std::string SystemInfo::GetProcessorType()
{
    return Now().ProcessorType;
}
std::string SystemInfo::GetGraphicsName()
{
    return Now().GraphicsName;
}
std::string SystemInfo::GetGraphicsVendor()
{
    return Now().GraphicsVendor;
}
int SystemInfo::GetProcessorCount()
{
    return Now().ProcessorCount;
}
int SystemInfo::GetMemoryMb()
{
    return Now().MemoryMb;
}
int SystemInfo::GetGraphicsMemoryMb()
{
    return Now().GraphicsMemoryMb;
}
int SystemInfo::GetGraphicsId()
{
    return Now().GraphicsId;
}
int SystemInfo::GetGraphicsVendorId()
{
    return Now().GraphicsVendorId;
}
int SystemInfo::GetShaderLevel()
{
    return Now().ShaderLevel;
}
int SystemInfo::GetRenderTargets()
{
    return Now().RenderTargets;
}
std::vector<int> SystemInfo::GetNavigationAgents()
{
    return Now().NavigationAgents;
}
int SystemInfo::GetBaseUtcOffset()
{
    ::tzset();
    // The C library counts seconds west of UTC, hence the minus: one hour ahead is -3600 there and
    // gives 60 minutes here. It is only filled in by tzset, which therefore runs first.
    return Now().BaseUtcOffset.value_or(int(-::timezone / 60));
}
float SystemInfo::GetBattery()
{
    return Now().Battery;
}
bool SystemInfo::GetInstancing()
{
    return Now().Instancing;
}
bool SystemInfo::GetMotionVectors()
{
    return Now().MotionVectors;
}
bool SystemInfo::GetImageEffects()
{
    return Now().ImageEffects;
}
bool SystemInfo::GetAccelerometer()
{
    return Now().Accelerometer;
}

// A fact of zero or more wins; a negative one means that the file system is asked.
int64_t SystemInfo::GetFreeDiskSpace()
{
    if (Now().FreeDiskSpace >= 0)
        return Now().FreeDiskSpace;
    std::error_code error;
    std::filesystem::path folder = Application::GetPersistentPath();
    // The storage folder may not exist yet, and a missing path has no space to report, so this
    // climbs to the nearest folder that exists: from /a/b/c to /a/b, say. The root is its own
    // parent and ends the climb; a relative path can run empty, and then the current folder is
    // asked.
    while (!folder.empty() && folder != folder.parent_path() && !std::filesystem::exists(folder, error))
        folder = folder.parent_path();
    // Resets the error on success, so what the checks above left in it does not matter.
    auto space = std::filesystem::space(folder.empty() ? "." : folder, error);
    return error ? 0 : int64_t(space.available);
}

// An empty list means that nothing is known about the formats, and then each one passes. The list
// holds the numbers of the enumeration, so those must stay in step with it.
bool SystemInfo::Supports(TextureFormat format)
{
    auto& known = Now().TextureFormats;
    return known.empty() || std::find(known.begin(), known.end(), int(format)) != known.end();
}

// Default passes even when a filled list does not name it.
bool SystemInfo::Supports(RenderTextureFormat format)
{
    auto& known = Now().RenderTextureFormats;
    return known.empty() || format == RenderTextureFormat::Default || std::ranges::count(known, int(format)) > 0;
}

// The number is not checked: one that GraphicsKind does not name comes back as a value that equals
// none of its enumerators.
GraphicsKind SystemInfo::GetGraphicsKind()
{
    return static_cast<GraphicsKind>(Now().GraphicsKind);
}

bool SystemInfo::GetLinearColorSpace()
{
    return Now().LinearColorSpace;
}

void DescribeSystemInfo()
{
    Describe<SystemInfo>("SystemInfo")
        .StaticProperty("DeviceModel", &SystemInfo::GetDeviceModel)
        .StaticProperty("DeviceId", &SystemInfo::GetDeviceId)
        .StaticProperty("OperatingSystem", &SystemInfo::GetOperatingSystem)
        .StaticProperty("ProcessorType", &SystemInfo::GetProcessorType)
        .StaticProperty("ProcessorCount", &SystemInfo::GetProcessorCount)
        .StaticProperty("MemoryMb", &SystemInfo::GetMemoryMb)
        .StaticProperty("GraphicsName", &SystemInfo::GetGraphicsName)
        .StaticProperty("GraphicsVendor", &SystemInfo::GetGraphicsVendor)
        .StaticProperty("GraphicsMemoryMb", &SystemInfo::GetGraphicsMemoryMb)
        .StaticProperty("GraphicsId", &SystemInfo::GetGraphicsId)
        .StaticProperty("GraphicsVendorId", &SystemInfo::GetGraphicsVendorId)
        .StaticProperty("ShaderLevel", &SystemInfo::GetShaderLevel)
        .StaticProperty("RenderTargets", &SystemInfo::GetRenderTargets)
        .StaticProperty("Battery", &SystemInfo::GetBattery)
        .StaticProperty("Instancing", &SystemInfo::GetInstancing)
        .StaticProperty("MotionVectors", &SystemInfo::GetMotionVectors)
        .StaticProperty("ImageEffects", &SystemInfo::GetImageEffects)
        .StaticProperty("Accelerometer", &SystemInfo::GetAccelerometer)
        .StaticProperty("FreeDiskSpace", &SystemInfo::GetFreeDiskSpace);
}

} // namespace tessel
