/*
 * Before canvas renders, writes the shader values into the raw image's material and shows the
 * image again with it. Enabling finds the raw image and joins the shared list; disabling leaves
 * it.
 */
#include "src/ui/widgets/graphics/ui_raw_image.h"

#include "src/ui/widgets/graphics/before_canvas_render.h"

using ActiveRawImages = BeforeCanvasRender<UIRawImage, &UIRawImage::UpdateImage>;

void UIRawImage::UpdateRawImages()
{
    ActiveRawImages::UpdateAll();
}

void UIRawImage::OnEnable()
{
    ActiveRawImages::Add(this);
    m_RawImage = GetOwner()->Get<tessel::RawImage>();
    // Values handed over earlier or set in the template go before those on the object.
    if (!m_MaterialProperty)
        m_MaterialProperty = GetOwner()->Get<UIMaterialProperty>();
}

void UIRawImage::OnDisable()
{
    ActiveRawImages::Remove(this);
}

void UIRawImage::UpdateImage()
{
    if (!m_RawImage)
        return;
    // Written into the very material set on the raw image, not into a copy as with UIMesh.
    if (m_MaterialProperty)
        m_MaterialProperty->UpdateMaterialProperty(m_RawImage->GetMaterial());
    m_RawImage->Show(m_RawImage->GetMaterial(), m_RawImage->GetTexture());
}

void DescribeUIRawImage()
{
    tessel::Describe<UIRawImage, tessel::Component>("UIRawImage")
        .Data("m_MaterialProperty", &UIRawImage::m_MaterialProperty)
        .Method("SetUIMaterialProperty", &UIRawImage::SetUIMaterialProperty);
}
