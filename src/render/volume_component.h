// Marks an actor that casts a soft shadow.
#pragma once
#include "engine/scene/component.h"

class VolumeComponent : public tessel::Component {};
