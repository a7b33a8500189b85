#include "src/net/transport/register.h"

#include "src/net/transport/net_addr_info.h"
#include "src/net/transport/net_state.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_token.h"

void BaseUtil::RegisterNetTransport()
{
    DescribeNetAddrInfo();
    DescribeNetToken();
    DescribeNetState();
    DescribeNetStatistics();
}
