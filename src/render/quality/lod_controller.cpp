/*
 * Each created controller is offered to LODManager, and each destroyed one is taken off its list.
 */
#include "src/render/quality/lod_controller.h"

#include "src/render/quality/lod_manager.h"

void LODController::OnCreate()
{
    LODManager::Regist(this);
}

void LODController::OnDestroy()
{
    LODManager::UnRegist(this);
}

void DescribeLODController()
{
    tessel::Describe<LODController, tessel::Component>("LODController");
}
