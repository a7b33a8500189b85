// Looks host names up in the background for the scripts.
#pragma once

struct CustomHttpDnsService {
    static void Update(); // each frame while scripts run
};
