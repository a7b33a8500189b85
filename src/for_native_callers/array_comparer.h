// Arrays as keys of hash maps: equal when all their elements are.
//
//   std::unordered_map<std::string, int, ArrayComparer<char>, ArrayComparer<char>> m;
#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <span>
#include <type_traits>

// One type serves as both the hash and the equality of a map; keys are viewed as spans, never
// copied.
template <class T>
struct ArrayComparer {
    using Array = std::span<const T>;

    static bool Equals(Array firstArray, Array secondArray)
    {
        // With both ends given, arrays of different lengths are unequal.
        return std::equal(firstArray.begin(), firstArray.end(), secondArray.begin(), secondArray.end());
    }
    static int32_t GetHashCode(Array array)
    {
        // Unsigned, so that overflow wraps round instead of being undefined.
        uint32_t h = 17;
        for (const T& element : array) {
            if constexpr (sizeof(T) == 1)
                h = h * 23 + uint8_t(element);
            else
                h = h * 23 + uint32_t(std::hash<T>()(element));
        }
        return int32_t(h);
    }

    bool operator()(Array a, Array b) const { return Equals(a, b); }
    // Going through uint32_t keeps a negative hash from being sign-extended to 64 bits.
    size_t operator()(Array array) const { return size_t(uint32_t(GetHashCode(array))); }
};
