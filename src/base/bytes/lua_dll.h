// The cipher in the forms in which everybody calls it: a window of a byte array in place, or from one memory area into
// another. Any thread, each on its own bytes. The key is ResourceConfig::s_LuaKey everywhere.
#pragma once
#include "engine/data/cipher.h"

#include <span>
#include <stdexcept>

struct LuaDLL {
    static void encry_encrypt(uint32_t key, std::span<char> bytes, int32_t offset, int32_t length)
    {
        tessel::Cipher::Encipher(key, Window(bytes, offset, length), length);
    }
    static void encry_decrypt(uint32_t key, std::span<char> bytes, int32_t offset, int32_t length)
    {
        tessel::Cipher::Decipher(key, Window(bytes, offset, length), length);
    }
    // The areas do not overlap.
    static void encry_decrypt2(uint32_t key, const char* bytes, int32_t offset, char* destbytes, int32_t destoffset,
                               int32_t length)
    {
        tessel::Cipher::DecipherTo(key, bytes + offset, destbytes + destoffset, length);
    }

private:
    static char* Window(std::span<char> bytes, int32_t offset, int32_t length)
    {
        if (offset < 0 || length < 0 || size_t(offset) + size_t(length) > bytes.size())
            throw std::out_of_range("the cipher's window lies outside the bytes");
        return bytes.data() + offset;
    }
};
