/*
 * Describes the two shadow enumerations and the Quality settings by name.
 */
#include "engine/render/quality.h"

#include "engine/core/type.h"

namespace tessel {

void DescribeQuality()
{
    // The texts are paired with the enumerators by hand, so a new enumerator needs its own line
    // here.
    Describe<ShadowProjection>("ShadowProjection")
        .Constant("CloseFit", ShadowProjection::CloseFit)
        .Constant("StableFit", ShadowProjection::StableFit);
    Describe<ShadowQuality>("ShadowQuality")
        .Constant("Off", ShadowQuality::Off)
        .Constant("Hard", ShadowQuality::Hard)
        .Constant("All", ShadowQuality::All);
    // Each property goes through a getter and setter of Quality, which work on one shared static
    // set of values. A change therefore holds for the whole engine until Quality::Reset puts the
    // defaults back. The setters store what they get without limiting it to a range.
    Describe<Quality>("Quality")
        .StaticProperty("Level", &Quality::GetLevel, &Quality::SetLevel)
        .StaticProperty("GraphicsTier", &Quality::GetGraphicsTier, &Quality::SetGraphicsTier)
        .StaticProperty("SkinWeights", &Quality::GetSkinWeights, &Quality::SetSkinWeights)
        .StaticProperty("VSync", &Quality::GetVSync, &Quality::SetVSync)
        .StaticProperty("Shadows", &Quality::GetShadows, &Quality::SetShadows)
        .StaticProperty("ShadowCascades", &Quality::GetShadowCascades, &Quality::SetShadowCascades)
        .StaticProperty("Deferred", &Quality::GetDeferred, &Quality::SetDeferred)
        .StaticProperty("ShadowDistance", &Quality::GetShadowDistance, &Quality::SetShadowDistance)
        .StaticProperty("ShadowProjection", &Quality::GetShadowProjection, &Quality::SetShadowProjection);
}

} // namespace tessel
