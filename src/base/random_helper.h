// Random numbers for anybody, on any thread: each has a generator of its own.
#pragma once
#include <cstdint>
#include <random>

namespace BaseUtil {

struct RandomHelper {
    static int32_t RandomNumber(int32_t lower, int32_t upper) // lower ≤ n < upper; lower when nothing lies between
    {
        return upper <= lower ? lower : std::uniform_int_distribution<int32_t>(lower, upper - 1)(Generator());
    }
    static uint64_t RandUInt64() { return Generator()(); }
    static int64_t RandInt64() { return int64_t(RandUInt64()); }

private:
    static std::mt19937_64& Generator()
    {
        thread_local std::mt19937_64 s_Generator{uint64_t(std::random_device()()) << 32 | std::random_device()()};
        return s_Generator;
    }
};

} // namespace BaseUtil
