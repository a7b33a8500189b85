// How a component tells the author of a template or script what is wrong with it.
#pragma once
#include <string>

namespace tessel {

class Component;

std::string TitleOf(const Component& component);                      // TowerScrollView on "Floors"
void LogFault(const Component& component, const std::string& reason); // Dropdown on "Mode": needs a List
// The same as a warning, and only once: for what works in part, or comes back in every frame.
void WarnOfFault(const Component& component, const std::string& reason);

// `; did you mean "Image"?` for the name of a component class that does not exist, or empty.
std::string ComponentHint(const std::string& wrong);

} // namespace tessel
