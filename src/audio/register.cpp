#include "src/audio/register.h"

void RegisterSound() {}
