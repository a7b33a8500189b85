// Checksums, Base64 and AES. Any thread.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace tessel {

using Md5 = std::array<uint8_t, 16>;

// Bytes that arrive in pieces: a download is hashed while it is written.
class Md5Stream {
public:
    Md5Stream();
    void Add(std::string_view bytes);
    Md5 Finish(); // once

private:
    std::shared_ptr<void> m_Context;
};

struct Digest {
    static Md5 Md5Of(std::string_view bytes);
    static std::string Hex(const Md5& digest); // 32 lower-case digits
    static std::string Md5Hex(std::string_view bytes) { return Hex(Md5Of(bytes)); }
    static std::optional<Md5> Md5OfFile(const std::string& path); // read in pieces
    // Ed25519: the signature of 64 bytes was made with the private half of this key of 32.
    static bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);

    static uint32_t Crc32(std::string_view bytes, uint32_t before = 0);

    static std::string ToBase64(std::string_view bytes);
    static std::optional<std::string> FromBase64(std::string_view text);

    // AES-256-CBC with PKCS#7 padding; key 32 bytes, iv 16 bytes. None when the data does not fit the key.
    static std::optional<std::string> AesEncrypt(std::string_view key, std::string_view iv, std::string_view bytes);
    static std::optional<std::string> AesDecrypt(std::string_view key, std::string_view iv, std::string_view bytes);
};

} // namespace tessel
