// Shows the client's log to whoever runs the program: the client itself writes to a file and switches its console off.
#pragma once

// From now on, on the standard error stream, where the engine's own log goes too.
void ShowLogInTerminal();

// Only what goes wrong in the engine layer, in place of its whole log: for those who want to see what a player sees.
void ShowFaultsInTerminal();
