/*
 * Answers questions about the device from the engine's facts, from Android's Java classes and from
 * EngineGameHelper, and offers the answers to scripts as static properties. Questions put directly
 * to Java run inside Guarded, which turns an exception into an error entry and a fallback value.
 * SDKVersion also steers the others: the platform level decides which Java members are asked for
 * volume sizes, the card and the instruction set. No answer is kept, so a property read twice asks
 * twice.
 */
#include "src/app/device_info_hub.h"

#include "engine/core/type.h"
#include "engine/device/android.h"
#include "engine/device/system_info.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"

using tessel::JavaObject, tessel::SystemInfo, tessel::Value;

namespace {

// `read` asks the platform, whose failures are exceptions.
template <class F, class R = std::invoke_result_t<F>>
R Guarded(const char* property, R fallback, F read)
{
    // R is taken from the type of the fallback, which is why callers write std::string() or
    // uint64_t(0) and not "" or 0. Exceptions not derived from std::exception pass through.
    try {
        return read();
    } catch (const std::exception& error) {
        LogWrapper::LogError(std::string("[DeviceInfoHub] Get ") + property + " failed! ", error.what());
        return fallback;
    }
}

// The engine says "n/a" for a fact it does not know; scripts get an empty text for it.
std::string KnownOnly(const std::string& fact)
{
    return fact == "n/a" ? "" : fact;
}

// Ties go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
uint64_t ToMB(uint64_t bytes)
{
    return uint64_t(tessel::RoundHalfEven(EngineGameHelper::ConvertByteToMB(bytes)));
}

// Since this level volumes are told in 64 bits.
bool HasLongSizes()
{
    // If the level cannot be read, SDKVersion gives 0.0 and the older 32-bit methods are chosen.
    return DeviceInfoHub::SDKVersion().Major >= 18;
}
// The answer is widened to 64 bits for the older method too, so that the product of size and count
// is not cut to 32 bits. The caller passes isLong in, so the level is asked once per measurement
// and size and count come from the same family of methods.
uint64_t BlockSize(const JavaObject& volume, bool isLong)
{
    return volume.Call(isLong ? "getBlockSizeLong" : "getBlockSize").To<uint64_t>();
}
uint64_t BlockCount(const JavaObject& volume, bool isLong)
{
    return volume.Call(isLong ? "getBlockCountLong" : "getBlockCount").To<uint64_t>();
}

// `file` holds a java.io.File. getAbsolutePath is the usual question; getPath gives the path as
// the File was made with.
std::string PathOf(const Value& file, const char* method = "getAbsolutePath")
{
    return file.To<JavaObject>().Call(method).To<std::string>();
}

// The path of the removable storage, or empty. What the platform refuses to tell of a folder rules only that one out.
std::string FindSDCard(const JavaObject& environment)
{
    // May throw for a folder the platform does not know as storage, so it is called inside a try
    // block.
    auto isRemovable = [&](const Value& folder) {
        return environment.Call("isExternalStorageRemovable", {folder}).To<bool>();
    };
    // Asking about a single folder is possible since level 21, so from there on the folders under
    // /storage are tried in the order listed, and the first removable one wins.
    if (DeviceInfoHub::SDKVersion().Major > 20) {
        for (const Value& entry : JavaObject("java.io.File", {"/storage"}).Call("listFiles").To<tessel::List>()) {
            // The try block stands inside the loop, so a refusal moves on to the next folder
            // without an error entry. Around the loop it would end the search at the first
            // refusal.
            try {
                const std::string path = PathOf(entry);
                LogWrapper::LogDebug("[DeviceInfoHub] SDCardSizeMB list file ", path, " to find real sdcard path.");
                if (entry.To<JavaObject>().Call("exists").To<bool>() && isRemovable(entry))
                    return path;
            } catch (const std::exception&) {
            }
        }
        return "";
    }
    // A card that is not mounted, or is lent to a computer, has another state and counts as none.
    if (environment.Call("getExternalStorageState").To<std::string>() != "mounted")
        return "";
    const Value folder = environment.Call("getExternalStorageDirectory");
    LogWrapper::LogDebug("[DeviceInfoHub] SDCardSizeMB getExternalStorageDirectory ", PathOf(folder),
                         " to find real sdcard path.");
    try {
        return isRemovable(folder) ? PathOf(folder, "getPath") : "";
    } catch (const std::exception&) {
        return "";
    }
}

} // namespace

tessel::Platform DeviceInfoHub::Platform()
{
    return tessel::Application::GetPlatform();
}
tessel::Language DeviceInfoHub::Language()
{
    return tessel::Application::GetLanguage();
}

Version DeviceInfoHub::OSVersion()
{
    return Guarded("OSVersion", Version(), [] {
        // A release may be a single number, which gets a ".0" to become a version: "11" is read as
        // "11.0", while "8.1.0" stays as it is. "S" turns into "S.0", which Parse refuses, so the
        // answer is 0.0 with an error entry.
        std::string release = JavaObject::Class("android.os.Build$VERSION").Get("RELEASE").To<std::string>();
        return Version::Parse(release.find('.') == std::string::npos ? release + ".0" : release);
    });
}

Version DeviceInfoHub::SDKVersion()
{
    return Guarded("SDKVersion", Version(), [] {
        return Version{JavaObject::Class("android.os.Build$VERSION").Get("SDK_INT").To<int32_t>(), 0};
    });
}

