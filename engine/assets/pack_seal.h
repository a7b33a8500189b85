// A checksum inside a pack, for one that stands in no manifest: the pack's own covers only its table.
//
// The seal is the last entry, a plain file ".crc32": the CRC-32 of all other contents in their order, in decimal.
#pragma once
#include "engine/assets/pack_file.h"

namespace tessel {

struct PackSeal {
    static std::string Write(std::vector<PackEntry> entries); // as PackFile::Write, with the seal
    static bool IsBroken(const PackFile& pack);               // false for a pack without one
};

} // namespace tessel
