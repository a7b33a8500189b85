/*
 * Puts a named material, or only its texture, on the raw image beside the component. Load drops
 * names already shown, takes the old picture down and calls Fetch; the arriving handle goes to
 * Finish, which applies it, holds it and calls back. SetMat bypasses the load and gives up one
 * under way. m_show_image_name decides whether a request is new, so it is emptied wherever the
 * picture fails, is removed or is replaced by a given material. Materials owned by the component
 * are destroyed in Apply, loaded ones are released through m_Picture.
 */
#include "src/ui/core/components/raw_image_loader.h"

#include "engine/device/application.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/resource_config.h"

using tessel::Material, tessel::RawImage;

void ARawImageLoader::OnCreate()
{
    if (!FindRawImage())
        LogWrapper::LogError(m_Who + " Failed, RawImage  = null");
    else if (m_auto_load)
        Load(m_rawimage_name);
}

void ARawImageLoader::OnCloned(tessel::Component& copy, tessel::CopyMap&) const
{
    auto& twin = static_cast<ARawImageLoader&>(copy);
    twin.m_Picture = m_Picture;
    twin.m_HasPicture = m_HasPicture;
    // The copy has no load under way. With the name copied, its OnCreate would take the picture
    // for shown and never ask for it.
    if (!m_Load.IsUnderWay())
        twin.m_show_image_name = m_show_image_name;
    // It asks for itself for what is on its way, and not for what has come with it.
    twin.m_auto_load = m_Load.IsUnderWay() || (m_auto_load && !m_HasPicture);
}

RawImage* ARawImageLoader::FindRawImage()
{
    if (!m_rawImage)
        m_rawImage = GetOwner()->Get<RawImage>();
    return m_rawImage.Get();
}

void ARawImageLoader::LoadImage(const std::string& rawimagename)
{
    m_async_load = false;
    Load(rawimagename);
}

void ARawImageLoader::AsyncLoadImage(const std::string& rawimagename, Callback onAsyncLoad)
{
    m_async_load = true;
    OnAsyncLoad = std::move(onAsyncLoad);
    Load(rawimagename);
}

bool ARawImageLoader::IsNew(const std::string& name) const
{
    // Lost assets make even the shown name new. While a load is under way, m_Picture says nothing
    // about the name that is coming.
    const bool isLost = !m_Load.IsUnderWay() && m_Picture.IsLost();
    if (name == m_show_image_name && !isLost)
        return false;
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] _LoadImage ", name);
    return true;
}

void ARawImageLoader::Fetch(std::string name)
{
    // Both names are set before Start, because a synchronous load reaches Finish within that call:
    // a failure empties the shown name there, and a callback may read m_rawimage_name.
    m_rawimage_name = m_show_image_name = name;
    m_Load.Start(name + ".mat", LoadType::Mat, m_async_load && tessel::Application::IsPlaying(),
                 [this](const ResRequestPtr& request, const tessel::Turn&) { Finish(request); });
}

void ARawImageLoader::Finish(const ResRequestPtr& request)
{
    auto* material = request ? request->ObjAs<Material>() : nullptr;
    if (!material) // asked for again, it is tried again
        return LogWrapper::LogError("[res] " + m_Who + " OnABLoad error ", std::exchange(m_show_image_name, ""));
    // The raw image gets the new material before Hold lets go of the previous handle, so it is not
    // left showing a released one.
    Apply(material, false);
    m_HasPicture = true;
    m_Picture.Hold(request);
    // Comes last, with the state complete, as the callback may ask for another picture or end this
    // component.
    if (OnAsyncLoad)
        OnAsyncLoad();
}

void ARawImageLoader::DestroyOwned(Material& material)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] DestroyImmediate ", material.GetName());
    tessel::DestroyNow(&material, true);
}

void ARawImageLoader::DestoryLastImage()
{
    if (tessel::Application::IsPlaying() && GlobalData::bApplicationQuit)
        return;
    // The load is given up first, so that it cannot bring a picture back. Then the raw image lets
    // go of the material, and only after that is its handle released.
    m_Load.GiveUp();
    Apply(nullptr, false);
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] DestoryLastImage ", m_show_image_name);
    m_show_image_name.clear();
    m_HasPicture = false;
    m_Picture.Release();
}

