/*
 * Turns picture names into a composed material on a raw image. A load checks the names, stores
 * them, finds the target, loads the pictures and only then dresses the image, so a failure on the
 * way never leaves a half-filled material. Loading by script, by AutoLoad and by a clone's
 * creation all meet in LoadStored, which works from the stored names. The pictures stay in the
 * loader's members, while the material goes to the image.
 */
#include "src/effects/blur/composite_image_loaders.h"

#include "engine/assets/passing_assets.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/resource/settings/resource_config.h"

using namespace tessel;

namespace {

// An empty string is what counts as null here. One line is logged however many names are empty.
bool AreNamed(std::initializer_list<std::string_view> names)
{
    const bool areNamed = std::ranges::none_of(names, &std::string_view::empty);
    if (!areNamed)
        LogWrapper::LogError("A name is null");
    return areNamed;
}

// Reports on the Load that was called just before: a picture without a material counts as missing.
bool IsFound(const NamedPicture& picture, const std::string& role, const std::string& name)
{
    if (!picture.GetMaterial())
        LogWrapper::LogError("MultiplyRawImage " + role + " texture not found: " + name);
    return picture.GetMaterial() != nullptr;
}

} // namespace

void ACompositeImageLoader::OnCreate()
{
    // The exchange clears the mark, so a clone loads anew once. Joined with AutoLoad below, a
    // clone that has both still loads a single time.
    const bool loadsAnew = std::exchange(m_LoadsAnew, false) && !MainTexture.empty(); // a script may have taken it off
    if (loadsAnew || AutoLoad)
        LoadStored();
}

void ACompositeImageLoader::OnCloned(Component& copy, CopyMap&) const
{
    // The mark is passed on as well as the picture, because a clone that has not been created yet
    // holds no picture, and a clone of it would otherwise come up without one.
    static_cast<ACompositeImageLoader&>(copy).m_LoadsAnew = m_LoadsAnew || m_Main.GetMaterial();
}

RawImage* ACompositeImageLoader::FindTarget()
{
    if (!targetImage)
        targetImage = GetOwner()->Get<RawImage>();
    return targetImage.Get();
}

// Besides testing, this fills targetImage, which Dress and DressShadow then use without a check.
bool ACompositeImageLoader::NeedTarget()
{
    if (!FindTarget())
        LogWrapper::LogError("Target image is null");
    return static_cast<bool>(targetImage);
}

// Needs a target. The material is read back from the image, so the values that callers set go to
// the one it holds.
Material& ACompositeImageLoader::Dress(const char* shaderName)
{
    targetImage->SetMaterial(PassingAssets::Add(new Material(GraphicUtli::Find(shaderName))));
    return *targetImage->GetMaterial();
}

// The name comes by value because LoadStored passes MainTexture itself, which is then moved into
// from the copy. It is stored before the target is sought, so it stays even when the load fails.
void BlurColorLightLoader::Load(std::string _mainTex)
{
    if (!AreNamed({_mainTex}))
        return;
    MainTexture = std::move(_mainTex);
    if (!NeedTarget())
        return;
    m_Main.Load(MainTexture);
    if (IsFound(m_Main, "main", MainTexture))
        Dress("K4V/UI/BlurColorLight").SetMainTexture(m_Main.GetTexture());
}

// Both checks run before the result is formed, so one call can log two lines: with 'x' and 'y'
// both missing, main comes first, then overlay. A plain && of the two calls would stop at the
// first.
bool ALayeredImageLoader::LoadBoth(const std::string& second)
{
    m_Main.Load(MainTexture);
    m_Second.Load(second);
    const bool hasMain = IsFound(m_Main, "main", MainTexture);
    return IsFound(m_Second, "overlay", second) && hasMain;
}

