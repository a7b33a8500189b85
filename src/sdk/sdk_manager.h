// Starts the publisher's SDK at boot, reports the launch, and sets up crash reports.
#pragma once
#include "src/base/lifetime/singleton.h"

class SDKManager : public BaseUtil::ASingleton<SDKManager> {
public:
    void Init();
    void SetKervisAppVersion(const std::string& app_version);

    // This edition has no name service of its own.
    void InitHttpDns() {}
    void SyncOpenID(const std::string& /*openID*/) {}
    std::string GetIPAddrByURL(const std::string& /*url*/) { return ""; }

private:
    friend class BaseUtil::NonPublicCtor<SDKManager>;
    SDKManager() = default;
    void InitKervis();
};
