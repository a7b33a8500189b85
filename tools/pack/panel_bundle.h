// A bundle of the publisher's panels: assets and Lua 5.3 scripts side by side.
//
// It stands in no manifest, so it carries its own checksum. It is loaded whole and closed again: what its assets refer
// to must lie in it too.
#pragma once
#include "tools/pack/content.h"

std::string MakePanelBundle(const std::vector<const SourceFile*>& files); // throws ContentError
