// Lines that tell of progress at level Error, so that they are in the logs of released games too. They are no faults:
// who shows errors to a developer passes them over.
#pragma once
#include "src/base/log/log_wrapper.h"

struct ProgressLine {
    template <class... A>
    static void Log(const A&... message) // as LogWrapper::LogError
    {
        const ProgressLine writing;
        LogWrapper::LogError(message...);
    }
    static bool IsBeingWritten() { return s_Depth > 0; } // for sinks

private:
    ProgressLine() { ++s_Depth; }
    ~ProgressLine() { --s_Depth; }

    inline static thread_local int s_Depth = 0;
};
