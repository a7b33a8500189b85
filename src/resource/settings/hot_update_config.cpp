/*
 * Holds the hot update switch, which the first question turns on if nobody has set it, and brings
 * the resource switches in line.
 */
#include "src/resource/settings/hot_update_config.h"

namespace HotUpdate {

bool HotUpdateConfig::IsEnableHotUpdate()
{
    if (!s_HadSetHotUpdateEnabled)
        EnableHotUpdate(true);
    return s_EnableHotUpdate;
}

void HotUpdateConfig::EnableHotUpdate(bool flag)
{
    s_HadSetHotUpdateEnabled = true;
    s_EnableHotUpdate = flag;
    ResourceConfig::s_NoLoading = false;
    // Switching off leaves these two as they were.
    if (flag) {
        ResourceConfig::s_UseDevelopAB = false;
        ResourceConfig::s_PUBLIC = true;
    }
}

} // namespace HotUpdate
