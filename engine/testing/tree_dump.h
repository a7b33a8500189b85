// The screen as text, for tests and for people.
#pragma once
#include <string>

namespace tessel {

struct TreeDump {
    // Every active object below a canvas, indented: name, place and size in pixels from the bottom left, text, what
    // takes no hits. Then what the debug GUI shows.
    static std::string Canvases();
    // Running cameras in the order in which they draw: depth, what they clear, the layers that they show.
    static std::string Cameras();
};

} // namespace tessel
