/*
 * Reads and writes zip archives through libzip. A reader lists its entries once when it is opened;
 * after that Begin selects one and Read hands it out in pieces while checking it against its
 * declared size. A writer only collects entries, and Close makes libzip read the sources and write
 * the file. Both keep the text of a failure in m_Error, and much of the order here follows from
 * who owns a libzip handle or source at that moment.
 */
#include "engine/data/zip.h"

#include <cstdlib>
#include <cstring>
#include <ctime>
#include <utility>
#include <zip.h>

namespace tessel {

namespace {

// Uses the error up: the text belongs to it, so it is copied before zip_error_fini frees it.
std::string TextOf(zip_error_t& error)
{
    std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

std::string TextOf(int code)
{
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    return TextOf(error);
}

} // namespace

std::unique_ptr<ZipReader> ZipReader::Open(const std::string& path, const std::string& password, std::string* reason)
{
    int code = 0;
    zip_t* archive = zip_open(path.c_str(), ZIP_RDONLY, &code);
    if (!archive) {
        if (reason)
            *reason = path + ": " + TextOf(code);
        return nullptr;
    }
    // The password is only stored here. A wrong one shows when an encrypted entry is begun or
    // read, not at the opening.
    if (!password.empty())
        zip_set_default_password(archive, password.c_str());
    return std::unique_ptr<ZipReader>(new ZipReader(archive));
}

std::unique_ptr<ZipReader> ZipReader::OpenBytes(std::string_view bytes, const std::string& password,
                                                std::string* reason)
{
    zip_error_t error;
    zip_error_init(&error);
    // The 0 tells libzip not to free the bytes; it reads them in place, without a copy.
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error);
    zip_t* archive = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!archive) {
        // The archive takes the source over only when the opening succeeds, so after a failure it
        // is still ours. Freeing a null source does nothing.
        zip_source_free(source);
        if (reason)
            *reason = TextOf(error);
        return nullptr;
    }
    if (!password.empty())
        zip_set_default_password(archive, password.c_str());
    return std::unique_ptr<ZipReader>(new ZipReader(archive));
}

ZipReader::ZipReader(zip* archive) : m_Archive(archive)
{
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_int64_t i = 0; i < count; ++i) {
        zip_stat_t facts;
        // An entry without a known name is still listed, with an empty one: positions in m_Entries
        // must equal libzip's indices, because Begin uses one number for both.
        const bool known = zip_stat_index(archive, zip_uint64_t(i), 0, &facts) == 0 && (facts.valid & ZIP_STAT_NAME);
        m_Entries.push_back(
            {known ? facts.name : "", known && (facts.valid & ZIP_STAT_SIZE) ? int64_t(facts.size) : 0});
    }
}

ZipReader::~ZipReader()
{
    CloseEntry();
    zip_discard(m_Archive);
}

void ZipReader::CloseEntry()
{
    if (m_File)
        zip_fclose(std::exchange(m_File, nullptr));
}

// `why` is taken by value on purpose: Read passes a text that lives inside m_File, and CloseEntry
// frees that.
bool ZipReader::Fail(std::string why)
{
    m_Error = std::move(why);
    CloseEntry();
    return false;
}

bool ZipReader::Begin(size_t entry)
{
    CloseEntry();
    if (entry >= m_Entries.size())
        return Fail("no such entry");
    m_File = zip_fopen_index(m_Archive, entry, 0);
    // Read counts down from the declared size. After a failed Begin m_File is null, so Read gives
    // -1.
    m_Left = m_Entries[entry].m_Size;
    return m_File || Fail(m_Entries[entry].m_Name + ": " + zip_strerror(m_Archive));
}

