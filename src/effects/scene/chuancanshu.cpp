/*
 * Copies the position and size of up to two marker objects into a material in every frame,
 * together with their colours, under property names that data can change.
 */
#include "src/effects/scene/chuancanshu.h"

namespace {

tessel::Vec4 SphereOf(const tessel::SceneObject& marker)
{
    // Packs the position into xyz and the radius into w. Only the local x scale counts, so a
    // parent's scale or an uneven one has no effect on the radius.
    return {marker.GetTransform()->GetPosition(), marker.GetTransform()->GetLocalScale().x};
}

} // namespace

void chuancanshu::OnFrame()
{
    if (!FogTarget || !mat)
        return;
    fogPoint = SphereOf(*FogTarget);
    mat->Set(FogName, fogPoint);
    mat->Set(FogColorName, FogColor);
    // The material keeps the light values written last when the light's marker goes away.
    if (!PointLightTarget01)
        return;
    pointLightPos01 = SphereOf(*PointLightTarget01);
    mat->Set(PointLightName01, pointLightPos01);
    mat->Set(PointLightColorName01, PointLightColor01);
}

void DescribeChuancanshu()
{
    using C = chuancanshu;
    tessel::Describe<C, tessel::Component>("chuancanshu")
        .Data("FogTarget", &C::FogTarget)
        .Data("FogName", &C::FogName)
        .Data("FogColorName", &C::FogColorName)
        .Data("FogColor", &C::FogColor)
        .Data("PointLightTarget01", &C::PointLightTarget01)
        .Data("PointLightName01", &C::PointLightName01)
        .Data("PointLightColorName01", &C::PointLightColorName01)
        .Data("PointLightColor01", &C::PointLightColor01)
        .Data("mat", &C::mat)
        .Data("fogPoint", &C::fogPoint)
        .Data("pointLightPos01", &C::pointLightPos01);
}
