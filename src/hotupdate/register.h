// Describes the classes of the hot update for scripts and files. Called once at boot, after tessel::Engine::Start.
#pragma once

void RegisterHotUpdate();
