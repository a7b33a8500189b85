/*
 * Loads a picture's material by name, takes its texture, and shows it on the raw image through a
 * new material made with the circle's shader. Load does this whenever it is called, LoadImage only
 * if the name is not shown already, and both end in LoadAB. Release undoes a whole load or half of
 * one. The name shown is set after success alone, so it tells what is really on the image.
 */
#include "src/ui/widgets/graphics/ui_circle_mask_loader.h"

#include "engine/core/log.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/resource_config.h"

using tessel::Material;

// The name comes by value because OnCreate passes m_ShownBySource, which Release clears before
// LoadAB reads the name.
void UICircleMaskLoader::Load(std::string mainTex)
{
    // Refused before anything changes, so the present picture stays.
    if (mainTex.empty())
        return LogWrapper::LogError("A name is null");
    MainTexture = mainTex;
    if (!targetImage)
        targetImage = GetOwner()->Get<tessel::RawImage>();
    if (!targetImage)
        return LogWrapper::LogError("Target image is null");
    // Also drops the name a clone took from its source, so that OnCreate does not load it over
    // this one.
    Release();
    if (LoadAB(mainTex))
        showMainTexture = std::move(mainTex);
    else
        Release();
}

void UICircleMaskLoader::LoadImage(std::string name)
{
    // After a failed load the shown name is empty, so the same name is tried again.
    if (name == showMainTexture && !m_Picture.IsLost())
        return;
    // This clears MainTexture, the very field InitImage passes in; the copy in the parameter
    // outlives it.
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
    // AutoLoad goes first: a clone with it set loads MainTexture and not what its source showed.
    if (AutoLoad)
        Load(MainTexture);
    else if (!m_ShownBySource.empty())
        Load(m_ShownBySource);
}

void UICircleMaskLoader::OnCloned(tessel::Component& copy, tessel::CopyMap&) const
{
    // A source that is itself a clone and not yet created shows nothing, so it hands on the name
    // it still waits to load.
    static_cast<UICircleMaskLoader&>(copy).m_ShownBySource =
        showMainTexture.empty() ? m_ShownBySource : showMainTexture;
}

// Needs targetImage set, as Load has seen to. On false, what was loaded so far is left for the
// caller to release.
bool UICircleMaskLoader::LoadAB(const std::string& main)
{
    if (!m_Picture.Load(main)) {
        LogWrapper::LogError("UICircleMaskLoader main texture not found: " + main);
        return false;
    }
    if (!m_Circle.Load("ui_circlr_mask_mat")) {
        LogWrapper::LogError("UICircleMaskLoader ui_circlr_mask_mat.mat not found");
        return false;
    }
    tessel::Shader* shader = m_Circle.GetMaterial()->GetShader();
    if (!shader) {
        tessel::Log::Error("shader == null");
        return false;
    }
    // The loaded circle material lends its shader alone: texture and softness go into a new one,
    // so loaders with different pictures do not write over each other.
    m_Made = new Material(shader);
    m_Made->SetMainTexture(m_Picture.GetTexture());
    m_Made->Set("_SoftFactor", softFactor);
    targetImage->SetMaterial(m_Made.Get());
    return true;
}

void UICircleMaskLoader::Release()
{
    showMainTexture.clear();
    m_ShownBySource.clear();
    tessel::DestroyNow(m_Made.Get()); // before its texture goes; from now on the image has none
    m_Picture.Release();
    m_Circle.Release();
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
