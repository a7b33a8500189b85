#include "src/effects/actor/fade_component.h"

#include "src/render/shaders/graphic_utli.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/core/ui_helper.h"

#include <algorithm>

using namespace tessel;

namespace {

constexpr const char* s_OutLineLayer = "OutLineEffect";
constexpr const char* s_DetailTexPath = "eff_other_Selected.png";
constexpr const char* s_SelectedDotShader = "K4V/Actor/Selected";
constexpr const char* s_SelectedFaceShader = "K4V/Actor/Selected_Face";
constexpr const char* s_GhostShaderName = "K4V/Actor/Matcap-Ghost";
constexpr const char* s_GhostFaceShaderName = "K4V/Actor/Matcap-Ghost-Face";

constexpr int kLastOpaqueQueue = 2499, kOpaqueSkinOrder = 10;
constexpr float kGhostAlpha = 0.4f, kMostSpeed = 100;
constexpr Color kFlash{5, 5, 5, 5};

float UpTo(float most, float value) // no number is 0
{
    return value > 0 ? std::min(value, most) : 0;
}

void FindOnce(Ref<Shader>& shader, const char* name)
{
    if (!shader)
        shader = GraphicUtli::Find(name);
}

} // namespace

Ref<RenderStateManger> RenderStateManger::s_Instance;

void FadeComponent::SetViewType(ActorViewType type)
{
    if (type == m_ViewType)
        return;
    switch (type) {
    case ActorViewType::DotSelected:
        SetViewType(ActorViewType::Normal);
        RefreshData();
        ShowOtherRenders(false);
        SetIsDotSelected(true);
        SetIsEnableOutLine(false);
        SetAlpha(1);
        break;
    case ActorViewType::Ghost:
        ShowOtherRenders(true);
        SetIsEnableOutLine(true);
        SetIsGhost(true);
        SetAlpha(kGhostAlpha);
        break;
    case ActorViewType::Normal:
        ShowOtherRenders(true);
        SetIsGhost(false);
        SetIsDotSelected(false);
        SetIsEnableOutLine(false);
        SetAlpha(1);
        break;
    }
    m_ViewType = type;
}

void FadeComponent::SetAlpha(float alpha)
{
    m_Alpha = UpTo(1, alpha);
    for (const MaterialInfo& info : m_Materials)
        if (info.fader)
            info.fader->Fade(m_Alpha);
}

void FadeComponent::SetSpeed(float speed)
{
    m_Speed = UpTo(kMostSpeed, speed);
    CollectAnimators();
    CollectPSs();
    for (const Ref<Animator>& animator : m_Animators)
        animator->SetSpeed(m_Speed);
    for (const Ref<Particles>& particles : m_PSs)
        particles->SetSpeed(m_Speed);
}

void FadeComponent::SetIsGhost(bool on)
{
    if (on == std::exchange(m_IsGhost, on))
        return;
    if (!on)
        return RestoreShaders();
    SetIsDotSelected(false);
    SwapShaders(ghostShader.Get(), ghostFaceShader.Get());
    UpdatGhostColor();
}

void FadeComponent::SetIsDotSelected(bool on)
{
    if (on == std::exchange(m_IsDotSelected, on))
        return;
    if (!on)
        return RestoreShaders();
    SetIsGhost(false);
    SwapShaders(selectedDotShader.Get(), selectedFaceShader.Get());
    UpdateSelectedParams();
}

void FadeComponent::SetIsEnableOutLine(bool on)
{
    if (on == std::exchange(m_IsEnableOutLine, on))
        return;
    if (!on) {
        GameObjectHelper::SetGameObjectLayer(GetOwner(), lastLayer);
        return RenderStateManger::instance()->DecreaseScreenOutlineObject();
    }
    lastLayer = GetOwner()->GetLayer();
    if (const int layer = LayerByName(s_OutLineLayer); layer >= 0)
        GameObjectHelper::SetGameObjectLayer(GetOwner(), layer);
    UpdateOutlineColor();
    RenderStateManger::instance()->IncreaseScreenOutlineObject();
}

