// The length-preserving cipher of everything the client ships and stores enciphered. A disguise that keeps the curious
// out, not protection: the key is 32 bits and comes with the client. Any thread.
//
// Format, for whoever writes the server's side: ChaCha20 with the SHA-256 of "nalvora" + key (4 bytes, little-endian)
// as its 256-bit key, nonce 0 and counter 0. Each block of data is a stream of its own that begins at its first byte.
#pragma once
#include <cstddef>
#include <cstdint>

namespace tessel {

struct Cipher {
    static void Encipher(uint32_t key, char* bytes, size_t size);
    static void Decipher(uint32_t key, char* bytes, size_t size) { Encipher(key, bytes, size); } // its own inverse
    static void DecipherTo(uint32_t key, const char* from, char* to, size_t size);
};

} // namespace tessel
