/*
 * Starts and stops the adapter and connects the message center to it. Init may follow a shutdown,
 * so isRunning guards each run, while initialized marks the first start for good.
 */
#include "src/sdk/modules/qova_sdk.h"

#include "src/sdk/modules/qova_api.h"
#include "src/sdk/modules/qova_message_center.h"

namespace QOVA {

void QOVASDK::Init()
{
    // The exchange tests and sets in one step, so of two calls at the same time only one goes on.
    if (isRunning.exchange(true))
        return;
    // The exchange returns the old value: false at the first start, which makes isFirst true, and
    // true after a shutdown and restart, so InitCrash is not repeated.
    const bool isFirst = !std::exchange(initialized, true);
    QOVALog::SetLevel(isDebug() ? QOVALog::Level::Log : QOVALog::Level::Error);
    notifyTesselInit();
    QOVAMessageCenter::Instance()->Init();
    if (isFirst) // the crash channels go on when the adapter is shut down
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
    // Cleared after the adapter's shutdown call, so an Init that comes during that call returns
    // without doing anything.
    isRunning = false;
}

bool QOVASDK::isDebug()
{
    return QOVAAPI::IsDebug;
}

void QOVASDK::notifyTesselRestart()
{
    QOVALog::Log("tesselRestartAdapter");
    QOVALog::LogWarning("function not support");
}

void QOVASDK::SetDefaultUserStorage(const Text&)
{
    if (!initialized)
        QOVALog::LogWarning("function not support");
}

} // namespace QOVA
