/*
 * Packs and unpacks gzip with zlib. Packing needs one call into a buffer of the largest possible
 * size; unpacking grows its buffer step by step up to the caller's limit.
 */
#include "engine/data/gzip.h"

#include <algorithm>
#include <zlib.h>

namespace tessel {

namespace {
constexpr int kGzip = 15 + 16; // largest window, gzip frame

Bytef* In(std::string_view bytes)
{
    return reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
}
} // namespace

std::string Gzip::Pack(std::string_view bytes, int level)
{
    z_stream stream{};
    deflateInit2(&stream, level, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY);
    // With deflateBound's room a single deflate call with Z_FINISH can complete the stream.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = In(bytes);
    stream.avail_in = uInt(bytes.size());
    stream.next_out = In(packed);
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> Gzip::Unpack(std::string_view bytes, size_t limit)
{
    z_stream stream{};
    inflateInit2(&stream, kGzip);
    stream.next_in = In(bytes);
    stream.avail_in = uInt(bytes.size());
    std::string unpacked;
    int state = Z_OK;
    while (state == Z_OK && unpacked.size() <= limit) {
        size_t before = unpacked.size();
        // Room for one byte beyond the limit tells a text that just fits from one too long: with
        // limit 100, reaching 101 bytes ends the loop and is refused.
        unpacked.resize(std::min(std::max<size_t>(before * 2, 64 << 10), limit + 1));
        stream.next_out = In(unpacked) + before;
        stream.avail_out = uInt(unpacked.size() - before);
        state = inflate(&stream, Z_NO_FLUSH);
        unpacked.resize(unpacked.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    // Input that stops early does not reach Z_STREAM_END, so a cut file gives none.
    if (state != Z_STREAM_END || unpacked.size() > limit)
        return std::nullopt;
    return unpacked;
}

} // namespace tessel
