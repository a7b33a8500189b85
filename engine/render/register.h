#pragma once

namespace tessel {

// After RegisterAssets.
void RegisterRender();

} // namespace tessel
