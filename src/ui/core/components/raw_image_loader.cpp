#include "src/ui/core/components/raw_image_loader.h"

#include "engine/device/application.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/ui_helper.h"

using tessel::Material, tessel::RawImage;

void RawImageLoader::OnCreate()
{
    if (!FindRawImage())
        LogWrapper::LogError("RawImageLoader Failed, RawImage  = null");
    else if (m_auto_load)
        Load(m_rawimage_name);
}

RawImage* RawImageLoader::FindRawImage()
{
    if (!m_rawImage)
        m_rawImage = GetOwner()->Get<RawImage>();
    return m_rawImage.Get();
}

void RawImageLoader::LoadImage(const std::string& rawimagename)
{
    m_async_load = false;
    Load(rawimagename);
}

void RawImageLoader::AsyncLoadImage(const std::string& rawimagename, Callback onAsyncLoad)
{
    m_async_load = true;
    OnAsyncLoad = std::move(onAsyncLoad);
    Load(rawimagename);
}

void RawImageLoader::Load(std::string name)
{
    LogWrapper::LogDebug("[res] _LoadImage Patch ", name);
    if (name == m_show_image_name)
        return;
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] _LoadImage ", name);
    if (!m_show_image_name.empty())
        DestoryLastImage();
    m_rawimage_name = m_show_image_name = name;
    if (m_async_load && tessel::Application::IsPlaying()) {
        m_request = std::make_shared<ResRequest>();
        if (TaskManager* tasks = TaskManager::Instance()) // none once the client ends
            tasks->StartTask(FinishLater(this, m_request, name + ".mat"));
    } else {
        m_request = UIHelper::SyncLoadAsset(name + ".mat", LoadType::Mat);
        Finish();
    }
}

tessel::Routine RawImageLoader::FinishLater(tessel::Ref<RawImageLoader> self, ResRequestPtr request, std::string name)
{
    co_await UIHelper::AsyncLoadAsset(name, LoadType::Mat, request);
    if (!self)
        LogWrapper::LogError("RawImageLoader:OnABLoad() Failed, this == null");
    else if (self->m_request == request) // else another picture was asked for
        self->Finish();
}

void RawImageLoader::Finish()
{
    auto* material = m_request ? m_request->ObjAs<Material>() : nullptr;
    if (!material)
        return LogWrapper::LogError("[res] RawImageLoader OnABLoad error ", m_show_image_name);
    Apply(material, false);
    if (OnAsyncLoad)
        OnAsyncLoad();
}

void RawImageLoader::Apply(Material* material, bool isOwned)
{
    RawImage* image = FindRawImage();
    const bool isMaterialShown = image && m_material && image->GetMaterial() == m_material.Get();
    const bool isTextureShown = image && m_texture && image->GetTexture() == m_texture.Get();
    if (m_bNeedDestory && m_material && m_material.Get() != material) {
        if (ResourceConfig::s_LoaderLogSwitch)
            LogWrapper::LogDebug("[res] DestroyImmediate ", m_material->GetName());
        tessel::DestroyNow(m_material.Get(), true);
    }
    m_material = material;
    m_bNeedDestory = isOwned;
    if (!image) {
        if (material)
            LogWrapper::LogError("[res] RawImageLoader Failed, RawImage  = null");
        return;
    }
    if (m_only_load_image) {
        if (isMaterialShown)
            image->SetMaterial(nullptr);
        m_texture = material ? material->GetMainTexture() : nullptr;
        image->SetTexture(m_texture.Get());
        return;
    }
    image->SetMaterial(material);
    if (isTextureShown)
        image->SetTexture(nullptr);
    m_texture = nullptr;
}

void RawImageLoader::DestoryLastImage()
{
    if (tessel::Application::IsPlaying() && GlobalData::bApplicationQuit)
        return;
    Apply(nullptr, false);
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] DestoryLastImage ", m_show_image_name);
    m_show_image_name.clear();
    if (ResRequestPtr request = std::move(m_request))
        request->Dispose();
}

void RawImageLoader::SetMat(const std::string& matName, Material* mat, bool bneeddestory)
{
    m_rawimage_name = matName;
    Apply(mat, bneeddestory);
}

void RawImageLoader::SetColor(tessel::Color color)
{
    if (RawImage* image = FindRawImage())
        image->SetTint(color);
}

void DescribeRawImageLoader()
{
    using L = RawImageLoader;
    constexpr auto nothing = +[](L&) {}; // the raw image alone knows its colour: there is nothing to keep up with it
    tessel::Describe<L::ELocalTexType>("ELocalTexType").Constant("ELTT_BYName", L::ELocalTexType::ELTT_BYName);
    tessel::Describe<L, tessel::Component>("RawImageLoader")
        .Data("m_auto_load", &L::m_auto_load)
        .Data("m_type", &L::m_type)
        .Data("m_rawimage_name", &L::m_rawimage_name)
        .Data("m_async_load", &L::m_async_load)
        .Data("m_only_load_image", &L::m_only_load_image)
        .Data("OnAsyncLoad", &L::OnAsyncLoad)
        .Method("LoadImage", &L::LoadImage)
        .Method("AsyncLoadImage", &L::AsyncLoadImage, tessel::Defaults(nullptr))
        .Method("LoadImageOnly", &L::LoadImage) // what is shown follows m_only_load_image alone
        .Method("AsyncLoadImageOnly", &L::AsyncLoadImage, tessel::Defaults(nullptr))
        .Method("InitImage", &L::InitImage)
        .Method("DestoryLastImage", &L::DestoryLastImage)
        .Method("SetMat", &L::SetMat)
        .Method("SetColor", &L::SetColor)
        .Method("Refresh", nothing)
        .Method("InitEditor", nothing)
        .Method("UnInitEditor", nothing);
}
