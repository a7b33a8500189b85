// The log lines of the data reports; any thread.
#pragma once
#include "engine/core/log.h"

#include <atomic>

namespace RVQ {

enum class TLogPriority : int32_t { Debug, Info, Warning, Error, None };

struct TLog {
    static void TDebug(const std::string& message) { Write(TLogPriority::Debug, tessel::LogKind::Message, message); }
    static void TInfo(const std::string& message) { Write(TLogPriority::Info, tessel::LogKind::Message, message); }
    static void TWarning(const std::string& message)
    {
        Write(TLogPriority::Warning, tessel::LogKind::Warning, message);
    }
    static void TError(const std::string& message) { Write(TLogPriority::Error, tessel::LogKind::Error, message); }
    static void TException(const std::exception& error)
    {
        Write(TLogPriority::Error, tessel::LogKind::Exception, error.what());
    }

    inline static std::atomic<TLogPriority> Level{TLogPriority::Debug};

private:
    static void Write(TLogPriority priority, tessel::LogKind kind, const std::string& message)
    {
        if (Level <= priority)
            tessel::Log::Write(kind, message);
    }
};

} // namespace RVQ
