// The player's finger for the whole program: plays the list "finger" of a facts file, one step after the other.
//
//   "finger": [
//     { "tap": "Greet" },                                  // as soon as an object of that name can be hit
//     { "tap": "Window/Close" }, { "tap": [960, 540] },    // the end of its path; pixels from the bottom left
//     { "hold": "Coin", "seconds": 1 },
//     { "drag": "List", "by": [0, 300], "seconds": 0.3 }, { "drag": "Card", "to": "Table" },
//     { "pinch": "Map", "widths": [100, 300] },            // pixels between two fingers, at first and at last
//     { "type": "Ann" },                                   // into the selected field, as soon as there is one
//     { "wait": "Answer" }, { "seconds": 2 },              // until it can be hit; a pause
//     { "at": 9, "picture": "shop.png" },                  // "at": not before so many seconds since the start
//     { "tap": "Buy", "picture": "offer.png" },            // the picture as soon as the aim is there, then the tap
//     { "records": "frame.txt" },                          // all that the cameras do in the next frame
//     { "tap": "Greet", "within": 60 },                    // seconds in which it must come, or else something out
//                                                          // of turn; 15 by default
//     { "whenever": "ButtonOK" } ]                         // out of turn: a tap each time that it can be hit
//
// Names may leave out "(Clone)". A finger that waits in vain gives up, and the log says why and what it could hit.
#pragma once
#include "engine/core/value.h"

namespace tessel {

struct Finger {
    // Plays until the engine stops; a step that still waits then is a warning entry. An error text, or empty.
    static std::string Start(const Value& steps);
    static bool IsDone();     // with its last step; never without any
    static bool HasGivenUp(); // it plays no more
};

} // namespace tessel
