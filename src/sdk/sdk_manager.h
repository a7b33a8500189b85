// Starts the publisher's SDK.
#pragma once
#include "src/base/singleton.h"

class SDKManager : public BaseUtil::ASingleton<SDKManager> {
public:
    void Init();

private:
    friend class BaseUtil::NonPublicCtor<SDKManager>;
    SDKManager() = default;
};
