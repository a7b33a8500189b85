// Everything that the publisher's scripts find in their machine. No class of the game is among it.
#pragma once
#include <memory>

namespace tessel {
class LuaState;
}

void BindGameNativeScripts(const std::shared_ptr<tessel::LuaState>& lua); // does not keep it alive
