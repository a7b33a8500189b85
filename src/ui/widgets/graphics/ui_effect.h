// Marks an effect in a template; it does nothing.
#pragma once
#include "engine/scene/component.h"

class UIEffect : public tessel::Component {};
