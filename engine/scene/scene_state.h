// For folders that keep something of the scene outside its objects, such as its fog.
#pragma once
#include "engine/core/delegate.h"

namespace tessel {

struct SceneState {
    // When a scene replaces the others: their objects have ended, and its own are not created yet.
    inline static Event<> s_Reset;
};

} // namespace tessel
