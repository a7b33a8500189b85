// Finds what is misspelt in a template or scene: entries, components and fields that the client does not have. Its
// classes must have been described.
#pragma once
#include "tools/pack/content.h"

// One line for each, as a ContentError has it. None for files of other kinds, and for what is no JSON.
std::vector<std::string> FaultsOfTemplate(const SourceFile& file);
