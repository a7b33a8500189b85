/*
 * Publishes one scene's light, shadow, fog and line settings as shader globals and keywords. All
 * instances share s_InForce, the one whose values count, and a list of wishes that decides which
 * it is. UpdateGlobalParam publishes at once if this instance is in force; otherwise it enters a
 * wish, and the list calls PutInForce, which publishes. Destroying an instance drops its wish, so
 * that another one takes over or the keywords go off.
 */
#include "src/render/shaders/k4v_render_setting.h"

#include "engine/device/application.h"
#include "engine/render/shader.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/render/cells/cell_render_manager.h"
#include "src/render/postfx/post_processing_profile.h"

#include <cmath>

using tessel::Ref, tessel::Shader, tessel::Vec3, tessel::Vec4;

namespace {

constexpr const char *kFogKeyword = "K4V_HIGH_FOG", *kSpecularKeyword = "K4V_SPE_BAKE";

// Gives a zero vector where dividing by the length would give infinities or NaN: for a length that
// is zero, denormal, infinite or NaN. (3, 0, 4) has length 5 and becomes (0.6, 0, 0.8).
Vec3 UnitOf(Vec3 axis)
{
    const float length = glm::length(axis);
    return std::isnormal(length) ? axis / length : Vec3(0);
}

} // namespace

void K4VRenderSetting::OnCreate()
{
    // The manager is added before the update below, which asks that class for the clip.
    if (tessel::Application::IsPlaying() && !MutilAspectCell)
        GetOwner()->Add<CellRenderManager>();
    UpdateGlobalParam();
}

void K4VRenderSetting::OnDestroy()
{
    // Letting go of the wish is what hands over to another setting; nothing else here undoes the
    // publishing.
    m_InForce.reset();
    m_Clip.reset();
}

void K4VRenderSetting::UpdateGlobalParam()
{
    // One list for all instances, made on the first call. It reads and writes the setting in force
    // through the two functions given.
    static tessel::Wishes<Ref<K4VRenderSetting>> s_Settings([] { return s_InForce; }, &PutInForce);
    // A new wish for the setting already in force would end at the equality check in PutInForce,
    // and changed values would never reach the shaders. So it publishes directly.
    if (s_InForce == this)
        Publish();
    else
        m_InForce = s_Settings.Want(this);
    // With clipping off, an empty optional is wished for instead of leaving the call out. If no
    // wish comes back, the one held so far stays.
    if (tessel::Application::IsPlaying())
        if (tessel::Wish clip = CellRenderManager::WantClip(EnableCellClip ? std::optional(ClipParam) : std::nullopt))
            m_Clip = std::move(clip);
}

void K4VRenderSetting::PutInForce(const Ref<K4VRenderSetting>& setting)
{
    if (s_InForce == setting)
        return;
    s_InForce = setting;
    // The next setting writes both keywords, on or off, so they need no clearing first. With none
    // left they are switched off here, while the other globals keep their last values.
    if (setting)
        return setting->Publish();
    Shader::SetKeyword(kSpecularKeyword, false);
    Shader::SetKeyword(kFogKeyword, false);
}

void K4VRenderSetting::Publish() const
{
    // Shaders get the complement: a BackIntensity of 0.25 arrives as 0.75, and the default of 1 as
    // 0.
    Shader::SetGlobal("_BackIntensity", 1 - BackIntensity);
    Shader::SetGlobal("_LineIntensity", 1 - LineIntensity);
    PublishLightAndShadow();
    if (CameraPostion)
        Shader::SetGlobal("K4V_WorldSpaceCameraPos", CameraPostion->GetPosition());
    PublishFog();
    Shader::SetKeyword(kSpecularKeyword, SpecularBake);
    Shader::SetGlobal("SpecularFactor", SpecularFactor);
}

