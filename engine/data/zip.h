// Zip archives. Entries come in the archive's order and are read in pieces, so none ever lies whole in memory. One
// reader a thread; several may read the same file.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct zip;
struct zip_file;
struct zip_source;

namespace tessel {

struct ZipEntry {
    bool IsFolder() const { return m_Name.ends_with('/'); }

    std::string m_Name; // as it stands in the archive: join it with Files::SafeJoin only
    int64_t m_Size = 0; // unpacked, as declared
};

class ZipReader {
public:
    // None with a reason when it is no archive.
    static std::unique_ptr<ZipReader> Open(const std::string& path, const std::string& password = "",
                                           std::string* reason = nullptr);
    // The bytes must outlive the reader.
    static std::unique_ptr<ZipReader> OpenBytes(std::string_view bytes, const std::string& password = "",
                                                std::string* reason = nullptr);
    ~ZipReader();
    ZipReader(const ZipReader&) = delete;

    const std::vector<ZipEntry>& Entries() const { return m_Entries; }
    bool Begin(size_t entry); // Read then gives this entry from its start
    // Bytes read; 0 at the end; -1 for a damaged entry, also for one that unpacks to more or less than it declares.
    int64_t Read(char* buffer, size_t size);
    const std::string& Error() const { return m_Error; }

private:
    explicit ZipReader(zip* archive);
    bool Fail(std::string why);
    void CloseEntry();

    zip* m_Archive;
    zip_file* m_File = nullptr;
    int64_t m_Left = 0;
    std::vector<ZipEntry> m_Entries;
    std::string m_Error;
};

// The archive is written when it is closed; without that nothing is on disk.
class ZipWriter {
public:
    explicit ZipWriter(const std::string& path, const std::string& password = ""); // replaces an existing file
    ~ZipWriter();
    ZipWriter(const ZipWriter&) = delete;

    // Level 0 (stored) … 9. Times in seconds since 1970; 0: now. False: see Error().
    bool AddFolder(const std::string& name, int64_t time = 0); // "name/"
    bool AddBytes(const std::string& name, std::string_view bytes, int level = 6, int64_t time = 0);
    bool AddFile(const std::string& name, const std::string& path, int level = 6,
                 int64_t time = 0); // read at the close
    bool Close();
    const std::string& Error() const { return m_Error; }

private:
    bool Add(const std::string& name, zip_source* source, int level, int64_t time);
    bool Fail();

    zip* m_Archive = nullptr;
    bool m_Encrypt;
    std::string m_Error;
};

} // namespace tessel
