// How a component tells the author of a template or script what is wrong with it.
#pragma once
#include <functional>
#include <string>

namespace tessel {

class Component;

std::string TitleOf(const Component& component);                      // TowerScrollView on "Floors"
void LogFault(const Component& component, const std::string& reason); // Dropdown on "Mode": needs a List
// The same as a warning, and only once: for what works in part, or comes back in every frame. For `hint` see Log::Once.
void WarnOfFault(const Component& component, const std::string& reason,
                 const std::function<std::string()>& hint = nullptr);

// `; did you mean "Image"?` for the name of a component class that does not exist, or empty.
std::string ComponentHint(const std::string& wrong);

} // namespace tessel
