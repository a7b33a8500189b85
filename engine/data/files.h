// Files on disk. Any thread. Reasons say what failed and on which file.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

// A file's bytes in memory, read-only, without a copy. Empty for an empty file.
class MappedFile {
public:
    MappedFile(const char* data, size_t size) : m_Data(data), m_Size(size) {}
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;
    std::string_view Bytes() const { return {m_Data, m_Size}; }

private:
    const char* m_Data;
    size_t m_Size;
};

struct Files {
    static std::optional<std::string> Read(const std::string& path, std::string* reason = nullptr);
    static std::shared_ptr<const MappedFile> Map(const std::string& path, std::string* reason = nullptr);

    // A new file, flushed to disk, renamed over the target: after a crash either the old content is there or the new.
    // Makes the folder when it is missing.
    static bool WriteAtomic(const std::string& path, std::string_view bytes, std::string* reason = nullptr);
    // For many files: whole to every reader, but a power cut may take them until FlushAll has ended.
    static bool WriteUnflushed(const std::string& path, std::string_view bytes, std::string* reason = nullptr);
    static bool FlushAll(const std::string& folder, std::string* reason = nullptr); // the whole disk it lies on
    static void DeleteUnfinished(const std::string& folder); // what other processes have left of them, deep
    // For a finished file: flushes it, renames it over the target and flushes the folder.
    static bool MoveOver(const std::string& from, const std::string& to, std::string* reason = nullptr);

    static bool Exists(const std::string& path);                                    // a file, not a folder
    static int64_t Size(const std::string& path);                                   // -1 when missing
    static bool Delete(const std::string& path);                                    // true when it is gone afterwards
    static bool MakeFolder(const std::string& path, std::string* reason = nullptr); // with its parents
    static bool DeleteFolder(const std::string& path);                              // with all its content
    static std::vector<std::string> List(const std::string& folder); // names of files below it, relative, sorted, deep

    // root/name for a name from outside; none for an empty or rooted name, parent steps, backslashes and zero bytes.
    static std::optional<std::string> SafeJoin(const std::string& root, std::string_view name);
};

} // namespace tessel
