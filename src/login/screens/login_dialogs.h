// The screens and dialogs that open over the main screen, each by its event.
#pragma once
#include "src/login/login_events.h"

void ShowLoginDialog(const LoginEventArgs& event); // nothing for an event without one
