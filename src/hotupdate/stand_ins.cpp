/*
 * Bodies for two managers that do no update work: most calls are just noted, and WaitFor reports
 * ready at once, whatever it is given.
 */
#include "src/base/stand_in.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/k4v_patch_manager.h"

void HotUpdateManager::WaitFor(BeforeHotUpdateAbstract*)
{
    StandIn::Note("HotUpdateManager.WaitFor");
    m_Ready = true;
}
void HotUpdateManager::Update(float) {}
void HotUpdateManager::OnApplicationPause() { StandIn::Note("HotUpdateManager.OnApplicationPause"); }
K4vPatchManager::K4vPatchManager() { StandIn::Note("K4vPatchManager"); }
