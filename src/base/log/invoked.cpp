/*
 * Splits the compiler's signature text of a source location into owner and method, which Cls, Mod
 * and Stack hand out singly or as the head of a backtrace.
 */
#include "src/base/log/invoked.h"

#include <cstdlib>
#include <execinfo.h>
#include <memory>

namespace BaseUtil {

namespace {
// "static int BaseUtil::TimeHelper::RunTicks(int)" → "BaseUtil.TimeHelper" and "RunTicks"
std::pair<std::string, std::string> Parts(const std::source_location& from)
{
    std::string name = from.function_name();
    // The argument list goes first: its blanks would otherwise be taken for the one that ends the
    // return type.
    name = name.substr(0, name.find('('));
    name = name.substr(name.rfind(' ') + 1);
    // A pointer or reference return type can leave its sign on the name, as in "char *A::B".
    while (!name.empty() && (name[0] == '*' || name[0] == '&'))
        name.erase(0, 1);
    const size_t last = name.rfind("::");
    if (last == std::string::npos)
        return {"", name};
    std::string owner = name.substr(0, last);
    for (size_t at; (at = owner.find("::")) != std::string::npos;)
        owner.replace(at, 2, ".");
    return {owner, name.substr(last + 2)};
}
} // namespace

std::string Invoked::Cls(std::source_location from)
{
    return Parts(from).first;
}
std::string Invoked::Mod(std::source_location from)
{
    return Parts(from).second;
}

std::string Invoked::Stack(std::source_location from)
{
    auto [owner, method] = Parts(from);
    std::string text = owner + "." + method + " (" + from.file_name() + ":" + std::to_string(from.line()) + ")";
    void* frames[64];
    const int count = ::backtrace(frames, 64);
    // One allocated block holds the array and its strings, so a single free suffices; null on
    // failure drops the frames.
    std::unique_ptr<char*, void (*)(void*)> names(::backtrace_symbols(frames, count), std::free);
    for (int i = 2; names && i < count; ++i) // without this function and its caller, named above
        text += std::string("\n") + names.get()[i];
    return text;
}

} // namespace BaseUtil
