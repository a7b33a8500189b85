// Makes every asset as the client will, and hears what its readers complain about: a reference that leads nowhere, a
// value that does not fit, a sprite that the atlas does not have.
#pragma once
#include "tools/pack/content.h"

// One line for each, as a ContentError has it. The client's classes must have been described.
std::vector<std::string> FaultsOfAssets(const std::vector<SourceFile>& files);
