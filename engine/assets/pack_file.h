// The format that bundles and the application package share: named contents, read in place from the mapped file. Any
// thread may read one.
//
// Little-endian: "TSPK", uint32 version 1, uint32 count, uint32 CRC-32 of the table; the table, for each entry uint8
// kind, uint16 name length, name, uint64 offset from the "T", uint64 length; then the contents.
#pragma once
#include "engine/core/asset.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tessel {

struct PackEntry {
    AssetKind m_Kind = AssetKind::Any;
    std::string_view m_Name, m_Bytes;
};

class PackFile {
public:
    // An ordinary file, or one inside an application package ("jar:file://<package>!/assets/<name>"). The pack begins
    // `offset` bytes after the file's begin. None, with a reason, when a single count, length or offset does not fit.
    static std::shared_ptr<const PackFile> Open(const std::string& path, uint64_t offset = 0,
                                                std::string* reason = nullptr);

    // An application package: stays open for the next question, and is opened anew when another file stands there.
    static std::shared_ptr<const PackFile> OpenPackage(const std::string& path, std::string* reason = nullptr);

    // The file's bytes. Names of 65,536 bytes and more are cut.
    static std::string Write(const std::vector<PackEntry>& entries);

    // In stored order. Names and bytes live as long as the pack.
    const std::vector<PackEntry>& Entries() const { return m_Entries; }
    const PackEntry* Find(std::string_view name) const; // the first of exactly this name
    std::string_view Bytes() const { return m_Bytes; }  // from the "T" to the file's end: what a checksum covers

private:
    static std::shared_ptr<const PackFile> Make(std::shared_ptr<const void> keep, std::string_view bytes,
                                                const std::string& path, std::string* reason);
    bool Read(std::string* reason);

    std::shared_ptr<const void> m_Keep; // the mapping, or the package around this pack
    std::string_view m_Bytes;
    std::vector<PackEntry> m_Entries;
    std::unordered_map<std::string_view, size_t> m_Index;
};

} // namespace tessel
