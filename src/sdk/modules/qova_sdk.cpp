#include "src/sdk/modules/qova_sdk.h"

#include "src/sdk/modules/qova_api.h"
#include "src/sdk/modules/qova_message_center.h"

namespace QOVA {

void QOVASDK::Init()
{
    if (std::exchange(initialized, true))
        return;
    QOVALog::SetLevel(QOVAAPI::IsDebug ? QOVALog::Level::Log : QOVALog::Level::Error);
    notifyTesselInit();
    QOVAMessageCenter::Instance()->Init();
    QOVAAnalytics::InitCrash();
    QOVALog::Log("QOVASDK Initialized!");
}

void QOVASDK::notifyTesselInit()
{
    Adapter::Guarded("tesselStartAdapter", "tessel_init_adapter");
}
void QOVASDK::notifyTesselShutdown()
{
    Adapter::Guarded("notifyTesselShutdown", "tessel_shutdown_adapter");
}

} // namespace QOVA
