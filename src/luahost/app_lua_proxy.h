// The one way in which scripts register their handlers. Each operation keeps one function: a later one replaces it.
// Without a script manager a call is ignored.
#pragma once
#include "engine/core/delegate.h"

struct AppLuaProxy {
    static void OnPinchIn(tessel::Delegate<void(float)> handler);
    static void OnPinchOut(tessel::Delegate<void(float)> handler);
};

void DescribeAppLuaProxy();
