// How a component tells the author of a template or script what is wrong with it.
#pragma once
#include <string>

namespace tessel {

class Component;

std::string TitleOf(const Component& component);                      // TowerScrollView on "Floors"
void LogFault(const Component& component, const std::string& reason); // Dropdown on "Mode": needs a List

} // namespace tessel
