// Starts the publisher's SDK at boot, reports the launch, and sets up crash reports.
#pragma once
#include "src/base/singleton.h"

class SDKManager : public BaseUtil::ASingleton<SDKManager> {
public:
    void Init();
    void SetKervisAppVersion(const std::string& app_version);

    // Where crash reports go, and as whose; settings of the deployment.
    inline static std::string s_CrashServerUrl = "https://crash.nalvora.example/pb/async";
    inline static std::string s_KervisAppIDForAndroid = "5f0c1a7e3b";

private:
    friend class BaseUtil::NonPublicCtor<SDKManager>;
    SDKManager() = default;
    void InitKervis();
};
