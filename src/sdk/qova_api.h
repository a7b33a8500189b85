// The publisher's SDK as one set of static calls.
#pragma once
#include <map>
#include <string>

namespace QOVA {
struct QOVAAPI {
    static bool UpdateConfigs(const std::map<std::string, std::string>& configs);
};
} // namespace QOVA
