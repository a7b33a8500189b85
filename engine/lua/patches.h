// Downloaded scripts that replace members of the client's own classes, so that a fault can be mended without a new
// application. A patch file is a script:
//
//   local price
//   price = Patch("Shop", "Price", function(self, count) return price(self, count) + 1 end) -- a static one has no self
//   local read, write = Patch("Shop", "Owner", nil, function(self, name) … end)             -- nil: stays as it is
//
// From then on every call through the class tables (scripts of all machines, clip events, messages) runs the function;
// properties are replaced for scripts. Calls that were compiled into the client cannot be replaced. What Patch gives
// back is the client's own member, whatever other patches there are; of several the latest counts.
//
// Each file runs once in every machine whose scripts call something that is replaced, so that tables, functions and
// objects reach a patch as they are. It has its own globals there, and sees the machine's.
//
// What runs here must have been checked by the caller. Main thread.
#pragma once
#include <string>
#include <string_view>

namespace tessel {

struct Patches {
    // Runs a file, first in a machine that lives as long as the process and serves callers that are no script. Throws
    // ScriptError, also for a class or member that does not exist; what the file replaced before that stays.
    static void Load(std::string_view bytes, const std::string& name);
    static int Count();  // replaced members
    static void Clear(); // puts everything back and closes the machine
};

} // namespace tessel
