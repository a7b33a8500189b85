#pragma once

namespace tessel {

void RegisterAnimation(); // after RegisterAssets

} // namespace tessel
