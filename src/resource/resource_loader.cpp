/*
 * Hands the calls of scripts on to the one ResourceManager and keeps little of its own. Its state
 * is a listener: OnFinish adds a handler to the manager's event, the handler holds the loader
 * alive, and Dispose removes it and so ends that hold. Loaders must therefore be owned by a shared
 * pointer, as New makes them.
 */
#include "src/resource/resource_loader.h"

#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "src/resource/local_loader.h"

std::shared_ptr<ResourceLoader> ResourceLoader::New()
{
    return std::make_shared<ResourceLoader>();
}

// Removing the handler may drop the last owner of this object, so a local pointer keeps it alive
// until the method returns. The flag also stops a later OnFinish from listening again.
void ResourceLoader::Dispose()
{
    const auto keep = shared_from_this();
    m_Disposed = true;
    if (auto handler = m_Handler.lock())
        ResourceManager::Instance()->m_OnLoadedResource.Remove(ResourceManager::OnLoadResource::Handler(handler));
}

void ResourceLoader::OnLoadedResource(const ResRequestPtr& request)
{
    if (m_Func)
        m_Func(m_Table, request);
}

// The handler reads m_Func and m_Table when it fires. A further call that passes the assertion
// thus replaces both and adds no second handler.
void ResourceLoader::OnFinish(FinishFunction func, tessel::Script luaTable)
{
    LogWrapper::LogAssert(!m_Func, "Can Not OnFinish Twices");
    m_Func = std::move(func);
    m_Table = std::move(luaTable);
    if (m_Disposed || !m_Handler.expired())
        return;
    ResourceManager::OnLoadResource::Handler handler(
        [loader = shared_from_this()](const ResRequestPtr& request) { loader->OnLoadedResource(request); });
    m_Handler = handler.GetTarget();
    ResourceManager::Instance()->m_OnLoadedResource.Add(std::move(handler));
}

std::optional<std::string> ResourceLoader::GetAssetPath(const std::string& name, LoadType loadType)
{
    std::string path = ResourceManager::Instance()->LoadAsset(name, loadType, false);
    return path.empty() ? std::nullopt : std::optional(std::move(path)); // an empty text is true for scripts
}

ResRequestPtr ResourceLoader::SyncLoadAsset(const std::string& name, LoadType loadType)
{
    return ResourceManager::Instance()->SyncLoadAsset(name, loadType);
}

ResRequestPtr ResourceLoader::AsyncLoadAsset(const std::string& name, LoadType loadType)
{
    return ResourceManager::Instance()->AsyncLoadAsset(name, loadType);
}

void ResourceLoader::CacheAB(const std::string& abname)
{
    ResourceManager::Instance()->CacheAB(abname);
}
void ResourceLoader::DiposeAB(const std::string& abname)
{
    ResourceManager::Instance()->DiposeAB(abname);
}

// Needs the shader bundle to be pinned already, by PinShaders or CacheAB, or LoadABAsset returns
// null. The cast lets null through, so one test covers a missing asset and one of another kind.
void ResourceLoader::WarmUpShader()
{
    constexpr const char* kShaders = "Assets/Shader/Actor/CoreGameShaderCollection.shadervariants";
    tessel::Asset* asset = ResourceManager::Instance()->LoadABAsset(ResourceConfig::s_ShaderABName, kShaders);
    auto* shaders = dynamic_cast<tessel::ShaderSet*>(asset);
    if (!shaders)
        return LogWrapper::LogError("WarmUpShader not find");
    shaders->WarmUp();
    LogWrapper::LogInfo("[Shader] warmup");
}

bool ResourceLoader::HasResource(const std::string& name)
{
    return ResourceManager::Instance()->HasResource(name);
}

// With s_UseLuaBytes "main" becomes "main.luac", otherwise "main.lua". The manual folder is asked
// before the manifests.
bool ResourceLoader::HasLua(const std::string& name)
{
    const std::string file = name + (ResourceConfig::s_UseLuaBytes ? ".luac" : ".lua");
    return ResourceManager::Instance()->HasManualFile(file) || HasResource(file);
}

void ResourceLoader::SetSyncLoadNum(uint32_t num)
{
    LocalLoader::Instance()->m_SyncLoadNum = num;
}

// Without s_Parent the new object simply stays without a parent.
tessel::Transform* CacheHelper::GetRoot()
{
    auto* object = new tessel::SceneObject("Cache");
    if (s_Parent)
        object->GetTransform()->SetParent(s_Parent.Get(), false);
    return object->GetTransform();
}
