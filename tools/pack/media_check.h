// Sound projects, cue sheets, wave banks and movies are read as the client will read them.
#pragma once
#include "tools/pack/content.h"

// Throws ContentError; false: it is another kind of file. It only warns of a sheet that is silent in some of the
// languages on offer, since the wave bank that goes with it there lacks a cue.
bool CheckMedia(const SourceFile& file, const std::vector<SourceFile>& sources,
                const std::vector<std::string>& languages, std::vector<std::string>& warnings);
