#include "src/effects/register.h"

void RegisterEffects() {}
