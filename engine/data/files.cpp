/*
 * Reads, maps, replaces, lists and deletes files through POSIX calls and std::filesystem. Both
 * ways of writing first put the bytes into a temporary file beside the target and then rename it,
 * so a reader finds the old content or the new, not a part. They differ in flushing: WriteAtomic
 * goes through MoveOver, while WriteUnflushed leaves that to a later FlushAll. Temporary names
 * carry the process id and a rising number, which is how DeleteUnfinished tells abandoned files
 * from those of this run. Failures travel in errno until Fail turns them into a reason.
 */
#include "engine/data/files.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace tessel {

namespace {

// Reads errno, so it has to run before any other call that may change it. The constant false lets
// callers return it directly.
bool Fail(std::string* reason, const std::string& what, const std::string& path)
{
    if (reason)
        *reason = what + " " + path + ": " + std::strerror(errno);
    return false;
}

struct Handle {
    explicit Handle(int handle) : m_Handle(handle) {}
    ~Handle()
    {
        if (m_Handle >= 0)
            ::close(m_Handle);
    }
    // Some write errors appear only on closing, so the result counts. Setting the member to -1
    // first keeps the destructor from closing the number again, which another thread may have got
    // meanwhile.
    bool Close()
    {
        int handle = std::exchange(m_Handle, -1);
        return ::close(handle) == 0;
    }
    int m_Handle;
};

int64_t SizeOf(const Handle& file) // -1 with its reason in errno
{
    struct stat facts {};
    if (fstat(file.m_Handle, &facts) != 0)
        return -1;
    if (S_ISREG(facts.st_mode))
        return facts.st_size;
    // fstat succeeded, so errno must be set by hand. Opening a folder for reading works; it is
    // turned away here.
    errno = S_ISDIR(facts.st_mode) ? EISDIR : EINVAL;
    return -1;
}

// An unfinished file is named after its process and its number: two threads may save the same file. Numbers begin with
// the time, because a phone gives the same process numbers again.
const uint64_t s_FirstWrite = std::chrono::system_clock::now().time_since_epoch() / std::chrono::microseconds(1);
std::atomic<uint64_t> s_LastWrite{s_FirstWrite};

// Takes the name apart from its last dot before ".new". For "a.txt.123-5.new" mark is 5 and the
// pattern covers 10 characters, together the full 15. sscanf does not count %n, hence 2 for two
// numbers; if ".new" does not follow them, end stays 0 and the sizes differ.
bool IsLeftOver(const std::string& name)
{
    int process = 0, end = 0;
    unsigned long long number = 0;
    const size_t mark = name.ends_with(".new") ? name.rfind('.', name.size() - 5) : name.npos;
    if (mark == name.npos || std::sscanf(&name[mark], ".%d-%llu.new%n", &process, &number, &end) != 2 ||
        mark + end != name.size())
        return false;
    // Numbers are raised before use, so those of this run lie above s_FirstWrite. The same process
    // id with a lower or equal number comes from an earlier run. Any other id counts as left over,
    // so no other process may be writing in that folder.
    return process != ::getpid() || number <= s_FirstWrite;
}

bool Flush(const std::string& path, int flags)
{
    Handle handle(::open(path.c_str(), flags | O_CLOEXEC));
    return handle.m_Handle >= 0 && ::fsync(handle.m_Handle) == 0;
}

// The temporary file lies in the target's folder, because rename cannot cross file systems. An
// empty answer means failure; the unfinished file is then unlinked.
std::string WriteBeside(const std::string& path, std::string_view bytes, std::string* reason) // the new file's name
{
    const std::string temporary =
        path + "." + std::to_string(::getpid()) + "-" + std::to_string(++s_LastWrite) + ".new";
    if (!Files::MakeFolder(fs::path(path).parent_path().string(), reason))
        return "";
    Handle file(::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644));
    if (file.m_Handle < 0) {
        Fail(reason, "cannot write", temporary);
        return "";
    }
    size_t written = 0;
    while (written < bytes.size()) {
        ssize_t n = ::write(file.m_Handle, bytes.data() + written, bytes.size() - written);
        if (n < 0 && errno == EINTR)
            continue;
        if (n <= 0)
            break;
        written += n;
    }
    // Closing comes before the rename so that its error can still stop the replacement.
    if (written == bytes.size() && file.Close())
        return temporary;
    Fail(reason, "cannot write", temporary);
    ::unlink(temporary.c_str());
    return "";
}

} // namespace

MappedFile::~MappedFile()
{
    // An empty file was never mapped: its data is a literal, which munmap must not get.
    if (m_Size)
        ::munmap(const_cast<char*>(m_Data), m_Size);
}

std::optional<std::string> Files::Read(const std::string& path, std::string* reason)
{
    Handle file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    int64_t size = file.m_Handle < 0 ? -1 : SizeOf(file);
    if (size < 0) {
        Fail(reason, "cannot read", path);
        return std::nullopt;
    }
    // The size is an upper bound: what is appended during the read is left out.
    std::string bytes(size, '\0');
    size_t got = 0;
    while (got < bytes.size()) {
        ssize_t n = ::read(file.m_Handle, bytes.data() + got, bytes.size() - got);
        if (n < 0 && errno == EINTR)
            continue;
        if (n < 0) {
            Fail(reason, "cannot read", path);
            return std::nullopt;
        }
        if (n == 0)
            break; // it became shorter meanwhile
        got += n;
    }
    bytes.resize(got);
    return bytes;
}

