#include "src/ui/widgets/graphics/ui_circle_mask_loader.h"

#include "engine/core/log.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/ui_helper.h"

using tessel::Material;

void UICircleMaskLoader::Load(std::string mainTex)
{
    if (mainTex.empty())
        return LogWrapper::LogError("A name is null");
    MainTexture = mainTex;
    if (!targetImage)
        targetImage = GetOwner()->Get<tessel::RawImage>();
    if (!targetImage)
        return LogWrapper::LogError("Target image is null");
    Release();
    if (LoadAB(mainTex))
        showMainTexture = std::move(mainTex);
    else
        Release();
}

void UICircleMaskLoader::LoadImage(std::string name)
{
    if (name == showMainTexture)
        return;
    DestoryLastImage();
    Load(std::move(name));
}

void UICircleMaskLoader::DestoryLastImage()
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] DestoryLastImage by UICircleMaskLoader", MainTexture);
    MainTexture.clear();
    Release();
}

void UICircleMaskLoader::OnCreate()
{
    if (AutoLoad)
        Load(MainTexture);
}

bool UICircleMaskLoader::LoadAB(const std::string& main)
{
    main_request = UIHelper::SyncLoadAsset(main + ".mat", LoadType::Mat);
    const Material* picture = main_request ? main_request->ObjAs<Material>() : nullptr;
    if (!picture) {
        LogWrapper::LogError("UICircleMaskLoader main texture not found: " + main);
        return false;
    }
    resTemp = UIHelper::SyncLoadAsset("ui_circlr_mask_mat.mat", LoadType::Mat);
    const Material* circle = resTemp ? resTemp->ObjAs<Material>() : nullptr;
    if (!circle) {
        LogWrapper::LogError("UICircleMaskLoader ui_circlr_mask_mat.mat not found");
        return false;
    }
    if (!circle->GetShader()) {
        tessel::Log::Error("shader == null");
        return false;
    }
    m_Made = new Material(circle->GetShader());
    m_Made->SetMainTexture(picture->GetMainTexture());
    m_Made->Set("_SoftFactor", softFactor);
    targetImage->SetMaterial(m_Made.Get());
    return true;
}

void UICircleMaskLoader::Release()
{
    showMainTexture.clear();
    tessel::DestroyNow(m_Made.Get()); // before its texture goes; from now on the image has none
    for (ResRequestPtr* request : {&main_request, &resTemp})
        if (*request)
            std::exchange(*request, nullptr)->Dispose();
}

void DescribeCircleMaskLoader()
{
    using L = UICircleMaskLoader;
    tessel::Describe<L, tessel::Component>("UICircleMaskLoader")
        .Data("MainTexture", &L::MainTexture)
        .Data("targetImage", &L::targetImage)
        .Data("softFactor", &L::softFactor)
        .Data("AutoLoad", &L::AutoLoad)
        .Method("Load", &L::Load)
        .Method("LoadImage", &L::LoadImage)
        .Method("InitImage", &L::InitImage)
        .Method("DestoryLastImage", &L::DestoryLastImage);
}
