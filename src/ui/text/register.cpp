#include "src/ui/text/register.h"

void RegisterUiText() {}
