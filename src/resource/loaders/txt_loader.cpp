#include "src/resource/loaders/txt_loader.h"

#include "engine/data/files.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/loaders/i_can_load_resource.h"

void TxtLoader::LoadMem(ABInfo& ab, ResRequest& request)
{
    bool isStream = false;
    const std::string path = ab.m_ResourceMgr.GetFilePath(request.m_Name, isStream, false);
    std::string reason = "it is not in the application package";
    auto bytes = isStream ? ab.m_ResourceMgr.ReadAsset(ab.m_ResourceMgr.GetFileName(request.m_Name))
                          : tessel::Files::Read(path, &reason);
    if (bytes)
        request.SetObj(std::move(*bytes));
    else
        LogWrapper::LogError("LoadMem error " + reason + " " + path);
}
