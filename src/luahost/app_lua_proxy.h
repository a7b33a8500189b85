// The one way in which scripts register their handlers. Without a script manager a call is ignored.
#pragma once
#include "engine/core/delegate.h"

struct AppLuaProxy {
    static void OnPinchIn(tessel::Delegate<void(float)> handler);
    static void OnPinchOut(tessel::Delegate<void(float)> handler);
};

void DescribeAppLuaProxy();