void K4VRenderSetting::PublishLightAndShadow() const
{
    if (CustomLight)
        Shader::SetGlobal("_K4V_CustomLightDir", Vec4(UnitOf(CustomLight->GetForward()), 1));
    // CustomShadow goes first and the light stands in for it. With neither set, the global stays
    // untouched.
    if (const auto& caster = CustomShadow ? CustomShadow : CustomLight)
        Shader::SetGlobal("_K4V_CustomShadowDir", Vec4(UnitOf(caster->GetForward()), 1));
    if (ShadowPlane) {
        const Vec3 normal = UnitOf(ShadowPlane->GetUp());
        // The plane as normal and distance, so that dot(normal, point) + w is 0 on it. A floor at
        // (7, 2, 0) facing up gives (0, 1, 0, -2).
        Shader::SetGlobal("_K4V_ShowdowPlaneParam", Vec4(normal, -glm::dot(ShadowPlane->GetPosition(), normal)));
    }
    Shader::SetGlobal("_K4V_ShowdowColor", ShadowColor);
}

void K4VRenderSetting::PublishFog() const
{
    const float depth = FogEnd - FogStart;
    // Rules out equal heights, which would divide by zero, and differences that are denormal,
    // infinite or NaN.
    const bool shown = EnableHighFog && std::isnormal(depth);
    if (EnableHighFog && !shown)
        WarnOfFault(*this, "FogStart and FogEnd must be two different heights; the fog stays off");
    Shader::SetKeyword(kFogKeyword, shown);
    if (shown) {
        Shader::SetGlobal("k4v_FogHighColor", FlogColor);
        // Scale and offset for a height: height * x + y is 1 at FogStart and 0 at FogEnd. With -1
        // and -10 the depth is -9, which gives 1/9 and 10/9; height -1 yields 1 and height -10
        // yields 0.
        Shader::SetGlobal("k4v_FogParams", Vec4(-1 / depth, FogEnd / depth, 0, 0));
    }
}

// Without a transform the preset keeps its earlier value, at first (0, 1, 0).
void K4VRenderSetting::SaveForward(const tessel::Transform* from, Vec3& to)
{
    if (from)
        to = from->GetForward();
}

void DescribeK4VRenderSetting()
{
    using S = K4VRenderSetting;
    // The strings are the keys in scene data and the names in scripts, so they must stay as they
    // are even where the spelling is odd.
    tessel::Describe<S, tessel::Component>("K4VRenderSetting")
        .Data("CustomLight", &S::CustomLight)
        .Data("ShadowPlane", &S::ShadowPlane)
        .Data("CustomShadow", &S::CustomShadow)
        .Data("CameraPostion", &S::CameraPostion)
        .Data("ShadowColor", &S::ShadowColor)
        .Data("EnableHighFog", &S::EnableHighFog)
        .Data("FlogColor", &S::FlogColor)
        .Data("FogStart", &S::FogStart)
        .Data("FogEnd", &S::FogEnd)
        .Data("SpecularBake", &S::SpecularBake)
        .Data("SpecularFactor", &S::SpecularFactor)
        .Data("BackIntensity", &S::BackIntensity)
        .Data("LineIntensity", &S::LineIntensity)
        .Data("EnableCellClip", &S::EnableCellClip)
        .Data("MutilAspectCell", &S::MutilAspectCell)
        .Data("ClipParam", &S::ClipParam)
        .Data("Profile", &S::Profile)
        .Data("CustomLightForwardIntro", &S::CustomLightForwardIntro)
        .Data("CustomLightForwardBattle", &S::CustomLightForwardBattle)
        .Data("CustomShadowForwardIntro", &S::CustomShadowForwardIntro)
        .Data("CustomShadowForwardBattle", &S::CustomShadowForwardBattle)
        .Method("UpdateGlobalParam", &S::UpdateGlobalParam)
        .Method("SaveCustomLightForwardForIntro", &S::SaveCustomLightForwardForIntro)
        .Method("SaveCustomLightForwardForBattle", &S::SaveCustomLightForwardForBattle)
        .Method("SaveCustomShadowForwardForIntro", &S::SaveCustomShadowForwardForIntro)
        .Method("SaveCustomShadowForwardForBattle", &S::SaveCustomShadowForwardForBattle);
}
