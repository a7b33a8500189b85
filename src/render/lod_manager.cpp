#include "src/app/android_platform_helper.h"
#include "src/base/log_wrapper.h"
#include "src/render/graphic_utli.h"
#include "src/render/lod_manager.h"

void LODManager::SetGraphicLevel() {} // nothing has levels yet
void LODManager::OnCreate()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    AndroidPlatformHelper::s_OnDefaultScreen = [this](int32_t w, int32_t h) {
        defualtScreenWidth = w;
        defualtScreenHeight = h;
        ResolutionChanged = true;
    };
}
void LODManager::OnDestroy()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    AndroidPlatformHelper::s_OnDefaultScreen = nullptr;
}
tessel::Shader* GraphicUtli::Find(const std::string& shaderName)
{
    tessel::Shader* shader = tessel::Shader::Find(shaderName);
    if (!shader)
        LogWrapper::LogError("[GraphicUtli] Load null shader ,try shader.find " + shaderName);
    return shader;
}
