/*
 * Adds a checksum over all contents as the last entry, and later compares it with one computed
 * from the entries before it.
 */
#include "engine/assets/pack_seal.h"

#include "engine/data/digest.h"

#include <span>

namespace tessel {

namespace {

constexpr std::string_view kSealName = ".crc32";

std::string SealOf(std::span<const PackEntry> entries)
{
    uint32_t crc = 0;
    // The checksum runs on from content to content: their order counts, the borders between them
    // do not, and empty ones add nothing.
    for (const PackEntry& entry : entries)
        if (!entry.m_Bytes.empty())
            crc = Digest::Crc32(entry.m_Bytes, crc);
    return std::to_string(crc);
}

} // namespace

std::string PackSeal::Write(std::vector<PackEntry> entries)
{
    const std::string seal = SealOf(entries);
    entries.push_back({AssetKind::Any, kSealName, seal});
    return PackFile::Write(entries);
}

bool PackSeal::IsBroken(const PackFile& pack)
{
    const std::span entries(pack.Entries());
    return !entries.empty() && entries.back().m_Name == kSealName &&
           entries.back().m_Bytes != SealOf(entries.first(entries.size() - 1));
}

} // namespace tessel
