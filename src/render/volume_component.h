// Marks an actor that casts a soft shadow. Stands in for the shadows: nothing is drawn.
#pragma once
#include "engine/scene/component.h"

class VolumeComponent : public tessel::Component {};
