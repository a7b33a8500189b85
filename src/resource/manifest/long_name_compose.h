// The key of one stored file: its name and the digest of its bytes. Disk and server have the file under its long name,
// "<32 digits>@<name>".
#pragma once
#include "src/base/bytes/md5_uint.h"

#include <functional>

// Borrows its name, as a string_view does.
struct LongNameCompose {
    static constexpr char LONG_NAME_FLAG = '@';

    // Split at the first "@"; without one the whole text is the name, without a digest. None when the digest is bad.
    static std::optional<LongNameCompose> MakeFromString(std::string_view longName)
    {
        const size_t flag = longName.find(LONG_NAME_FLAG);
        if (flag == longName.npos)
            return LongNameCompose{longName, {}};
        auto digest = ::MD5UInt::Parse(longName.substr(0, flag));
        return digest ? std::optional(LongNameCompose{longName.substr(flag + 1), *digest}) : std::nullopt;
    }

    std::string ToString() const // the name alone when there is no digest
    {
        return MD5UInt.IsZero() ? std::string(Name) : MD5UInt.ToString() + LONG_NAME_FLAG + std::string(Name);
    }
    bool operator==(const LongNameCompose&) const = default;

    std::string_view Name;
    ::MD5UInt MD5UInt;
};

template <>
struct std::hash<LongNameCompose> {
    size_t operator()(const LongNameCompose& key) const
    {
        return key.MD5UInt.IsZero() ? std::hash<std::string_view>()(key.Name)
                                    : key.MD5UInt.Low; // digests are random already
    }
};
