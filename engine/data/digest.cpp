/*
 * Hashes, checks, encodes and encrypts bytes through OpenSSL and zlib. MD5 of a text, a file or a
 * stream runs through one incremental context: bytes go in by order, and the digest is taken at
 * the end. The other functions keep nothing between calls. Their OpenSSL objects sit in smart
 * pointers, so an early return releases them too.
 */
#include "engine/data/digest.h"

#include <algorithm>
#include <cstdio>
#include <openssl/evp.h>
#include <zlib.h>

namespace tessel {

// The deleter is given here, where the real type is known, so the header needs no OpenSSL. Copies
// of a stream share one context: bytes added through one count for the other.
Md5Stream::Md5Stream() : m_Context(EVP_MD_CTX_new(), [](void* c) { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(c)); })
{
    EVP_DigestInit_ex(static_cast<EVP_MD_CTX*>(m_Context.get()), EVP_md5(), nullptr);
}

void Md5Stream::Add(std::string_view bytes)
{
    EVP_DigestUpdate(static_cast<EVP_MD_CTX*>(m_Context.get()), bytes.data(), bytes.size());
}

Md5 Md5Stream::Finish()
{
    Md5 digest{};
    EVP_DigestFinal_ex(static_cast<EVP_MD_CTX*>(m_Context.get()), digest.data(), nullptr);
    return digest;
}

Md5 Digest::Md5Of(std::string_view bytes)
{
    Md5Stream stream;
    stream.Add(bytes);
    return stream.Finish();
}

std::string Digest::Hex(const Md5& digest)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (uint8_t byte : digest)
        text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

std::optional<Md5> Digest::Md5OfFile(const std::string& path)
{
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rbe"), std::fclose);
    if (!file)
        return std::nullopt;
    Md5Stream stream;
    auto buffer = std::make_unique<char[]>(1 << 16);
    // fread gives 0 both at the end and after an error, so ferror below decides whether the digest
    // covers the whole file.
    while (size_t got = std::fread(buffer.get(), 1, 1 << 16, file.get()))
        stream.Add({buffer.get(), got});
    return std::ferror(file.get()) ? std::nullopt : std::optional(stream.Finish());
}

bool Digest::IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature)
{
    auto in = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, in(publicKey), publicKey.size()), EVP_PKEY_free);
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Ed25519 takes no separate digest and needs all bytes in one call. Failure may be 0 or
    // negative, hence the comparison with 1. A key of the wrong length is null and ends here as
    // false.
    return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), in(signature), signature.size(), in(bytes), bytes.size()) == 1;
}

uint32_t Digest::Crc32(std::string_view bytes, uint32_t before)
{
    // Passing an earlier result continues it: "b" started with the sum of "a" gives the sum of
    // "ab".
    return static_cast<uint32_t>(::crc32_z(before, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()));
}

std::string Digest::ToBase64(std::string_view bytes)
{
    // Each started group of three bytes takes four characters, and EVP_EncodeBlock adds a zero
    // byte: 4 bytes need 2 * 4 + 1 = 9. The resize drops the zero.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size())));
    return text;
}

std::optional<std::string> Digest::FromBase64(std::string_view text)
{
    std::string whole(text); // Android's encoder breaks lines, and ends a short text with a break, too
    std::erase_if(whole, [](char c) { return c == '\n' || c == '\r'; });
    text = whole;
    if (text.empty())
        return "";
    const size_t digits = text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/");
    const std::string_view end = text.substr(std::min(digits, text.size()));
    // In "QQ==" the digits end at 2 and the rest is "==". Anything else behind the digits is
    // refused before OpenSSL sees it.
    if (text.size() % 4 || !(end.empty() || end == "=" || end == "=="))
        return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                               reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    if (size < 0)
        return std::nullopt;
    // The decoder counts padding as zero bytes: "QQ==" yields 3, and cutting 2 leaves the single
    // byte "A".
    bytes.resize(size - (text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0));
    return bytes;
}

namespace {
std::optional<std::string> Aes(std::string_view key, std::string_view iv, std::string_view bytes, int encrypt)
{
    // OpenSSL gets bare pointers and reads 32 and 16 bytes from them, so shorter texts must stop
    // here.
    if (key.size() != 32 || iv.size() != 16)
        return std::nullopt;
    auto in = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // Padding adds 1 to 16 bytes: an input of 16 grows to 32.
    std::string result(bytes.size() + 16, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    int size = 0, rest = 0;
    // Final writes behind the bytes of Update. When decrypting it also checks the padding, where a
    // wrong key usually shows.
    if (!EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, in(key), in(iv), encrypt) ||
        !EVP_CipherUpdate(context.get(), out, &size, in(bytes), int(bytes.size())) ||
        !EVP_CipherFinal_ex(context.get(), out + size, &rest))
        return std::nullopt;
    result.resize(size + rest);
    return result;
}
} // namespace

std::optional<std::string> Digest::AesEncrypt(std::string_view key, std::string_view iv, std::string_view bytes)
{
    return Aes(key, iv, bytes, 1);
}

std::optional<std::string> Digest::AesDecrypt(std::string_view key, std::string_view iv, std::string_view bytes)
{
    return Aes(key, iv, bytes, 0);
}

} // namespace tessel
