/*
 * Finds out whether the record behind a handle is gone, and loads the same name again into that
 * very handle, so its keepers need not exchange their pointers.
 */
#include "src/resource/renew.h"

#include "src/resource/resource_manager.h"

bool HasLostAssets(const ResRequestPtr& request)
{
    const ABInfo* replaced = request ? request->GetABInfo().get() : nullptr; // by an update: it is still there
    return request && !request->IsUpToDate() && !(replaced && !replaced->IsDisposed());
}

void Renew(const ResRequestPtr& request, LoadType loadType)
{
    if (!HasLostAssets(request))
        return;
    auto* manager = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>(); // none once the client ends
    const ResRequestPtr anew = manager ? manager->SyncLoadAsset(request->m_Name, loadType) : nullptr;
    if (!anew || anew->Obj().IsNone())
        return;
    // Arming disposes the old use and clears the object, so the object and the ready state must
    // follow it.
    if (anew->GetAssetInfo())
        request->SetAsset(anew->m_Name, loadType, anew->GetAssetInfo());
    else
        request->SetABInfo(anew->m_Name, loadType, anew->GetABInfo());
    request->SetObj(anew->Obj());
    request->SetReady();
}
