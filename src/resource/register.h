#pragma once

// What scripts use of this folder. After every start of the engine.
void RegisterResource();
