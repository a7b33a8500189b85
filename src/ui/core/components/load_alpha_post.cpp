/*
 * Gives the mask image a new material with the alpha shader and the texture that the raw image
 * beside this component shows, then copies size, scale and shifted position to it. Nothing follows
 * later changes: SetData has to run again after the picture or the layout has changed.
 */
#include "src/ui/core/components/load_alpha_post.h"

#include "engine/assets/passing_assets.h"
#include "src/render/shaders/graphic_utli.h"

using tessel::Material;

void LoadAlphaPost::SetData()
{
    const auto* rect = dynamic_cast<tessel::UiTransform*>(GetTransform());
    auto* maskRect = postMask ? postMask->GetRect() : nullptr;
    // The cast gives null for a transform that is no UiTransform. Nothing has been created or
    // changed up to here.
    if (!rect || !maskRect)
        return;
    const auto* image = GetOwner()->Get<tessel::RawImage>();
    const Material* shown = image ? image->GetMaterial() : nullptr;
    auto* material = tessel::PassingAssets::Add(new Material(GraphicUtli::Find("K4V/UI/Alpha")));
    tessel::Texture* picture = shown ? shown->GetMainTexture() : nullptr;
    material->SetMainTexture(picture || !image ? picture : image->MainTexture()); // it may have come without a material
    postMask->SetMaterial(material);
    maskRect->SetSizeDelta(rect->GetSizeDelta());
    maskRect->SetLocalScale(rect->GetLocalScale());
    maskRect->SetAnchoredPosition(rect->GetAnchoredPosition() + offset);
}

void DescribeLoadAlphaPost()
{
    tessel::Describe<LoadAlphaPost, tessel::Component>("LoadAlphaPost")
        .Data("postMask", &LoadAlphaPost::postMask)
        .Data("offset", &LoadAlphaPost::offset)
        .Method("SetData", &LoadAlphaPost::SetData);
}
