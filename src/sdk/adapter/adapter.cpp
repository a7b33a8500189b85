/*
 * Backs the adapter's call templates with the one native library object and the logging of failed
 * calls, and writes the SDK's log lines under a common prefix. Log, LogWarning and LogError share
 * one level filter; FullLog goes past it.
 */
#include "src/sdk/adapter/adapter.h"

#include "engine/core/log.h"
#include "engine/data/text.h"

namespace QOVA {

using tessel::LogKind;

tessel::NativeLibrary& Adapter::Library()
{
    static auto* library = new tessel::NativeLibrary("QOVATesselAdapter"); // its threads may outlive everything of ours
    return *library;
}

void Adapter::LogFailure(const char* operation)
{
    // This finds the exception only while a catch block is running, which is where Ask and Guard
    // call it.
    auto error = std::current_exception();
    QOVALog::LogError(std::string(operation) + " with unknown error = \n" + tessel::TextOf(error) + "\n" +
                      tessel::TracebackOf(error));
}

namespace {
void Write(QOVALog::Level most, LogKind kind, const std::string& message)
{
    // A line passes while the set level is not above its own.
    if (QOVALog::level <= most)
        tessel::Log::Write(kind, "QOVA : " + message);
}
} // namespace

void QOVALog::Log(const std::string& message)
{
    Write(Level::Log, LogKind::Message, message);
}
void QOVALog::LogWarning(const std::string& message)
{
    Write(Level::Warning, LogKind::Warning, message);
}
void QOVALog::LogError(const std::string& message)
{
    Write(Level::Error, LogKind::Error, message);
}

void QOVALog::FullLog(const std::string& message)
{
    constexpr size_t kSlice = 512;
    const std::u16string units = tessel::ToUtf16(message);
    // Slices are counted in UTF-16 units: 1200 units make lines of 512, 512 and 176, and an empty
    // message writes none.
    for (size_t at = 0; at < units.size(); at += kSlice)
        tessel::Log::Write(LogKind::Message, "QOVA : " + tessel::ToUtf8(std::u16string_view(units).substr(at, kSlice)));
}

} // namespace QOVA