std::string DeviceInfoHub::Model()
{
    return KnownOnly(SystemInfo::GetDeviceModel());
}
std::string DeviceInfoHub::Brand()
{
    return Guarded("Brand", std::string(),
                   [] { return JavaObject::Class("android.os.Build").Get("BRAND").To<std::string>(); });
}
int32_t DeviceInfoHub::PerfomanceLevel()
{
    return EngineGameHelper::PerformanceLevel();
}
uint64_t DeviceInfoHub::RamSizeMB()
{
    return uint64_t(SystemInfo::GetMemoryMb());
}

uint64_t DeviceInfoHub::RomSizeMB()
{
    // Blocks of the data and the system volume are added and turned into bytes first, so rounding
    // happens once, on the total.
    return Guarded("RomSizeMB", uint64_t(0), [] {
        const JavaObject environment = JavaObject::Class("android.os.Environment");
        const JavaObject data("android.os.StatFs", {PathOf(environment.Call("getDataDirectory"))});
        const JavaObject root("android.os.StatFs", {PathOf(environment.Call("getRootDirectory"))});
        const bool isLong = HasLongSizes();
        return ToMB(BlockSize(data, isLong) * (BlockCount(data, isLong) + BlockCount(root, isLong)));
    });
}

uint64_t DeviceInfoHub::SDCardSizeMB()
{
    return Guarded("SDCardSizeMB", uint64_t(0), [] {
        // No card is an ordinary answer: 0 without an error entry. An exception that FindSDCard
        // lets through, such as one from listing the folders, gives 0 with one.
        const std::string path = FindSDCard(JavaObject::Class("android.os.Environment"));
        if (path.empty())
            return uint64_t(0);
        const JavaObject card("android.os.StatFs", {path});
        const bool isLong = HasLongSizes();
        return ToMB(BlockCount(card, isLong) * BlockSize(card, isLong));
    });
}

uint64_t DeviceInfoHub::AvailableRomSizeMB()
{
    return ToMB(EngineGameHelper::GetFreeSpace());
}
uint64_t DeviceInfoHub::GPUMemorySize()
{
    return uint64_t(SystemInfo::GetGraphicsMemoryMb());
}
int32_t DeviceInfoHub::NetworkType()
{
    return EngineGameHelper::GetNetworkConnectedState();
}

std::string DeviceInfoHub::CpuInfo()
{
    return Guarded("CpuInfo", std::string(), [] {
        const JavaObject build = JavaObject::Class("android.os.Build");
        // The list SUPPORTED_ABIS exists since level 21 and starts with the preferred instruction
        // set; before that there is the single CPU_ABI. SDKVersion has its own guard, so an
        // unreadable level counts as 0 and leads to CPU_ABI.
        if (SDKVersion().Major < 21)
            return build.Get("CPU_ABI").To<std::string>();
        auto abis = build.Get("SUPPORTED_ABIS").To<std::vector<std::string>>();
        return abis.empty() ? "" : abis.front();
    });
}

int32_t DeviceInfoHub::CPULogicCount()
{
    return SystemInfo::GetProcessorCount();
}
std::string DeviceInfoHub::RuntimeCPUType()
{
    return KnownOnly(SystemInfo::GetProcessorType());
}
bool DeviceInfoHub::IsPowerSavingMode()
{
    // A negative level means the battery is unknown and does not count as saving. The limit is a
    // float on purpose: 0.2f is slightly more than the double 0.2, so against a double a battery
    // at exactly 0.2f would fall outside.
    return SystemInfo::GetBattery() >= 0 && SystemInfo::GetBattery() <= 0.2f;
}
bool DeviceInfoHub::IsSupportAccelerometer()
{
    return SystemInfo::GetAccelerometer();
}

void DescribeDeviceInfoHub()
{
    // The texts are the names scripts use, "PerfomanceLevel" in just this spelling, so a renamed
    // C++ method must keep its text.
    tessel::Describe<DeviceInfoHub>("DeviceInfoHub")
        .StaticProperty("Platform", &DeviceInfoHub::Platform)
        .StaticProperty("Language", &DeviceInfoHub::Language)
        .StaticProperty("OSVersion", &DeviceInfoHub::OSVersion)
        .StaticProperty("SDKVersion", &DeviceInfoHub::SDKVersion)
        .StaticProperty("Model", &DeviceInfoHub::Model)
        .StaticProperty("PerfomanceLevel", &DeviceInfoHub::PerfomanceLevel)
        .StaticProperty("Brand", &DeviceInfoHub::Brand)
        .StaticProperty("RamSizeMB", &DeviceInfoHub::RamSizeMB)
        .StaticProperty("RomSizeMB", &DeviceInfoHub::RomSizeMB)
        .StaticProperty("SDCardSizeMB", &DeviceInfoHub::SDCardSizeMB)
        .StaticProperty("AvailableRomSizeMB", &DeviceInfoHub::AvailableRomSizeMB)
        .StaticProperty("NetworkType", &DeviceInfoHub::NetworkType)
        .StaticProperty("CpuInfo", &DeviceInfoHub::CpuInfo)
        .StaticProperty("GPUMemorySize", &DeviceInfoHub::GPUMemorySize)
        .StaticProperty("CPULogicCount", &DeviceInfoHub::CPULogicCount)
        .StaticProperty("RuntimeCPUType", &DeviceInfoHub::RuntimeCPUType)
        .StaticProperty("IsPowerSavingMode", &DeviceInfoHub::IsPowerSavingMode)
        .StaticProperty("IsSupportAccelerometer", &DeviceInfoHub::IsSupportAccelerometer)
        .StaticProperty("SystemName", &DeviceInfoHub::SystemName);
}
