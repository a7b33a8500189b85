#pragma once

namespace tessel {

// Classes, asset kinds, and where templates and scenes come from. After every start of the engine.
void RegisterAssets();

} // namespace tessel
