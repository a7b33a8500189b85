// Downloaded scripts that replace operations of the client's own classes, so that a fault can be mended without a new
// application. A patch file is a script:
//
//   Patch("Shop", "Price", function(self, count) return 3 * count end)      -- a static operation has no self
//
// From then on every call through the class tables (scripts of both machines, records, clip events, messages) runs the
// function. Calls that were compiled into the client cannot be replaced.
//
// What runs here must have been checked by the caller. Main thread.
#pragma once
#include <string>
#include <string_view>

namespace tessel {

struct Patches {
    // Runs a file in a machine that all patches share and that lives as long as the process. Throws ScriptError, also
    // for a class or operation that does not exist; what the file replaced before that stays.
    static void Load(std::string_view bytes, const std::string& name);
    static int Count();  // replaced operations
    static void Clear(); // puts everything back and closes the machine
};

} // namespace tessel
