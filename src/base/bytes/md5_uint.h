// An MD5 digest as a value of two numbers: the key of stored files. All zero stands for "no digest" and has the empty
// text.
#pragma once
#include "engine/data/digest.h"

#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

struct MD5UInt {
    MD5UInt() = default;
    MD5UInt(uint64_t low, uint64_t high) : Low(low), High(high) {}
    explicit MD5UInt(const tessel::Md5& digest) { std::memcpy(this, digest.data(), sizeof *this); } // little-endian

    tessel::Md5 Bytes() const
    {
        tessel::Md5 digest;
        std::memcpy(digest.data(), this, sizeof *this);
        return digest;
    }
    bool IsZero() const { return (Low | High) == 0; }
    std::string ToString() const { return IsZero() ? "" : tessel::Digest::Hex(Bytes()); }

    // 32 hexadecimal digits of either case, or the empty text for zero; anything else is none.
    static std::optional<MD5UInt> Parse(std::string_view text)
    {
        if (text.size() != 32 && !text.empty())
            return std::nullopt;
        static constexpr auto s_Values = [] { // of every character: the digits are random, and branches would be too
            std::array<uint8_t, 256> values;
            values.fill(0xff);
            for (int i = 0; i < 16; ++i)
                values["0123456789abcdef"[i]] = values["0123456789ABCDEF"[i]] = static_cast<uint8_t>(i);
            return values;
        }();
        tessel::Md5 digest{};
        unsigned seen = 0;
        for (size_t i = 0; i < text.size(); i += 2) {
            const unsigned high = s_Values[uint8_t(text[i])], low = s_Values[uint8_t(text[i + 1])];
            seen |= high | low;
            digest[i / 2] = static_cast<uint8_t>(high << 4 | low);
        }
        if (seen > 0xf)
            return std::nullopt;
        return MD5UInt(digest);
    }

    bool operator==(const MD5UInt&) const = default;

    uint64_t Low = 0, High = 0; // bytes 0 to 7 and 8 to 15 of the digest
};
static_assert(sizeof(MD5UInt) == sizeof(tessel::Md5));
