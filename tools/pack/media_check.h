// Sound projects, cue sheets, wave banks and movies are read as the client will read them.
#pragma once
#include "tools/pack/content.h"

// Throws ContentError; any other kind of file passes. A sheet's wave bank lies beside it in `sources`.
void CheckMedia(const SourceFile& file, const std::vector<SourceFile>& sources);
