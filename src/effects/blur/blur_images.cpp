#include "src/effects/blur/blur_images.h"

#include "engine/device/screen.h"
#include "src/effects/blur/blur_steps.h"

using namespace tessel;

namespace {
WishesOf<RawImage, Ref<Texture>> s_Pictures(&RawImage::GetTexture, [](RawImage& image, const Ref<Texture>& picture) {
    image.SetTexture(picture.Get());
});

Ref<Texture> LoadedPicture(const RawImage& image) // loaders bring it in a material
{
    return image.GetMaterial() ? image.GetMaterial()->GetMainTexture() : nullptr;
}

} // namespace

void BlurBackgroudImage::OnCreate()
{
    m_RawImage = GetOwner()->Get<RawImage>();
    if (m_RawImage)
        m_RawImage->SetEnabled(false); // it would cover the screen in white until the intensity rises
}

void BlurBackgroudImage::OnFrame()
{
    // A screen is shown before its canvas gets a camera, and may move to another depth.
    Canvas* canvas = m_RawImage ? m_RawImage->GetCanvas() : nullptr;
    Camera* camera = canvas ? canvas->GetRoot()->GetWorldCamera() : nullptr;
    const bool isInstalled =
        camera == m_CaptrueCmd.AttachedTo() && m_Size == Vec2(Screen::GetWidth(), Screen::GetHeight());
    if (camera && !isInstalled && (blurIntensity > 0 || m_LerpMat))
        Install(*camera);
    // A screen that is hidden leaves its canvas on the camera. One that only marks a camera need not be among its
    // layers.
    const bool isHidden = camera && (camera->GetCullingMask() == 0 ||
                                     canvas->GetRoot()->GetOwner()->GetLayer() == LayerByName("UIInvisible"));
    if (m_LerpMat)
        m_LerpMat->Set("_LerpValue", isHidden ? 0 : blurIntensity);
}

void BlurBackgroudImage::Install(Camera& camera)
{
    m_RawImage->SetEnabled(false);
    if (!NeedMaterial(m_LerpMat, "K4V/Image/BlitLerp").GetShader())
        return;
    const PropertyName sharp = "K4VCTempTarget1", blurred = "_LerpTex", scratch = "K4VCTempTarget3";
    const RenderTarget image = RenderTarget::Camera();
    const int width = Screen::GetWidth(), height = Screen::GetHeight();
    m_Size = Vec2(width, height);
    CameraCommands& list = m_CaptrueCmd;
    list.Clear();
    list.TakeTexture(sharp, BlurSteps::Size(width, height));
    list.TakeTexture(blurred, BlurSteps::Size(width, height, 2));
    list.TakeTexture(scratch, BlurSteps::Size(width, height, 3));
    list.Blit(image, sharp);
    list.Blit(sharp, blurred);
    BlurSteps::Record(list, blurred, scratch, NeedMaterial(m_BlurMat, BlurSteps::kShader), 3, 0, 1);
    list.Blit(sharp, image, m_LerpMat.Get());
    list.SetTarget(image);
    list.ClearTarget(true, false);
    for (const PropertyName name : {sharp, blurred, scratch})
        list.GiveBack(name);

    list.AttachToImage(camera, CameraEvent::BeforeForwardAlpha);
}

void BlurBackgroudImage::OnDisable()
{
    m_CaptrueCmd.DetachFromImage();
    m_CaptrueCmd.Clear();
    DestroyAndForget(m_BlurMat);
    DestroyAndForget(m_LerpMat);
    if (m_RawImage)
        m_RawImage->SetEnabled(false);
}

void BlurImage::OnEnable()
{
    m_RawImage = BlurTimes > 0 ? GetOwner()->Get<RawImage>() : nullptr;
    BlurTexture();
}

void BlurImage::BlurTexture()
{
    m_Shown.reset();
    if (!m_RawImage)
        return;
    auto pictures = s_Pictures[*m_RawImage];
    const Ref<Texture> loaded = LoadedPicture(*m_RawImage);
    m_LoadedId = loaded.Id();
    const Ref<Texture> own = pictures.Original() ? pictures.Original() : loaded;
    if (!own)
        return m_BlurTexture.Drop();
    TextureDescription description = BlurSteps::Size(own->GetWidth(), own->GetHeight(), DownSample);
    description.m_Format = RenderTextureFormat::Rgba32;
    m_BlurTexture.Ensure(description, "BlurTexture")->Discard();
    RenderTexture* active = RenderTexture::GetActive();
    RenderTexture::Blit(own.Get(), m_BlurTexture.Get());
    RenderTexture::SetActive(active);
    BlurSteps::Run(*m_BlurTexture, NeedMaterial(m_BlurMat, "Hidden/K4V/UI/ImageBlur"), BlurTimes, BlurSpread);
    m_Shown = pictures.Want(m_BlurTexture.Get());
}

void BlurImage::OnFrame()
{
    const Ref<Texture> loaded = m_RawImage ? LoadedPicture(*m_RawImage) : nullptr;
    const bool isNew = loaded && loaded.Id() != m_LoadedId;
    if (isNew || (m_BlurTexture && !m_BlurTexture->IsCreated())) // or the device has lost it
        BlurTexture();
}

void BlurImage::OnDisable()
{
    m_Shown.reset();
    m_RawImage = nullptr;
    m_BlurTexture.Drop();
    DestroyAndForget(m_BlurMat);
}

void DescribeBlurImages()
{
    Describe<BlurBackgroudImage, Component>("BlurBackgroudImage")
        .Data("blurIntensity", &BlurBackgroudImage::blurIntensity);
    Describe<BlurImage, Component>("BlurImage")
        .Data("BlurTimes", &BlurImage::BlurTimes)
        .Data("BlurSpread", &BlurImage::BlurSpread)
        .Data("DownSample", &BlurImage::DownSample)
        .Method("BlurTexture", &BlurImage::BlurTexture);
}