std::shared_ptr<const MappedFile> Files::Map(const std::string& path, std::string* reason)
{
    Handle file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    int64_t size = file.m_Handle < 0 ? -1 : SizeOf(file);
    // mmap refuses a length of zero. Other mappings stay valid after the handle closes at the end
    // of this function.
    if (size == 0)
        return std::make_shared<MappedFile>("", 0);
    void* data = size < 0 ? MAP_FAILED : ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file.m_Handle, 0);
    if (data == MAP_FAILED) {
        Fail(reason, "cannot read", path);
        return nullptr;
    }
    return std::make_shared<MappedFile>(static_cast<const char*>(data), size);
}

bool Files::WriteAtomic(const std::string& path, std::string_view bytes, std::string* reason)
{
    const std::string temporary = WriteBeside(path, bytes, reason);
    if (temporary.empty())
        return false;
    if (MoveOver(temporary, path, reason))
        return true;
    ::unlink(temporary.c_str());
    return false;
}

bool Files::WriteUnflushed(const std::string& path, std::string_view bytes, std::string* reason)
{
    const std::string temporary = WriteBeside(path, bytes, reason);
    if (temporary.empty())
        return false;
    if (::rename(temporary.c_str(), path.c_str()) == 0)
        return true;
    Fail(reason, "cannot replace", path);
    ::unlink(temporary.c_str());
    return false;
}

bool Files::FlushAll(const std::string& folder, std::string* reason)
{
    const Handle handle(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return (handle.m_Handle >= 0 && ::syncfs(handle.m_Handle) == 0) || Fail(reason, "cannot flush", folder);
}

void Files::DeleteUnfinished(const std::string& folder)
{
    for (const std::string& name : List(folder))
        if (IsLeftOver(name))
            Delete(folder + "/" + name);
}

bool Files::MoveOver(const std::string& from, const std::string& to, std::string* reason)
{
    // The content must be on disk before the name points to it, or a crash could leave the new
    // name with missing bytes.
    if (!Flush(from, O_RDONLY))
        return Fail(reason, "cannot flush", from);
    if (::rename(from.c_str(), to.c_str()) != 0)
        return Fail(reason, "cannot replace", to);
    std::string folder = fs::path(to).parent_path().string();
    Flush(folder.empty() ? "." : folder, O_RDONLY | O_DIRECTORY); // some file systems cannot flush a folder
    return true;
}

bool Files::Exists(const std::string& path)
{
    return Size(path) >= 0;
}

int64_t Files::Size(const std::string& path)
{
    struct stat facts {};
    return ::stat(path.c_str(), &facts) == 0 && S_ISREG(facts.st_mode) ? facts.st_size : -1;
}

bool Files::Delete(const std::string& path)
{
    return ::unlink(path.c_str()) == 0 || errno == ENOENT;
}

bool Files::MakeFolder(const std::string& path, std::string* reason)
{
    std::error_code error;
    // An empty path is the parent of a bare file name, meaning the current folder.
    if (path.empty() || fs::is_directory(path, error))
        return true;
    fs::create_directories(path, error);
    // A trailing separator makes create_directories answer false for what it just made.
    if (fs::is_directory(path, error))
        return true;
    // When a plain file stands at the path, is_directory reports no error, so EEXIST gives Fail
    // something to say.
    errno = error ? error.value() : EEXIST;
    return Fail(reason, "cannot make the folder", path);
}

bool Files::DeleteFolder(const std::string& path)
{
    std::error_code error;
    fs::remove_all(path, error);
    return !error;
}

std::vector<std::string> Files::List(const std::string& folder)
{
    std::vector<std::string> names;
    std::error_code error;
    const std::string root = fs::path(folder).lexically_normal().string();
    // An error ends the walk and the names found so far are returned.
    for (auto entry = fs::recursive_directory_iterator(root, fs::directory_options::skip_permission_denied, error);
         !error && entry != fs::recursive_directory_iterator(); entry.increment(error))
        if (std::error_code ignored; entry->is_regular_file(ignored))
            names.push_back(entry->path().lexically_relative(root).generic_string());
    std::sort(names.begin(), names.end());
    return names;
}

// Works on the text alone and compares whole parts between slashes, so "a/b..c" passes. For "a/.."
// it looks at "a", then at "..", and answers none, although that path would end at the root
// itself.
std::optional<std::string> Files::SafeJoin(const std::string& root, std::string_view name)
{
    if (name.empty() || name[0] == '/' || name.find('\\') != name.npos || name.find('\0') != name.npos)
        return std::nullopt;
    for (size_t begin = 0; begin <= name.size();) {
        size_t end = std::min(name.find('/', begin), name.size());
        if (name.substr(begin, end - begin) == "..")
            return std::nullopt;
        begin = end + 1;
    }
    return root + (root.empty() || root.back() == '/' ? "" : "/") + std::string(name);
}

} // namespace tessel
