// Shows the client's log to whoever runs the program: the client itself writes to a file and switches its console off.
#pragma once

// From now on, on the standard error stream, where the engine's own log goes too.
void ShowLogInTerminal();

// In place of the whole log: what scripts print, on the standard output, and what goes wrong in scripts, views, assets
// or the engine layer.
void ShowScriptsAndFaultsInTerminal();
