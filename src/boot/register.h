// Makes the client ready for its boot scene.
#pragma once

// Describes every class and connects the lower folders with what lies above them. After each start of the engine.
void RegisterClient();
