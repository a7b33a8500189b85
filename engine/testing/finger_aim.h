// What a finger meets on the screen, by the names that its steps use.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/value.h"

#include <optional>
#include <string>

namespace tessel {

struct FingerAim {
    // Where it meets the place now: in the middle of the first graphic of that object that nothing else covers.
    static std::optional<Vec2> Find(const Value& place);
    // For a place that it cannot meet: "Greet" is covered by "ShopView/Back".
    static std::string WhyNot(const std::string& path);
    static std::string Others(); // all that answers to a finger now: "Buy, Shop/Close"
};

} // namespace tessel
