/*
 * Wraps a message's fields in a 12-byte head and, when the message asks for it, scrambles them in
 * the buffer. Writing scrambles first and then takes the checksum; reading checks first and then
 * unscrambles, so damaged bytes never reach LoadFields of such a message. Both directions share
 * one loop, in which the scrambled form of each word yields the key for the next.
 */
#include "src/net/message/proto_buf_message.h"

#include "engine/data/digest.h"
#include "src/net/message/net_message.h"

#include <array>

namespace BaseUtil {

namespace {

constexpr uint32_t kMagic = 0xACABDEAF;

// CRC-32 of a byte with 0 to 3 zero bytes behind it: four look-ups that wait for nothing take a whole word.
using CrcTables = std::array<std::array<uint32_t, 256>, 4>;
constexpr CrcTables kTables = [] {
    CrcTables tables{};
    for (uint32_t byte = 0; byte < 256; ++byte) {
        // Lowest bit first: for byte 0x80 seven shifts bring its bit down to 1, and the eighth
        // turns it into 0xEDB88320.
        uint32_t crc = byte;
        for (int bit = 0; bit < 8; ++bit)
            crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
        tables[0][byte] = crc;
    }
    for (int zeros = 1; zeros < 4; ++zeros)
        for (int byte = 0; byte < 256; ++byte) {
            // Appending a zero byte is one more step of the byte-wise CRC, so each table follows
            // from the one before it.
            const uint32_t before = tables[zeros - 1][byte];
            tables[zeros][byte] = tables[0][before & 0xFF] ^ before >> 8;
        }
    return tables;
}();

uint32_t CrcOfWord(uint32_t word)
{
    word = ~word;
    // The lowest byte has three bytes behind it and so takes table 3; the highest has none and
    // takes table 0. This relies on a little-endian load of the word.
    return ~(kTables[3][word & 0xFF] ^ kTables[2][word >> 8 & 0xFF] ^ kTables[1][word >> 16 & 0xFF] ^
             kTables[0][word >> 24]);
}

template <bool Scrambling>
void Scramble(uint32_t key, uint8_t* bytes, int32_t length)
{
    for (; length >= 4; length -= 4, bytes += 4) {
        uint32_t word;
        std::memcpy(&word, bytes, 4);
        const uint32_t changed = word ^ key;
        std::memcpy(bytes, &changed, 4);
        // The next key comes from the scrambled word in both directions: that is the result when
        // scrambling and the input when unscrambling.
        key = CrcOfWord(Scrambling ? changed : word);
    }
    // The last one to three bytes use up the key from its lowest byte; 7 bytes are one word and
    // three of these.
    for (; length > 0; --length, key >>= 8)
        *bytes++ ^= static_cast<uint8_t>(key);
}

} // namespace

uint32_t CRC32::GetCRC32(const uint8_t* bytes, int32_t offset, int32_t length)
{
    // With a length below 1 the pointer is not touched.
    return length < 1 ? 0 : tessel::Digest::Crc32({reinterpret_cast<const char*>(bytes + offset), size_t(length)});
}

uint32_t CRC32::UpdateCRC32(uint8_t c, uint32_t crc)
{
    return kTables[0][(c ^ crc) & 0xFF] ^ crc >> 8;
}

void ProtoBufMessage::Encrypt(uint32_t key, uint8_t* bytes, int32_t length)
{
    Scramble<true>(key, bytes, length);
}
void ProtoBufMessage::Decrypt(uint32_t key, uint8_t* bytes, int32_t length)
{
    Scramble<false>(key, bytes, length);
}

void ProtoBufMessage::ToStream(NetOutStream& outs, const NetMessage& msg, uint32_t key)
{
    const int32_t start = outs.Offset();
    // The head is filled in last, because checksum and length are known only once the fields are
    // written.
    outs.Skip(12);
    msg.SaveFields(outs);
    const int32_t end = outs.Offset(), length = end - start - 12;
    uint32_t checksum = 0;
    if (msg.Encrypt()) {
        // Fetched after SaveFields, so that a buffer that moved while growing would do no harm.
        uint8_t* fields = outs.Buffer().bytes() + start + 12;
        Encrypt(key, fields, length);
        checksum = CRC32::GetCRC32(fields, 0, length);
    }
    outs.SetOffset(start);
    outs.Write(kMagic);
    outs.Write(checksum);
    outs.Write(length);
    outs.SetOffset(end);
}

void ProtoBufMessage::FromStream(NetInStream& ins, NetMessage& msg, uint32_t key)
{
    int32_t checksum = 0, length = 0;
    ins.Skip(4);
    ins.Read(checksum);
    ins.Read(length);
    if (msg.Encrypt()) {
        const int32_t start = ins.Offset();
        uint8_t* fields = ins.Buffer().bytes() + start;
        ins.Skip(length); // throws when they are not there
        if (static_cast<int32_t>(CRC32::GetCRC32(fields, 0, length)) != checksum)
            throw std::invalid_argument("checksum error " + std::to_string(checksum));
        Decrypt(key, fields, length);
        // Skip has checked the length and moved past the fields; LoadFields must start at their
        // first byte again.
        ins.SetOffset(start);
    }
    msg.LoadFields(ins);
}

} // namespace BaseUtil
