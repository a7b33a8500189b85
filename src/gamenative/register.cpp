#include "src/gamenative/register.h"

void RegisterGameNative() {}
