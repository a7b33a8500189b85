/*
 * Names the call results from one table and writes a call as a line for the log. NameOf and the
 * constants for scripts both read kNames, so an entry added there reaches both.
 */
#include "src/net/message/net_call_info.h"

#include "engine/data/text.h"

namespace BaseUtil {

namespace {
constexpr std::pair<CallResultType, const char*> kNames[] = {
    {CallResultType::Normal, "Normal"},
    {CallResultType::ConnectFailed, "ConnectFailed"},
    {CallResultType::ConnectClosed, "ConnectClosed"},
    {CallResultType::CallTimeout, "CallTimeout"},
    {CallResultType::CallReset, "CallReset"},
    {CallResultType::CallWithoutTask, "CallWithoutTask"},
    {CallResultType::InvalidMessage, "InvalidMessage"},
    {CallResultType::CreateMessageFailed, "CreateMessageFailed"},
    {CallResultType::EncodeMessageFailed, "EncodeMessageFailed"},
    {CallResultType::DecodeMessageFailed, "DecodeMessageFailed"},
    {CallResultType::OtherErr, "OtherErr"},
};
}

std::string_view NameOf(CallResultType result)
{
    for (const auto& [value, name] : kNames)
        if (value == result)
            return name;
    // A value that has no entry in kNames gives an empty text, not an error.
    return "";
}

std::string NetCallInfo::ToString() const
{
    // RepMsg is empty until a reply is there, so that part is left out then.
    const std::string reply = RepMsg ? ", rep msg " + RepMsg->ToString() : "";
    return tessel::Format("{0}, id {1}, sync {2}, timeout {3}, busy {4}, call result {5}{6}", Pack->ToString(), Id,
                          Sync, Timeout, Busy, NameOf(CallRes), reply);
}

void DescribeCallResults()
{
    auto type = tessel::Describe<CallResultType>("CallResultType");
    // Scripts see the very names that the log shows; renaming an entry changes both.
    for (const auto& [value, name] : kNames)
        type.Constant(name, value);
}

} // namespace BaseUtil
