#pragma once

namespace tessel {

void RegisterAnimation(); // after RegisterUi

} // namespace tessel
