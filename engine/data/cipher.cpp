/*
 * Runs ChaCha20 over a block of bytes, in place or into another buffer. Both directions end in the
 * same Run, because the key stream is XORed onto the data. Each thread keeps one Stream, so calls
 * need no lock, and repeated calls with one key skip the derivation.
 */
#include "engine/data/cipher.h"

#include <algorithm>
#include <memory>
#include <openssl/evp.h>

namespace tessel {

namespace {
// Ready for its next block of data: the key is derived once, a block only sets the stream back.
class Stream {
public:
    void Run(uint32_t key, const char* from, char* to, size_t size)
    {
        // 0 is a valid key and also the initial m_Key, so m_HasKey must tell them apart.
        if (!m_HasKey || key != m_Key)
            SetKey(key);
        const unsigned char start[16] = {};
        // Null for cipher and key keeps those already set; only counter and nonce return to zero.
        EVP_EncryptInit_ex(m_Context.get(), nullptr, nullptr, nullptr, start);
        constexpr size_t kStep = 1 << 30; // the library counts in int
        // Updates continue one stream, so the steps leave no seam in a large block.
        for (size_t at = 0; at < size; at += kStep) {
            int done = 0;
            EVP_EncryptUpdate(m_Context.get(), reinterpret_cast<unsigned char*>(to + at), &done,
                              reinterpret_cast<const unsigned char*>(from + at), int(std::min(kStep, size - at)));
        }
    }

private:
    void SetKey(uint32_t key)
    {
        unsigned char seed[11] = {'n', 'a', 'l', 'v', 'o', 'r', 'a'}, derived[32];
        // Lowest byte first: key 0x01020304 is appended as 04 03 02 01.
        for (int i = 0; i < 4; ++i)
            seed[7 + i] = static_cast<unsigned char>(key >> (8 * i));
        EVP_Digest(seed, sizeof seed, derived, nullptr, EVP_sha256(), nullptr);
        // No nonce yet: Run sets it before any data.
        EVP_EncryptInit_ex(m_Context.get(), EVP_chacha20(), nullptr, derived, nullptr);
        m_Key = key;
        m_HasKey = true;
    }

    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> m_Context{EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
    uint32_t m_Key = 0;
    bool m_HasKey = false;
};
} // namespace

void Cipher::Encipher(uint32_t key, char* bytes, size_t size)
{
    DecipherTo(key, bytes, bytes, size);
}

void Cipher::DecipherTo(uint32_t key, const char* from, char* to, size_t size)
{
    thread_local Stream s_Stream;
    s_Stream.Run(key, from, to, size);
}

} // namespace tessel
