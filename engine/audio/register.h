// Describes this folder's classes for scripts and templates; once after Engine::Start.
#pragma once

namespace tessel {

void RegisterAudio();

} // namespace tessel
