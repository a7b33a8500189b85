// The body of a built-in message:
//
//   offset width
//   0      4      0xACABDEAF; written, never checked
//   4      4      CRC-32 of the fields as they travel; 0 when they are not scrambled
//   8      4      int32 length of the fields
//   12     length the message's fields (proto_buf_serializer.h), scrambled when the message says so
//
// The scrambling hides a body from a casual look and finds damaged ones. It protects nothing: its key is the class id.
#pragma once
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <span>

namespace BaseUtil {

class NetMessage;

struct ProtoBufMessage {
    static void ToStream(NetOutStream& outs, const NetMessage& msg, uint32_t key);
    // Unscrambles in the reader's buffer. Throws when the checksum does not fit or the fields do not hold what they
    // promise.
    static void FromStream(NetInStream& ins, NetMessage& msg, uint32_t key);

    // In place: each four bytes with the CRC-32 of the scrambled four before them, the first four with the key.
    static void Encrypt(uint32_t key, uint8_t* bytes, int32_t length);
    static void Decrypt(uint32_t key, uint8_t* bytes, int32_t length);
};

struct CRC32 {                                                                      // the standard one
    static uint32_t GetCRC32(const uint8_t* bytes, int32_t offset, int32_t length); // 0 for no bytes
    static uint32_t GetCRC32(std::span<const uint8_t> bytes)
    {
        return GetCRC32(bytes.data(), 0, int32_t(bytes.size()));
    }
    static uint32_t UpdateCRC32(uint8_t c, uint32_t crc); // one step, without the inversions at both ends
};

// The same steps on a window of an array, for codecs of other bodies.
struct ProtobufMessageLuaHelper : CRC32 {
    static void Encrypt(uint32_t key, uint8_t* bytes, int32_t offset, int32_t length)
    {
        ProtoBufMessage::Encrypt(key, bytes + offset, length);
    }
    static void Decrypt(uint32_t key, uint8_t* bytes, int32_t offset, int32_t length)
    {
        ProtoBufMessage::Decrypt(key, bytes + offset, length);
    }
};

} // namespace BaseUtil
