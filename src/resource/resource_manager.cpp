#include "src/resource/resource_manager.h"

#include "src/base/stand_in.h"

bool ResourceManager::Init()
{
    StandIn::Note("ResourceManager.Init");
    return true;
}
void ResourceManager::Update(float) {}
ResRequestPtr ResourceManager::SyncLoadAsset(const std::string& name, LoadType)
{
    LogWrapper::LogError("can not find asset :" + name);
    return nullptr;
}
ResRequestPtr ResourceManager::AsyncLoadAsset(const std::string& name, LoadType type) { return SyncLoadAsset(name, type); }
tessel::Routine ResourceManager::AsyncLoadAsset(std::string name, LoadType type, ResRequestPtr)
{
    SyncLoadAsset(name, type);
    co_return;
}
bool ResourceManager::HasResource(const std::string&) { return false; }
bool ResourceManager::IsLoaded(const std::string&) { return false; }
bool ResourceManager::HasManualFile(const std::string&) { return false; }
void ResourceManager::GetNames(const std::string&, std::map<std::string, std::string>&) {}
void ResourceManager::LoadLods(tessel::LuaState&) {}
