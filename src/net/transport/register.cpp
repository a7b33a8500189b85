/*
 * Makes this folder's addresses, tokens, network state, statistics and settings known to scripts,
 * through one call for each header.
 */
#include "src/net/transport/register.h"

#include "src/net/transport/channels/net_addr_info.h"
#include "src/net/transport/connections/net_token.h"
#include "src/net/transport/net_state.h"
#include "src/net/transport/net_statistics.h"

void BaseUtil::RegisterNetTransport()
{
    DescribeNetAddrInfo();
    DescribeNetToken();
    DescribeNetState();
    DescribeNetStatistics();
}