void ARawImageLoader::SetMat(const std::string& matName, Material* mat, bool bneeddestory)
{
    m_Load.GiveUp();
    m_rawimage_name = matName;
    m_auto_load = false; // in one that is still to be created
    m_show_image_name.clear();
    m_HasPicture = mat != nullptr;
    Apply(mat, bneeddestory);
    if (!mat)
        m_Picture.Release(); // else the picture before stays loaded: the material may use its texture
}

void RawImageLoader::OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const
{
    ARawImageLoader::OnCloned(copy, copies);
    auto& twin = static_cast<RawImageLoader&>(copy);
    twin.m_material = m_material;
    twin.m_texture = m_texture;
    // A loaded material is kept alive by the copy's own share in m_Picture. Only an owned one
    // needs a real copy, since the source destroys it at its end.
    if (!m_bNeedDestory || !m_material)
        return;
    twin.m_material = m_material->Copy(); // ours ends with us
    twin.m_bNeedDestory = true;
    // Swapped only if the copy's raw image still shows the source's material; one set by others
    // stays.
    if (RawImage* image = twin.FindRawImage(); image && image->GetMaterial() == m_material.Get())
        image->SetMaterial(twin.m_material.Get());
}

void RawImageLoader::OnDestroy()
{
    // Asked before DestoryLastImage, which gives up the load and would make this false.
    if (m_Load.IsUnderWay() && !GlobalData::bApplicationQuit)
        LogWrapper::LogError("RawImageLoader:OnABLoad() Failed, this == null");
    DestoryLastImage();
}

void RawImageLoader::Load(std::string name)
{
    LogWrapper::LogDebug("[res] _LoadImage Patch ", name);
    if (!IsNew(name))
        return;
    // The raw image stays empty until the new picture arrives, and also if it fails.
    if (m_HasPicture)
        DestoryLastImage();
    Fetch(std::move(name));
}

void RawImageLoader::Apply(Material* material, bool isOwned)
{
    RawImage* image = FindRawImage();
    // Both are asked before anything changes: afterwards m_material and m_texture no longer tell
    // what the loader itself had put on the raw image. Anything else found there belongs to
    // others.
    const bool isMaterialShown = image && m_material && image->GetMaterial() == m_material.Get();
    const bool isTextureShown = image && m_texture && image->GetTexture() == m_texture.Get();
    // The same material given again must survive; only its ownership is set anew below.
    if (m_bNeedDestory && m_material && m_material.Get() != material)
        DestroyOwned(*m_material);
    m_material = material;
    m_bNeedDestory = isOwned;
    if (!image) {
        if (material)
            LogWrapper::LogError("[res] RawImageLoader Failed, RawImage  = null");
        return;
    }
    if (m_only_load_image) {
        // Left over from a time when whole materials were shown. A material that is not the
        // loader's stays and shows the new texture.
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
    // Members named through L but declared in the base have the type of pointers to base members,
    // so they fit the description of ARawImageLoader.
    tessel::Describe<ARawImageLoader, tessel::Component>("ARawImageLoader")
        .Data("m_auto_load", &L::m_auto_load)
        .Data("m_type", &L::m_type)
        .Data("m_rawimage_name", &L::m_rawimage_name)
        .Data("m_async_load", &L::m_async_load)
        .Data("OnAsyncLoad", &L::OnAsyncLoad)
        .Method("LoadImage", &L::LoadImage)
        .Method("AsyncLoadImage", &L::AsyncLoadImage, tessel::Defaults(nullptr))
        .Method("InitImage", &L::InitImage)
        .Method("DestoryLastImage", &L::DestoryLastImage)
        .Method("SetMat", &L::SetMat);
    tessel::Describe<L, ARawImageLoader>("RawImageLoader")
        .Data("m_only_load_image", &L::m_only_load_image)
        .Method("LoadImageOnly", &L::LoadImage) // what is shown follows m_only_load_image alone
        .Method("AsyncLoadImageOnly", &L::AsyncLoadImage, tessel::Defaults(nullptr))
        .Method("SetColor", &L::SetColor)
        .Method("Refresh", nothing)
        .Method("InitEditor", nothing)
        .Method("UnInitEditor", nothing);
}
