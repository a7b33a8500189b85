/*
 * Digests a file in the background while it grows. GrownTo and Seal change the limits under the
 * lock and start Work unless it is running; Work reads up to the latest size, leaves, and is
 * started again by the next call, going on at m_Read.
 */
#include "src/hotupdate/download/growing_digest.h"

#include "engine/core/operation.h"

#include <algorithm>
#include <fcntl.h>
#include <unistd.h>

std::shared_ptr<GrowingDigest> GrowingDigest::Open(const std::string& path)
{
    return std::shared_ptr<GrowingDigest>(new GrowingDigest(::open(path.c_str(), O_RDONLY | O_CLOEXEC)));
}

GrowingDigest::~GrowingDigest()
{
    if (m_File >= 0)
        ::close(m_File);
}

std::optional<tessel::Md5> GrowingDigest::Result() const
{
    return m_Done && !m_Failed ? std::optional(m_Digest) : std::nullopt;
}

void GrowingDigest::GrownTo(int64_t size)
{
    std::lock_guard lock(m_Lock);
    m_Size = size;
    if (!std::exchange(m_Working, true))
        tessel::RunInBackground([self = shared_from_this()] { self->Work(); });
}

void GrowingDigest::Seal()
{
    std::lock_guard lock(m_Lock);
    m_Sealed = true;
    if (!std::exchange(m_Working, true))
        tessel::RunInBackground([self = shared_from_this()] { self->Work(); });
}

void GrowingDigest::Work()
{
    constexpr size_t kPiece = 256 << 10;
    const auto buffer = std::make_unique_for_overwrite<char[]>(kPiece);
    while (true) {
        int64_t size;
        {
            std::lock_guard lock(m_Lock);
            size = m_Size;
            // Leaving is decided under the same lock as the size, so a new size is either seen
            // here or starts another Work.
            if (m_Read == size || m_Failed) {
                m_Working = false;
                if (m_Sealed && !m_Done) {
                    m_Digest = m_Stream.Finish();
                    // Set last, so whoever sees it finds the digest complete.
                    m_Done = true;
                }
                return;
            }
        }
        const ssize_t got = ::pread(m_File, buffer.get(), std::min(kPiece, size_t(size - m_Read)), m_Read);
        if (got > 0)
            m_Stream.Add({buffer.get(), size_t(got)});
        // An end of file before the promised size is a failure too, as is a file that never
        // opened.
        m_Failed = got <= 0;
        m_Read += std::max<ssize_t>(got, 0);
    }
}
