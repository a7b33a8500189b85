// Describes the classes of this folder that scripts use. Called once at boot, after the transports' own.
#pragma once

namespace BaseUtil {
void RegisterNetMessage();
}
