// The platform facade for native code and scripts: folders, files, space, versions, touches and a few text helpers.
// Main thread.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/value.h"
#include "src/app/app_config_info.h"
#include "src/app/running_platform_helper.h"
#include "src/app/version.h"
#include "src/base/bytes/md5_uint.h"

#include <optional>

struct EngineGameHelper {
    static ARunningPlatformHelper& PlatformHelper(); // that of the platform we run on

    static std::string StoragePath(), TempCachePath(); // made when missing; folders here end with a separator
    static std::string PersistentPath(), PersistentUrl();
    static std::string StreamingAssetsPath(), StreammingAssetsUrl(), StreamingAssetsLocalABUrl();

    static bool IsFileExist(const std::string& path) { return PlatformHelper().IsFileExist(path); }
    static bool IsFileExistInStreamingAssets(const std::string& path); // relative to the shipped data
    static bool CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate);
    // Replaces the target in one step; false, with an error entry, leaves it as it was.
    [[nodiscard]] static bool RenameFile(const std::string& src, const std::string& dest);
    static bool DeleteFile(const std::string& path) { return PlatformHelper().DeleteFile(path); }
    static bool IsInApp(const std::string& filePath);         // the application package has a file of this name
    static std::string GetMD5String(const std::string& path); // 32 digits; empty when it cannot be read
    static MD5UInt GetMD5UInt(const std::string& path);       // throws when it cannot be read

    static uint64_t GetFreeSpace() { return PlatformHelper().GetFreeSpace(); }
    static bool IsSpaceEnough(uint64_t sizeInBytes) { return PlatformHelper().IsSpaceEnough(sizeInBytes); }
    static float ConvertByteToMB(uint64_t sizeInByte) { return float(sizeInByte) * 0x1p-20f; }

    // A long name is a file's digest in hexadecimal, "@" and its short name. All empty for any other text.
    static std::string GetName(const std::string& longName);
    static std::string GetBlockNameOfLongName(const std::string& longName); // the folder it is stored in: two digits
    static void GetNameAndMd5OfLongName(const std::string& longName, std::string& md5, std::string& name);

    static std::string CurrentAppVersion(), CurrentResVersion(); // empty while the resource system does not know
    static std::optional<Version> GetCurrentAppVersion(), GetCurrentResVersion();
    static bool EnableAppleVerifyBulletin();      // this build is under store review
    static tessel::Value GetVerifyBulletinInfo(); // the server for such builds
    static bool IsEnableHotUpdate();
    static std::optional<std::vector<BulletinConfigInfo>> GetBulletinConfig();
    static std::optional<ChannelConfigInfo> ChannelConfig();
    static std::string CirrelGameID(), ChannelSign();
    static int32_t SAIchannelId();

    static std::string GetUTF8String(const std::string& bytes); // without a byte order mark when a text follows it
    static std::string UrlEncode(const std::string& text); // every byte as "%" and hexadecimal without leading zeros
    static std::string Urlcode(const std::string& text);   // its inverse; throws for a faulty piece
    static std::string SubString(const std::string& str, int32_t startIdx,
                                 int32_t len); // in UTF-16 units; len < 1: to the end
    static std::string ConvertIntToRichXml(int32_t value, const std::string& prefix); // the prefix before every digit

    static tessel::Vec2 GetMousePosition(int32_t touchIndex); // (0, 0) without such a finger
    static bool IsTouchOverUI(float x, float y);
    static bool IsTouchUINamed(const std::string& uiName, float x, float y);

    static void QuitApp();
    static bool IsDevelopmentBuild();
    static int32_t GetNetworkConnectedState();                      // 0 none, 1 carrier, 2 local network
    static int32_t PerformanceLevel() { return m_PerfomanceLevel; } // a tier that the scripts set; -1 before
    static void SetPerformanceLevel(int32_t value) { m_PerfomanceLevel = value < 0 ? 0 : value; }
    enum LocalAddrType : int32_t { IPv4 = 1, IPv6 = 2, All = 3 };
    static std::string GetLocalIp(LocalAddrType addrType);
    static std::string GetLocalIp(); // IPv4 if there is one
    static void GetLocalIpList(std::vector<std::string>& targetList, LocalAddrType addrType);
    static bool CheckAndroidSDCardPermission();
    static void TestCrash(bool isNative);
    static std::string GetActiveURL() { return PlatformHelper().GetActiveURL(); }
    static void ClearActiveURL() { PlatformHelper().ClearActiveURL(); }
    static void OpenAndroidGPSSystemSetting() { PlatformHelper().OpenAndroidGPSSystemSetting(); }
    static bool SaveToMediaFile(MediaType type, const std::string& srcAbsPath, bool delSrcFile,
                                FinishSavedToMediaHandler handler, const std::string& destRelativePath);
    static bool RefreshMediaToShow(const std::string& path) { return PlatformHelper().RefreshMediaToShow(path); }

    // This client gives no such id away.
    static std::string GetUserIDFA() { return ""; }
    static std::string GetAndroidID() { return "none"; }
    static int32_t GetCurrentProcessId() { return 0; }

private:
    inline static int32_t m_PerfomanceLevel = -1;
};

void DescribeEngineGameHelper();
