#include "src/net/message/net_center.h"

#include "src/base/stand_in.h"

void NetCenter::Init()
{
    StandIn::Note("NetCenter.Init");
}
void NetCenter::Update(const BaseUtil::tick_t&) {}
