// What cameras and command lists did, one line each, in place of a GPU that does it.
#pragma once
#include <string>
#include <vector>

namespace tessel {

struct RenderLog {
    inline static bool s_On = false; // test it before a line is built
    inline static std::vector<std::string> s_Lines;
};

} // namespace tessel
