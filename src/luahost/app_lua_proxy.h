// The one way in which scripts register their handlers. Without a script manager a call is ignored.
#pragma once
#include "engine/core/delegate.h"

#include <functional>

struct AppLuaProxy {
    // Touch input lies above this folder and fills these. The handler hears of two fingers that move closer, or apart.
    using BindPinch = std::function<void(tessel::Delegate<void(float)> handler)>;
    inline static BindPinch s_BindPinchIn, s_BindPinchOut;
};

void DescribeAppLuaProxy();
