/*
 * Reads packs in place and writes them. Open finds the bytes, in a mapped file or in an entry of
 * an application package, and hands them with their owner to Make, where Read checks them and
 * fills the entries and the index. Names and contents are views into those bytes, so the owner in
 * m_Keep must live as long as the pack. A pack changes only before Make returns it, so its readers
 * need no lock.
 */
#include "engine/assets/pack_file.h"

#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/device/application.h"

#include <bit>
#include <cstring>
#include <mutex>
#include <sys/stat.h>

namespace tessel {

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in the file");

namespace {

constexpr std::string_view kMark = "TSPK";
constexpr uint32_t kVersion = 1;
constexpr size_t kHead = 16, kSmallestEntry = 1 + 2 + 8 + 8;

// Takes numbers and texts off the front; answers false once something is missing.
struct Cursor {
    template <class T>
    bool Take(T& number)
    {
        // A failed Take leaves the number and the rest untouched. memcpy is needed because names
        // of any length leave the numbers unaligned.
        if (m_Rest.size() < sizeof number)
            return false;
        std::memcpy(&number, m_Rest.data(), sizeof number);
        m_Rest.remove_prefix(sizeof number);
        return true;
    }
    bool Take(std::string_view& text, size_t length)
    {
        if (m_Rest.size() < length)
            return false;
        text = m_Rest.substr(0, length);
        m_Rest.remove_prefix(length);
        return true;
    }
    std::string_view m_Rest;
};

template <class T>
void Put(std::string& to, T number)
{
    to.append(reinterpret_cast<const char*>(&number), sizeof number);
}

bool Fail(std::string* reason, std::string text)
{
    if (reason)
        *reason = std::move(text);
    return false;
}

} // namespace

bool PackFile::Read(std::string* reason)
{
    Cursor in{m_Bytes};
    std::string_view mark;
    uint32_t version = 0, count = 0, crc = 0;
    if (!in.Take(mark, kMark.size()) || mark != kMark || !in.Take(version) || !in.Take(count) || !in.Take(crc))
        return Fail(reason, "it is no pack");
    if (version != kVersion)
        return Fail(reason, "it has version " + std::to_string(version));
    // Checked before the reserves, so that a damaged count cannot ask for huge memory: 100 bytes
    // left allow at most 5 entries of 19.
    if (count > in.m_Rest.size() / kSmallestEntry)
        return Fail(reason, "it is cut off");
    m_Entries.reserve(count);
    m_Index.reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
        uint8_t kind = 0;
        uint16_t nameLength = 0;
        uint64_t offset = 0, length = 0;
        PackEntry entry;
        if (!in.Take(kind) || !in.Take(nameLength) || !in.Take(entry.m_Name, nameLength) || !in.Take(offset) ||
            !in.Take(length))
            return Fail(reason, "its table is cut off");
        // Subtracting avoids an overflow: offset 10 plus length 2^64 - 5 would wrap to 5 and pass.
        // An offset equal to the size is allowed, for an empty content at the end.
        if (offset > m_Bytes.size() || length > m_Bytes.size() - offset)
            return Fail(reason, "the content of \"" + std::string(entry.m_Name) + "\" is cut off");
        entry.m_Kind = static_cast<AssetKind>(kind);
        entry.m_Bytes = m_Bytes.substr(offset, length);
        // emplace keeps the first of two equal names; the later one is still among the entries.
        m_Index.emplace(entry.m_Name, m_Entries.size());
        m_Entries.push_back(entry);
    }
    // The table's length is known only now that the cursor stands behind it: of 72 bytes with 5 of
    // contents left, 72 - 16 - 5 = 51 are checked.
    if (Digest::Crc32(m_Bytes.substr(kHead, m_Bytes.size() - kHead - in.m_Rest.size())) != crc)
        return Fail(reason, "its table is damaged");
    return true;
}