// Call it after the main picture is loaded and the target is known. The shadow takes the target's
// actual size and scale, and its position plus the offset: a target of 30 by 20 at (5, 5) with
// offset (2, -3) gives 30 by 20 at (7, 2).
void ALayeredImageLoader::DressShadow()
{
    if (!shadowImage)
        return;
    shadowImage->SetMaterial(PassingAssets::Add(new Material(GraphicUtli::Find("K4V/UI/Alpha"))));
    shadowImage->GetMaterial()->SetMainTexture(m_Main.GetTexture());
    UiTransform *shadow = shadowImage->GetRect(), *target = targetImage->GetRect();
    // The shadow has its picture by now; without both transforms it just keeps its own place and
    // size.
    if (!shadow || !target)
        return;
    const Rect rect = target->GetLocalRect();
    shadow->SetSize(0, rect.width);
    shadow->SetSize(1, rect.height);
    shadow->SetLocalScale(target->GetLocalScale());
    shadow->SetAnchoredPosition(target->GetAnchoredPosition() + shadowOffset);
}

// Only the main name is forgotten. The overlay and blur names stay, so a later load by one name
// can use them again. While the application quits, nothing is released or cleared.
void AMultiplyImageLoader::DestoryLastImage()
{
    if (GlobalData::bApplicationQuit)
        return;
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] DestoryLastImage by MultiplyImageLoader", MainTexture);
    MainTexture.clear();
    for (NamedPicture* picture : {&m_Main, &m_Second, &m_Blur})
        picture->Release();
}

Material& AMultiplyImageLoader::DressMultiplied(const char* shaderName)
{
    Material& material = Dress(shaderName);
    material.SetKeywords({"K4V_UI_MULTIPLY", "K4V_UI_MASKCLIP"});
    DressShadow();
    return material;
}

void MultiplyImageLoader::OnCreate()
{
    // Read before the base call, which may load both pictures and so reset m_IsNormal; the overlay
    // is then taken away again from the new material.
    const bool isNormal = m_IsNormal;
    AMultiplyImageLoader::OnCreate();
    if (isNormal)
        SetAsNormal();
}

void MultiplyImageLoader::OnCloned(Component& copy, CopyMap& copies) const
{
    AMultiplyImageLoader::OnCloned(copy, copies);
    static_cast<MultiplyImageLoader&>(copy).m_IsNormal = m_IsNormal;
}

void MultiplyImageLoader::Load(std::string _mainTex, std::string _overlayTex)
{
    if (!AreNamed({_mainTex, _overlayTex}))
        return;
    MainTexture = std::move(_mainTex);
    OverlayTexture = std::move(_overlayTex);
    if (!NeedTarget())
        return;
    if (LoadBoth(OverlayTexture)) {
        Material& material = DressMultiplied("K4V/UI/Advanced");
        material.SetMainTexture(m_Main.GetTexture());
        material.Set("_Layer0Tex", m_Main.GetTexture());
        material.Set("_Layer1Tex", m_Second.GetTexture());
        m_IsNormal = false;
    }
    // Noted even when a picture was missing, but not when a name was empty or there was no target.
    showMainTexture = MainTexture;
}

// Compares with showMainTexture, since DestoryLastImage empties MainTexture but leaves this one.
// As _name is a copy, that clearing cannot empty it either.
void MultiplyImageLoader::Load(std::string _name)
{
    if (_name == showMainTexture && !m_Main.IsLost())
        return;
    DestoryLastImage();
    MainTexture = std::move(_name);
    LoadStored();
}

// The flag is set even without a material, so a call before OnCreate still counts. The next load
// that finds both pictures resets it.
void MultiplyImageLoader::SetAsNormal()
{
    m_IsNormal = true;
    if (FindTarget() && targetImage->GetMaterial())
        targetImage->GetMaterial()->Set("_Layer1Tex", nullptr);
}

// Compares with MainTexture, so after DestoryLastImage the same name loads again, unlike in
// MultiplyImageLoader.
void BlurMultiplyImageLoader::Load(std::string _name)
{
    if (_name == MainTexture && !m_Main.IsLost())
        return;
    DestoryLastImage();
    MainTexture = std::move(_name);
    LoadStored();
}

void BlurMultiplyImageLoader::LoadStored()
{
    if (!AreNamed({MainTexture, OverlayTexture, BlurTexture}))
        return;
    m_Blur.Load(BlurTexture);
    // Main and overlay are both reported when missing, the blur picture only once those two are
    // there.
    if (!LoadBoth(OverlayTexture) || !IsFound(m_Blur, "blur", BlurTexture) || !FindTarget())
        return;
    Material& material = DressMultiplied("K4V/UI/BlurColor-Multiply");
    material.SetMainTexture(m_Main.GetTexture());
    material.Set("_MultiplyTex", m_Second.GetTexture());
    material.Set("_BlurTex", m_Blur.GetTexture());
}

