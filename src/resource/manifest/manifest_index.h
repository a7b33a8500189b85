// The tables that a manifest is asked through. Built once, then only read: manifests that were merged share them.
#pragma once
#include "src/resource/manifest/ab_manifest_args.h"

#include <span>
#include <unordered_map>

// For each entry a list of entries, all in one piece of memory.
class EntryLinks {
public:
    EntryLinks() = default;
    EntryLinks(size_t entries,
               const std::vector<std::pair<uint32_t, uint32_t>>& links); // keeps the order of each entry's own

    std::span<const uint32_t> Of(size_t entry) const
    {
        return {m_To.data() + m_Begins[entry], m_To.data() + m_Begins[entry + 1]};
    }
    size_t CountNotEmpty() const;

private:
    std::vector<uint32_t> m_Begins, m_To;
};

struct ManifestIndex {
    // Logs names that are there twice (the first entry counts), and rings and endless chains of dependencies, which are
    // cut. Throws for a sprite in two atlases.
    explicit ManifestIndex(ABManifestArgs args);

    const FileMeta* Find(std::string_view abname) const
    {
        auto found = m_FileMetaNames.find(abname);
        return found == m_FileMetaNames.end() ? nullptr : &m_Entries->m_FileMetas[found->second];
    }
    size_t IndexOf(const FileMeta& meta) const { return &meta - m_Entries->m_FileMetas.data(); }

    std::shared_ptr<ManifestEntries> m_Entries;
    EntryLinks m_Depends, m_Dependrs; // what an entry needs, and what needs it
    std::vector<ABManifestArgs::Atlas> m_Atlases;
    std::unordered_map<std::string_view, uint32_t> m_FileMetaNames; // entry name to entry
    std::unordered_map<std::string_view, uint32_t> m_Name2path;     // file name to entry, in the current language
    std::unordered_map<std::string_view, uint32_t> m_Atlas;         // sprite to atlas

private:
    void IndexNames(const ABManifestArgs& args);
    void Link(std::vector<std::pair<uint32_t, uint32_t>> depends);
};
