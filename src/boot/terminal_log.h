// Shows the client's log to whoever runs the program: the client itself writes to a file and switches its console off.
#pragma once

// From now on, on the standard error stream, where the engine's own log goes too.
void ShowLogInTerminal();
