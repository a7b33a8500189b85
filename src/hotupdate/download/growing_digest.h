// The MD5 of a file that is still being written, or of a finished one. Background threads read it piece by piece, so
// that a large download is digested by the time its last byte is there.
#pragma once
#include "engine/core/routine.h"
#include "engine/data/digest.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

class GrowingDigest : public tessel::Wait, public std::enable_shared_from_this<GrowingDigest> {
public:
    static std::shared_ptr<GrowingDigest> Open(const std::string& path); // may be renamed meanwhile, but not rewritten
    ~GrowingDigest() override;

    void GrownTo(int64_t size); // the bytes up to here are final
    void Seal();                // and these were all; it is over once they are read
    bool IsOver(float = 0) override { return m_Done; }
    std::optional<tessel::Md5> Result() const; // once it is over; none when the file could not be read

private:
    explicit GrowingDigest(int file) : m_File(file) {}
    void Work();

    const int m_File;
    std::mutex m_Lock; // guards the next three
    int64_t m_Size = 0;
    bool m_Sealed = false, m_Working = false;
    int64_t m_Read = 0; // of the working thread, with the digest
    bool m_Failed = false;
    tessel::Md5Stream m_Stream;
    tessel::Md5 m_Digest{};
    std::atomic<bool> m_Done{false};
};
