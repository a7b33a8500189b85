// Who is calling, for diagnostics: Invoked::Cls(), Invoked::Mod(), Invoked::Stack().
#pragma once
#include <source_location>
#include <string>

namespace BaseUtil {

struct Invoked {
    static std::string Cls(std::source_location from = std::source_location::current()); // "BaseUtil.TimeHelper"
    static std::string Mod(std::source_location from = std::source_location::current()); // "RunTicks"
    static std::string Stack(std::source_location from = std::source_location::current());
};

} // namespace BaseUtil
