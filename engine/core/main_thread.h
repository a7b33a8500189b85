// Hands work of other threads to the main thread, which runs it in order in the second step of a frame.
#pragma once
#include <functional>

namespace tessel {

struct MainThread {
    static void Adopt(); // the calling thread becomes the main thread
    static bool IsCurrent();
    static void Post(std::function<void()> action); // any thread
    static void RunPosted();                        // what was posted before this call; each one guarded
    static void DropPosted();                       // at the end of the run
};

} // namespace tessel
