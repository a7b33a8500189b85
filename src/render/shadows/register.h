// Describes the classes of this room.
#pragma once

void RegisterShadows();