void FadeComponent::ShowOtherRenders(bool shown)
{
    for (const Ref<Renderer>& renderer : m_OtherRenders)
        if (renderer)
            renderer->SetEnabled(shown);
}

void FadeComponent::SwapShaders(Shader* body, Shader* face)
{
    for (const MaterialInfo& info : m_Materials) {
        if (!info.isSkin || !info.mat || !info.mat->GetShader())
            continue;
        const std::string& name = info.mat->GetShader()->GetName();
        if (body && std::ranges::count(actorShaderFilters, name) > 0)
            info.mat->SetShader(body);
        else if (face && std::ranges::count(actorFaceShaderFilters, name) > 0)
            info.mat->SetShader(face);
    }
}

void FadeComponent::RestoreShaders()
{
    for (const MaterialInfo& info : m_Materials)
        if (info.mat)
            info.mat->SetShader(info.shader.Get());
}

void FadeComponent::RimFlash(float duration)
{
    for (const auto& running : std::exchange(rimFlashTweenerDic, {}))
        running.second->Complete(); // else the flash would be taken for the colour to return to
    for (const MaterialInfo& info : m_Materials)
        if (info.mat && info.mat->Has("_RimColor") && !rimFlashTweenerDic.contains(info.mat.Id())) {
            const auto saved = info.mat->Get("_RimColor").To<Color>();
            info.mat->Set("_RimColor", kFlash);
            rimFlashTweenerDic[info.mat.Id()] = Tween::MaterialColor(info.mat.Get(), "_RimColor", saved, duration);
        }
}

void FadeComponent::ChangeColor(PropertyName id, Color c)
{
    for (const MaterialInfo& info : m_Materials)
        if (info.mat)
            info.mat->Set(id, c);
}

void FadeComponent::UpdateSelectedParams()
{
    for (const MaterialInfo& info : m_Materials)
        if (info.mat && info.isSkin)
            info.mat->Set("_EffectTex", m_DetailTex);
}

void FadeComponent::RefreshData()
{
    CollectMaterials();
    CollectAnimators();
    CollectPSs();
    FindOnce(ghostShader, s_GhostShaderName);
    FindOnce(ghostFaceShader, s_GhostFaceShaderName);
    FindOnce(selectedDotShader, s_SelectedDotShader);
    FindOnce(selectedFaceShader, s_SelectedFaceShader);
    if (!m_DetailTex) {
        m_DetailTexRequest = UIHelper::SyncLoadAsset(s_DetailTexPath, LoadType::Texture);
        m_DetailTex = m_DetailTexRequest ? m_DetailTexRequest->ObjAs<Texture>() : nullptr;
    }
    SetAlpha(m_Alpha);
}

void FadeComponent::CollectMaterials()
{
    // During a look a material has the look's shader and queue: what was learnt of it before stays.
    std::vector<MaterialInfo> known = std::exchange(m_Materials, {});
    if (!m_IsGhost && !m_IsDotSelected)
        known.clear();
    m_OtherRenders.clear();
    for (Renderer* renderer : GetOwner()->AllInChildren<Renderer>(true))
        Collect(*renderer, known);
}

void FadeComponent::Collect(Renderer& renderer, const std::vector<MaterialInfo>& known)
{
    const bool isSkin = dynamic_cast<SkinnedRenderer*>(&renderer) != nullptr;
    const Material* first = renderer.GetSharedMaterial();
    if (isSkin && first && first->GetShader() && first->GetShader()->GetRenderQueue() <= kLastOpaqueQueue)
        renderer.SetSortingOrder(kOpaqueSkinOrder);
    if (!isSkin && renderer.GetOwner() != GetOwner())
        m_OtherRenders.emplace_back(&renderer);
    for (Material* material : renderer.Materials()) {
        if (!material)
            continue;
        if (auto found = std::ranges::find(known, Ref<Material>(material), &MaterialInfo::mat); found != known.end())
            m_Materials.push_back(*found);
        else
            m_Materials.push_back({material, material->GetShader(), isSkin, RenderFader::Create(material)});
    }
}

