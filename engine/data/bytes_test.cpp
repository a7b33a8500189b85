/*
 * Checks digests, Base64, AES, the stream cipher and gzip against known answers, round trips and
 * damaged input. Functions that can fail answer with an empty optional, which must stay distinct
 * from an empty text.
 */
#include "engine/data/cipher.h"
#include "engine/data/digest.h"
#include "engine/data/gzip.h"

#include <gtest/gtest.h>

#include <thread>

namespace tessel {
namespace {

TEST(Digest, KnownAnswers)
{
    EXPECT_EQ(Digest::Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Digest::Crc32("123456789"), 0xcbf43926u);
    EXPECT_EQ(Digest::ToBase64("ab"), "YWI=");
    // Lengths 0 to 4 meet every remainder by three, and so every amount of padding.
    for (std::string text : {"", "a", "ab", "abc", "abcd"})
        EXPECT_EQ(Digest::FromBase64(Digest::ToBase64(text)), text);
    EXPECT_EQ(Digest::FromBase64("YWJj\r\nZA==\n"), "abcd");
    // In turn: a character outside the alphabet, nothing but padding, padding in the middle,
    // padding left out.
    for (const char* faulty : {"YW!=", "====", "Y=I=", "YWI"})
        EXPECT_FALSE(Digest::FromBase64(faulty)) << faulty;
    const std::string key(32, 'k'), iv(16, 'i');
    auto secret = Digest::AesEncrypt(key, iv, "seventeen bytes !");
    ASSERT_TRUE(secret);
    EXPECT_EQ(Digest::AesDecrypt(key, iv, *secret), "seventeen bytes !");
    EXPECT_FALSE(Digest::AesDecrypt(key, iv, secret->substr(1)));
    EXPECT_FALSE(Digest::AesEncrypt("short", iv, "x"));
}

TEST(Cipher, IsItsOwnInverseOnEveryThread)
{
    const std::string plain(100'000, 'x');
    std::vector<std::thread> threads;
    for (uint32_t key = 1; key <= 4; ++key)
        threads.emplace_back([&plain, key] {
            std::string bytes = plain;
            Cipher::Encipher(key, bytes.data(), bytes.size());
            EXPECT_NE(bytes, plain);
            std::string copy(bytes.size(), '\0');
            // Same key, same thread: this fails if the second call carries on the stream where the
            // first one stopped.
            Cipher::DecipherTo(key, bytes.data(), copy.data(), bytes.size());
            EXPECT_EQ(copy, plain);
            Cipher::Decipher(key + 1, bytes.data(), bytes.size());
            EXPECT_NE(bytes, plain);
        });
    // The threads borrow `plain`, so they must end before it does.
    for (auto& thread : threads)
        thread.join();
}

TEST(Gzip, RefusesDamageAndBombs)
{
    const std::string zeros(5'000'000, '\0');
    const std::string packed = Gzip::Pack(zeros);
    EXPECT_LT(packed.size(), 10'000u);
    EXPECT_EQ(Gzip::Unpack(packed, zeros.size()), zeros);
    // The limit is the unpacked size: exactly 5,000,000 passes, one byte less refuses the whole.
    EXPECT_FALSE(Gzip::Unpack(packed, zeros.size() - 1));
    EXPECT_FALSE(Gzip::Unpack(packed.substr(0, packed.size() / 2), zeros.size()));
    EXPECT_FALSE(Gzip::Unpack("no gzip at all", 1000));
    // Empty data fits a limit of 0 and is a result, not a failure.
    EXPECT_EQ(Gzip::Unpack(Gzip::Pack(""), 0), "");
}

} // namespace
} // namespace tessel
