/*
 * Gives a handle the bytes of a whole file, read anew for each request. The path comes from the
 * resource manager, which also reads the bytes itself when GetFilePath reports a stream.
 */
#include "src/resource/raw_file_loader.h"

#include "engine/data/files.h"
#include "src/base/log_wrapper.h"
#include "src/resource/i_can_load_resource.h"

namespace {

tessel::Value ReadWhole(const std::string& path)
{
    std::string reason;
    auto bytes = tessel::Files::Read(path, &reason);
    if (bytes)
        return std::move(*bytes);
    LogWrapper::LogError("LoadMem error " + reason);
    // None stands for a failed read; LoadMem delivers it all the same.
    return nullptr;
}

} // namespace

tessel::Value RawFileLoader::GetAsset(AssetInfo& asset)
{
    return ReadWhole(asset.m_ResourceMgr.GetResourcePath(asset.m_Name));
}

void RawFileLoader::LoadMem(ABInfo& ab, ResRequest& request)
{
    bool isStream = false;
    const std::string path = ab.m_ResourceMgr.GetFilePath(request.m_Name, isStream, false);
    if (!isStream)
        request.Deliver(ReadWhole(path));
    else if (auto bytes = ab.m_ResourceMgr.ReadAsset(ab.m_ResourceMgr.GetFileName(request.m_Name)))
        request.Deliver(std::move(*bytes));
}