int64_t ZipReader::Read(char* buffer, size_t size)
{
    if (!m_File)
        return -1;
    // With 5 bytes declared, a read that yields 4096 fails at once and reports none of them. A 0
    // while bytes are still due means the entry is too short, unless the caller asked for 0 bytes.
    const zip_int64_t got = zip_fread(m_File, buffer, size);
    if (got < 0)
        Fail(zip_file_strerror(m_File)); // also a wrong checksum, found at the end
    else if (got > m_Left)
        Fail("an entry is longer than it declares");
    else if (got == 0 && size > 0 && m_Left > 0)
        Fail("an entry is shorter than it declares");
    m_Left -= got;
    // Fail has closed the entry if a check went wrong, so a null m_File stands for the failure
    // here.
    return m_File ? got : -1;
}

ZipWriter::ZipWriter(const std::string& path, const std::string& password) : m_Encrypt(!password.empty())
{
    int code = 0;
    m_Archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!m_Archive)
        m_Error = path + ": " + TextOf(code);
    else if (m_Encrypt)
        zip_set_default_password(m_Archive, password.c_str());
}

ZipWriter::~ZipWriter()
{
    if (m_Archive)
        zip_discard(m_Archive);
}

bool ZipWriter::Fail()
{
    // Without an archive the constructor's reason stays in m_Error.
    if (m_Archive)
        m_Error = zip_strerror(m_Archive);
    return false;
}

bool ZipWriter::AddFolder(const std::string& name, int64_t time)
{
    const zip_int64_t index = m_Archive ? zip_dir_add(m_Archive, name.c_str(), ZIP_FL_ENC_UTF_8) : -1;
    return (index >= 0 &&
            zip_file_set_mtime(m_Archive, zip_uint64_t(index), time ? time : std::time(nullptr), 0) == 0) ||
           Fail();
}

bool ZipWriter::AddBytes(const std::string& name, std::string_view bytes, int level, int64_t time)
{
    if (!m_Archive)
        return false;
    // libzip reads the source at the close, when the caller's bytes may be gone, hence the copy.
    // Empty content goes in as null with length 0.
    void* copy = bytes.empty() ? nullptr : std::malloc(bytes.size()); // the library frees it
    if (copy)
        std::memcpy(copy, bytes.data(), bytes.size());
    zip_source_t* source = zip_source_buffer(m_Archive, copy, bytes.size(), 1);
    if (!source)
        std::free(copy);
    return Add(name, source, level, time);
}

bool ZipWriter::AddFile(const std::string& name, const std::string& path, int level, int64_t time)
{
    return m_Archive && Add(name, zip_source_file(m_Archive, path.c_str(), 0, -1), level, time);
}

bool ZipWriter::Add(const std::string& name, zip_source* source, int level, int64_t time)
{
    // Without an overwrite flag libzip refuses a name that is already there. It owns the source
    // only after a success, so the failing branch frees it.
    const zip_int64_t added = source ? zip_file_add(m_Archive, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (added < 0) {
        Fail();
        zip_source_free(source);
        return false;
    }
    const auto index = zip_uint64_t(added);
    // Level 0 stores, any other level deflates. The null password for the encryption means the
    // default one set in the constructor.
    return (zip_set_file_compression(m_Archive, index, level ? ZIP_CM_DEFLATE : ZIP_CM_STORE, zip_uint32_t(level)) ==
                0 &&
            zip_file_set_mtime(m_Archive, index, time ? time : std::time(nullptr), 0) == 0 &&
            (!m_Encrypt || zip_file_set_encryption(m_Archive, index, ZIP_EM_AES_256, nullptr) == 0)) ||
           Fail();
}

bool ZipWriter::Close()
{
    if (!m_Archive || zip_close(m_Archive) != 0)
        return Fail();
    // A successful zip_close has freed the archive, so the destructor must not discard it. After a
    // failure the pointer stays, for the error text and for the destructor.
    m_Archive = nullptr;
    return true;
}

} // namespace tessel

#ifdef __SANITIZE_THREAD__
// Opening an archive converts its entries' times. The C library does that under a lock which the sanitizer cannot see.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:tzset_internal";
}
#endif
