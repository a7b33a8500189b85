/*
 * Gives the singleton an empty update, so calling it has no effect.
 */
#include "src/ui/core/input_manager.h"

void InputManager::Update() {}
