// Facts about the device for the scripts. Every question asks the device anew; what it does not tell reads as 0 or an
// empty text, with an error entry.
#pragma once
#include "engine/device/application.h"
#include "src/app/version.h"

struct DeviceInfoHub {
    static tessel::Platform Platform();
    static tessel::Language Language();
    static Version OSVersion();
    static Version SDKVersion(); // the platform's API level, as major
    static std::string Model(), Brand();
    static int32_t PerfomanceLevel();
    static uint64_t RamSizeMB(), RomSizeMB(), SDCardSizeMB(), AvailableRomSizeMB(), GPUMemorySize(); // mebibytes
    static int32_t NetworkType(); // 0 none, 1 carrier, 2 local network
    static std::string CpuInfo();
    static int32_t CPULogicCount();
    static std::string RuntimeCPUType();
    static bool IsPowerSavingMode(); // the battery is at a fifth or below
    static bool IsSupportAccelerometer();
    static std::string SystemName() { return "Android"; }
};

void DescribeDeviceInfoHub();
