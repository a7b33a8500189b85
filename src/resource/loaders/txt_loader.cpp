/*
 * Reads a file's bytes straight into the request, from the application package or from disk, as
 * GetFilePath decides. It all happens in LoadMem, so no later loading step is needed.
 */
#include "src/resource/loaders/txt_loader.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/loaders/i_can_load_resource.h"

bool TxtLoader::LoadMem(ABInfo& ab, const AssetBack& back)
{
    bool isStream = false;
    const std::string& name = back.m_Request->m_Name;
    if (ab.m_IsAB && name != ab.m_Name)
        tessel::Log::Once(tessel::LogKind::Warning, "\"" + name + "\" lies in \"" + ab.m_Name +
                                                        "\", which comes whole as a plain file: take LoadType.Text");
    // Sets isStream, so it has to come before the choice of reader below.
    const std::string path = ab.m_ResourceMgr.GetFilePath(name, isStream, false);
    // Stands for the package branch, which gives no reason of its own; Files::Read gets the string
    // to put its own there.
    std::string reason = "it cannot be read from the application package";
    auto bytes =
        isStream ? ab.m_ResourceMgr.ReadAsset(ab.m_ResourceMgr.GetFileName(name)) : tessel::Files::Read(path, &reason);
    if (bytes)
        back.m_Request->SetObj(std::move(*bytes));
    else
        LogWrapper::LogError("LoadMem error " + reason + " " + path);
    // True after a failure too: the request is then answered without an object, and the log holds
    // the reason.
    return true;
}
