#pragma once

namespace tessel {

void RegisterUi(); // once after Engine::Start

} // namespace tessel
