// Describes the classes of this folder that scripts use. Called once at boot.
#pragma once

namespace BaseUtil {
void RegisterNetTransport();
}
