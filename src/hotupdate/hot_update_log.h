// The head of the hot update's log lines.
#pragma once
#include "src/base/log/log_wrapper.h"

constexpr const char* kHotUpdateLog = "-----------> [HotUpdateManager]";
