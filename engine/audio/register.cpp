#include "engine/audio/register.h"

namespace tessel {

void RegisterAudio() {}

} // namespace tessel