std::shared_ptr<const PackFile> PackFile::Make(std::shared_ptr<const void> keep, std::string_view bytes,
                                               const std::string& path, std::string* reason)
{
    auto pack = std::make_shared<PackFile>();
    pack->m_Keep = std::move(keep);
    pack->m_Bytes = bytes;
    if (std::string why; !pack->Read(&why)) {
        Fail(reason, "cannot open " + path + ": " + why);
        return nullptr;
    }
    return pack;
}

std::shared_ptr<const PackFile> PackFile::Open(const std::string& path, uint64_t offset, std::string* reason)
{
    std::shared_ptr<const void> keep;
    std::string_view bytes;
    if (std::string package, name; PackagePath::Split(path, package, name)) {
        auto around = OpenPackage(package, reason);
        const PackEntry* entry = around ? around->Find(name) : nullptr;
        if (!entry) {
            // Without a package, OpenPackage has already given the reason.
            if (around)
                Fail(reason, "there is no " + path);
            return nullptr;
        }
        bytes = entry->m_Bytes;
        keep = std::move(around);
    } else {
        auto file = Files::Map(path, reason);
        if (!file)
            return nullptr;
        bytes = file->Bytes();
        keep = std::move(file);
    }
    // substr throws for a start beyond the end; the clamp gives an empty view instead, which Read
    // refuses.
    return Make(std::move(keep), bytes.substr(std::min<uint64_t>(offset, bytes.size())), path, reason);
}

// Remembers one package, known by device, inode, size and time rather than by path, so asking for
// two in turn maps each anew. A replaced pack lives on with whoever still holds it.
std::shared_ptr<const PackFile> PackFile::OpenPackage(const std::string& path, std::string* reason)
{
    struct stat now {};
    ::stat(path.c_str(), &now);
    static std::mutex s_Lock; // guards the two below
    static std::shared_ptr<const PackFile> s_Last;
    static struct stat s_Of;
    std::lock_guard lock(s_Lock);
    const bool same = s_Last && s_Of.st_dev == now.st_dev && s_Of.st_ino == now.st_ino && s_Of.st_size == now.st_size &&
                      s_Of.st_mtim.tv_sec == now.st_mtim.tv_sec && s_Of.st_mtim.tv_nsec == now.st_mtim.tv_nsec;
    if (!same) {
        // This state was taken before the mapping: if the file is replaced in between, the next
        // call sees a difference and opens it again. After a failure s_Last is null, so the next
        // call tries again too.
        s_Of = now;
        auto file = Files::Map(path, reason);
        s_Last = file ? Make(file, file->Bytes(), path, reason) : nullptr;
    }
    return s_Last;
}

const PackEntry* PackFile::Find(std::string_view name) const
{
    auto found = m_Index.find(name);
    return found == m_Index.end() ? nullptr : &m_Entries[found->second];
}

std::string PackFile::Write(const std::vector<PackEntry>& entries)
{
    auto nameOf = [](const PackEntry& entry) { return entry.m_Name.substr(0, UINT16_MAX); };
    // After the first loop size is where the contents begin; the second uses it as the running
    // offset. For "assets/a.txt" with 5 bytes and "b" with none, 16 + 31 + 20 gives the offsets 67
    // and 72. Both loops must cut names alike, or the offsets would be wrong.
    uint64_t size = kHead;
    for (const PackEntry& entry : entries)
        size += kSmallestEntry + nameOf(entry).size();
    std::string table;
    table.reserve(size);
    for (const PackEntry& entry : entries) {
        Put(table, static_cast<uint8_t>(entry.m_Kind));
        Put(table, static_cast<uint16_t>(nameOf(entry).size()));
        table += nameOf(entry);
        Put(table, size);
        Put(table, static_cast<uint64_t>(entry.m_Bytes.size()));
        size += entry.m_Bytes.size();
    }
    std::string file(kMark);
    file.reserve(size);
    Put(file, kVersion);
    Put(file, static_cast<uint32_t>(entries.size()));
    Put(file, Digest::Crc32(table));
    file += table;
    for (const PackEntry& entry : entries)
        file += entry.m_Bytes;
    return file;
}

} // namespace tessel
