#include "src/luahost/require_all_pre_loader.h"

#include "engine/assets/package_reader.h"
#include "engine/data/files.h"
#include "src/resource/resource_manager.h"

#include <chrono>
#include <system_error>

RequireAllPreLoader::RequireAllPreLoader(const std::vector<std::string>& files)
{
    if (!s_OpenPreLoad || s_Current) // a module may call "requireall" itself
        return;
    m_Metas = std::vector<MyLuaByteMeta>(files.size());
    for (size_t i = 0; i < files.size(); ++i) {
        m_Metas[i].file = files[i];
        Locate(m_Metas[i]);
        m_Name2Index[files[i].substr(0, files[i].rfind('.'))] = i;
    }
    try {
        while (m_Threads.size() < c_ThreadCnt)
            m_Threads.emplace_back([this] { FillInLuaByteMap(); });
    } catch (const std::system_error& error) { // fewer will do, and without any the searcher reads by itself
        LogWrapper::LogWarning(error.what());
    }
    if (!m_Threads.empty())
        s_Current = this;
}

RequireAllPreLoader::~RequireAllPreLoader()
{
    m_IsNeedToStop = true;
    m_Threads.clear();
    if (s_Current == this)
        s_Current = nullptr;
}

void RequireAllPreLoader::Locate(MyLuaByteMeta& meta) const
{
    auto* manager = ResourceManager::Instance();
    meta.seal = LuaScriptLoader::SealOf(meta.file);
    if (manager->GetABPath(meta.file).empty()) {
        meta.luaPath = manager->GetResourcePath(meta.file);
        return;
    }
    meta.luaPath = manager->GetFilePath(meta.file, meta.isStream, false);
    if (meta.isStream)
        meta.luaPath = manager->GetFileName(meta.file);
}

void RequireAllPreLoader::FillInLuaByteMap()
{
    for (size_t i; !m_IsNeedToStop && (i = m_Index++) < m_Metas.size();) {
        MyLuaByteMeta& meta = m_Metas[i];
        try {
            meta.luaBuffer = Read(meta);
        } catch (const std::exception& error) {
            LogWrapper::LogError(error.what());
        }
        meta.processEnd.store(true, std::memory_order_release);
        {
            std::lock_guard lock(m_Lock);
        } // whoever waits has either seen the flag or will hear this
        m_CanSeekData.notify_one();
    }
}

std::optional<std::string> RequireAllPreLoader::Read(const MyLuaByteMeta& meta)
{
    std::optional<std::string> bytes;
    if (meta.isStream) {
        if (tessel::PackageReader::HasAsset(meta.luaPath))
            bytes = ResourceManager::Instance()->ReadAsset(meta.luaPath);
        else
            LogWrapper::LogWarning("[AppConfig] file is not exist,configName=", meta.file, ",fileName=", meta.luaPath);
    } else if (tessel::Files::Exists(meta.luaPath)) {
        std::string reason;
        if (!(bytes = tessel::Files::Read(meta.luaPath, &reason)))
            LogWrapper::LogError(reason);
    }
    return bytes && LuaScriptLoader::Open(meta.file, meta.seal, *bytes) ? std::move(bytes) : std::nullopt;
}

std::optional<std::string> RequireAllPreLoader::GetLuaBuffer(const std::string& module)
{
    return s_Current ? s_Current->Take(module) : std::nullopt;
}

std::optional<std::string> RequireAllPreLoader::Take(const std::string& module)
{
    auto found = m_Name2Index.find(module);
    if (found == m_Name2Index.end())
        return std::nullopt;
    MyLuaByteMeta& meta = m_Metas[found->second];
    auto isThere = [&] { return meta.processEnd.load(std::memory_order_acquire); };
    if (!isThere()) {
        // Required from inside another module: to wait could be to wait for what comes much later.
        if (module != m_CurrRequireLua)
            return std::nullopt;
        std::unique_lock lock(m_Lock);
        while (!isThere())
            if (m_CanSeekData.wait_for(lock, std::chrono::seconds(1)) == std::cv_status::timeout && !isThere()) {
                LogWrapper::LogError("wait timeout: " + module);
                return std::nullopt;
            }
    }
    m_CurrRequireLua.clear();
    s_Served += meta.luaBuffer.has_value();
    return std::exchange(meta.luaBuffer, std::nullopt);
}