void OutlineBlurLoader::Load(std::string _mainTex, std::string _blurlayTex)
{
    if (!AreNamed({_mainTex, _blurlayTex}))
        return;
    MainTexture = std::move(_mainTex);
    BlurTexture = std::move(_blurlayTex);
    // The main picture must be found even for PureColor, which shows another in its place.
    if (!NeedTarget() || !LoadBoth(BlurTexture))
        return;
    const bool isFlat = cgShowType == CGShowType::PureColor;
    if (isFlat && !m_PureColor.Load(PureColorTexture))
        return LogWrapper::LogError("[OutlineBlurLoader] PureColorTexture not found: " + PureColorTexture);

    Material& material = Dress("K4V/UI/OutLineBlurImage");
    material.SetMainTexture((isFlat ? m_PureColor : m_Main).GetTexture());
    material.Set("_BlurTex", m_Second.GetTexture());
    // In each of these three the int and the float meet as float, so the material gets a number of
    // the same type either way.
    material.Set("_BlurRadius", isFlat ? 12 : 6.9f);
    material.Set("_SampleSize", isFlat ? 2 : 9.3f);
    material.Set("_BlurLight", isFlat ? 5 : 2.15f);
    // With PureColor the shadow is not touched: it keeps the picture and place of an earlier
    // normal load.
    if (!isFlat)
        DressShadow();
}

// No comparison with the shown name here: each call loads again, with the stored blur name.
void OutlineBlurLoader::Load(std::string _name)
{
    MainTexture = std::move(_name);
    LoadStored();
}

void DescribeCompositeImageLoaders()
{
    using std::string;
    using Multiply = MultiplyImageLoader;
    using Outline = OutlineBlurLoader;
    Describe<ACompositeImageLoader, Component>("ACompositeImageLoader")
        .Data("MainTexture", &ACompositeImageLoader::MainTexture)
        .Data("AutoLoad", &ACompositeImageLoader::AutoLoad)
        .Data("targetImage", &ACompositeImageLoader::targetImage);
    Describe<BlurColorLightLoader, ACompositeImageLoader>("BlurColorLightLoader")
        .Method("Load", &BlurColorLightLoader::Load);
    Describe<ALayeredImageLoader, ACompositeImageLoader>("ALayeredImageLoader")
        .Data("shadowImage", &ALayeredImageLoader::shadowImage)
        .Data("shadowOffset", &ALayeredImageLoader::shadowOffset);
    Describe<AMultiplyImageLoader, ALayeredImageLoader>("AMultiplyImageLoader")
        .Data("OverlayTexture", &AMultiplyImageLoader::OverlayTexture)
        .Method("DestoryLastImage", &AMultiplyImageLoader::DestoryLastImage);
    // Load has two forms under one script name, so a cast must pick each. The normal flag is not
    // among the fields described here; OnCloned carries it over.
    Describe<Multiply, AMultiplyImageLoader>("MultiplyImageLoader")
        .Method("Load", static_cast<void (Multiply::*)(string)>(&Multiply::Load))
        .Method("Load", static_cast<void (Multiply::*)(string, string)>(&Multiply::Load))
        .Method("SetAsNormal", &Multiply::SetAsNormal);
    Describe<BlurMultiplyImageLoader, AMultiplyImageLoader>("BlurMultiplyImageLoader")
        .Data("BlurTexture", &BlurMultiplyImageLoader::BlurTexture)
        .Method("Load", &BlurMultiplyImageLoader::Load);
    Describe<CGShowType>("CGShowType")
        .Constant("Normal", CGShowType::Normal)
        .Constant("PureColor", CGShowType::PureColor);
    Describe<Outline, ALayeredImageLoader>("OutlineBlurLoader")
        .Data("BlurTexture", &Outline::BlurTexture)
        .Data("PureColorTexture", &Outline::PureColorTexture)
        .Data("cgShowType", &Outline::cgShowType)
        .Method("Load", static_cast<void (Outline::*)(string)>(&Outline::Load))
        .Method("Load", static_cast<void (Outline::*)(string, string)>(&Outline::Load));
}
