// The hub of the network layer.
#pragma once
#include "src/base/singleton.h"
#include "src/base/time_helper.h"

class NetCenter : public BaseUtil::ASingleton<NetCenter> {
public:
    void Init();
    void Update(const BaseUtil::tick_t& curTick); // run ticks

private:
    friend class BaseUtil::NonPublicCtor<NetCenter>;
    NetCenter() = default;
};
