/*
 * Puts a new blur material on the raw image for each material handed to Apply, which lends it only
 * the main texture; blurSize is read at that moment. Load starts a fetch only for a name that
 * IsNew accepts. m_showColor follows the tint of the raw image: SetColor writes both, Refresh
 * reads the tint back, and InitEditor has changes of the vertices call Refresh.
 */
#include "src/effects/blur/ui_ext_mission_blur_loader.h"

#include "engine/assets/passing_assets.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/resource/resource_manager.h"

using namespace tessel;

void UIExtMissionBlurLoader::Load(std::string name)
{
    if (!IsNew(name))
        return;
    Fetch(std::move(name));
    if (Alive()) // the callback of a picture that was there at once may have ended it
        Refresh();
}

void UIExtMissionBlurLoader::Apply(Material* material, bool isOwned)
{
    RawImage* image = FindRawImage();
    if (!image)
        return LogWrapper::LogError("[res] UIExtMissionBlurLoader Failed, RawImage  = null");
    auto* blurred = PassingAssets::Add(new Material(GraphicUtli::Find("K4V/UI/BlurImage")));
    blurred->SetMainTexture(material ? material->GetMainTexture() : nullptr);
    blurred->Set("_BlurSize", blurSize);
    // Has to come before the new material is set: until then GetMaterial gives the previous one,
    // and the flag still holds what the previous call was told about ownership.
    if (m_bNeedDestory && image->GetMaterial())
        DestroyOwned(*image->GetMaterial());
    image->SetMaterial(blurred);
    m_bNeedDestory = isOwned;
}

void UIExtMissionBlurLoader::SetColor(Color color)
{
    m_showColor = color;
    if (RawImage* image = FindRawImage())
        image->SetTint(color);
}

void UIExtMissionBlurLoader::Refresh()
{
    if (const RawImage* image = FindRawImage())
        m_showColor = image->GetTint();
}

void UIExtMissionBlurLoader::InitEditor()
{
    // Taking the handler off first keeps it on the list only once, however often InitEditor is
    // called.
    UnInitEditor();
    if (RawImage* image = FindRawImage())
        image->m_OnVerticesDirty.Add({this, &UIExtMissionBlurLoader::Refresh});
}

void UIExtMissionBlurLoader::UnInitEditor()
{
    if (RawImage* image = FindRawImage())
        image->m_OnVerticesDirty.Remove({this, &UIExtMissionBlurLoader::Refresh});
}

void UIExtMissionBlurLoader::OnDestroy()
{
    UnInitEditor();
    // The raw image may have ended just before, and with the client's end the shaders have: neither is an error.
    if (FindRawImage() && ResourceManager::HasInstance())
        DestoryLastImage();
    else
        m_Picture.Release();
}

void DescribeUIExtMissionBlurLoader()
{
    using L = UIExtMissionBlurLoader;
    Describe<L, ARawImageLoader>("UIExtMissionBlurLoader")
        .Data("blurSize", &L::blurSize)
        .Property("m_showColor", &L::ShownColor)
        .Method("SetColor", &L::SetColor)
        .Method("Refresh", &L::Refresh)
        .Method("InitEditor", &L::InitEditor)
        .Method("UnInitEditor", &L::UnInitEditor);
}
