/*
 * Decides which repeated lines reach the log. Count keeps a counter for each kind of line in the
 * Few of the current scope and returns the number to report, or 0 for silence; SoFar makes the
 * line's ending from that number.
 */
#include "src/net/transport/log_net.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"

namespace {
constexpr uint64_t kFewFaults = 10, kMostASecond = 100;
}

// Needs a scope: s_Few is used unchecked, so callers test it first.
uint64_t LogNet::Count(const void* kind, bool isFault)
{
    Few::Lines& lines = s_Few->m_Lines[kind];
    if (!isFault) {
        const int64_t second = tessel::Clock::Nanoseconds() / 1'000'000'000;
        if (std::exchange(lines.m_Second, second) != second)
            lines.m_Count = 0;
        ++lines.m_Count;
        return lines.m_Count < kMostASecond ? 1 : lines.m_Count == kMostASecond ? kMostASecond : 0;
    }
    const uint64_t count = ++lines.m_Count;
    // The smallest power of ten, from 10 up, that is not below the count. Faults 1 to 9 pass
    // plainly and the tenth passes as its own mark; for the eleventh the mark is 100, so silence
    // lasts until the hundredth.
    uint64_t mark = kFewFaults;
    while (mark < count)
        mark *= 10;
    return count < kFewFaults || count == mark ? count : 0;
}

void LogNet::CurrentException(const std::string& whose, const char* what)
{
    // Counted by the address of `what`, not its characters, hence the need for a literal. Without
    // a scope each exception is written.
    if (const uint64_t count = s_Few ? Count(what, true) : 1)
        tessel::Log::CurrentException(whose + "." + what + SoFar(count));
}

std::string LogNet::SoFar(uint64_t count)
{
    return count < kFewFaults ? "" : ", " + std::to_string(count) + " of these so far";
}
