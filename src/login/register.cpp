#include "src/login/register.h"

void RegisterLogin() {}