void FadeComponent::CollectAnimators()
{
    const auto found = GetOwner()->AllInChildren<Animator>(true);
    m_Animators.assign(found.begin(), found.end());
}

void FadeComponent::CollectPSs()
{
    const auto found = GetOwner()->AllInChildren<Particles>(true);
    m_PSs.assign(found.begin(), found.end());
}

void FadeComponent::OnDestroy()
{
    for (const MaterialInfo& info : m_Materials) // a flash ends with its material
        if (info.fader)
            info.fader->OnDestroy();
    if (m_DetailTexRequest)
        m_DetailTexRequest->Dispose();
}

void DescribeFadeComponent()
{
    using F = FadeComponent;
    Describe<ActorViewType>("ActorViewType")
        .Constant("Normal", ActorViewType::Normal)
        .Constant("Ghost", ActorViewType::Ghost)
        .Constant("DotSelected", ActorViewType::DotSelected);
    Describe<F, Component>("FadeComponent")
        .Constant("s_OutLineLayer", s_OutLineLayer)
        .Constant("s_DetailTexPath", s_DetailTexPath)
        .Constant("s_SelectedDotShader", s_SelectedDotShader)
        .Constant("s_SelectedFaceShader", s_SelectedFaceShader)
        .Constant("s_GhostShaderName", s_GhostShaderName)
        .Constant("s_GhostFaceShaderName", s_GhostFaceShaderName)
        .Constant("_OutLineColor", Shader::PropertyId("_ScreenOutLineColor"))
        .Constant("_EffectColor", Shader::PropertyId("_EffectColor"))
        .Constant("_DetailColor", Shader::PropertyId("_DetailColor"))
        .Constant("_DetailTex", Shader::PropertyId("_EffectTex"))
        .Constant("_ScaleParam", Shader::PropertyId("_ScaleParam"))
        .Constant("_RimColor", Shader::PropertyId("_RimColor"))
        .Data("m_ViewType", &F::m_ViewType)
        .Data("m_Alpha", &F::m_Alpha)
        .Data("m_Speed", &F::m_Speed)
        .Data("m_IsGhost", &F::m_IsGhost)
        .Data("m_IsDotSelected", &F::m_IsDotSelected)
        .Data("m_IsEnableOutLine", &F::m_IsEnableOutLine)
        .Data("m_OutLineColor", &F::m_OutLineColor)
        .Data("m_GhostColor", &F::m_GhostColor)
        .Data("actorShaderFilters", &F::actorShaderFilters)
        .Data("actorFaceShaderFilters", &F::actorFaceShaderFilters)
        .Property("viewType", &F::viewType, &F::SetViewType)
        .Property("Alpha", &F::Alpha, &F::SetAlpha)
        .Property("Speed", &F::Speed, &F::SetSpeed)
        .Property("IsGhost", &F::IsGhost, &F::SetIsGhost)
        .Property("isDotSelected", &F::isDotSelected, &F::SetIsDotSelected)
        .Property("isEnableOutLine", &F::isEnableOutLine, &F::SetIsEnableOutLine)
        .Method("RimFlash", &F::RimFlash)
        .Method("ChangeColor", &F::ChangeColor)
        .Method("UpdatGhostColor", &F::UpdatGhostColor)
        .Method("UpdateOutlineColor", &F::UpdateOutlineColor)
        .Method("UpdateSelectedParams", &F::UpdateSelectedParams)
        .Method("RefreshData", &F::RefreshData)
        .Method("CollectMaterials", &F::CollectMaterials)
        .Method("CollectAnimators", &F::CollectAnimators)
        .Method("CollectPSs", &F::CollectPSs);
}
