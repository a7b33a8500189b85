/*
 * Runs the describe step of each group of messages, results and callers, one after another.
 */
#include "src/net/message/register.h"

#include "src/net/message/net_call_center.h"
#include "src/net/message/net_caller_lua.h"

void BaseUtil::RegisterNetMessage()
{
    DescribeNetMessages();
    DescribeLuaMessages();
    DescribeCallResults();
    DescribeNetCaller();
    DescribeNetCallerLua();
    DescribeNetCallCenter();
}
