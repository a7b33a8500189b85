// Fills every folder's `…_above.h`: the only place where a lower folder learns of a higher one.
#pragma once

void ConnectFolders();
