// Marks a class whose neighbour is not built yet: it writes down what was asked of it and does nothing else.
#pragma once
#include <string>
#include <vector>

struct StandIn {
    inline static std::vector<std::string> s_Calls;
    static void Note(std::string call) { s_Calls.push_back(std::move(call)); }
};
