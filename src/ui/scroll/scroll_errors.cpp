#include "src/ui/scroll/scroll_errors.h"

void LogCurrentError(const tessel::Component& view, const std::string& where)
{
    const std::exception_ptr error = std::current_exception();
    tessel::Log::Write(tessel::LogKind::Exception, TitleOf(view) + ": " + where + " failed: " + tessel::TextOf(error),
                       tessel::TracebackOf(error));
}
