// What an actor can do: a controller's clips. Nothing moves here.
#pragma once
#include "engine/animation/clip.h"

namespace tessel {

class Controller : public Asset {
    PROPERTY(std::vector<Ref<Clip>>, Clips)
};

class Animator : public Component {
    REFERENCE(Controller, Controller)
};

void DescribeAnimators();

} // namespace tessel
