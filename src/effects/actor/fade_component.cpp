/*
 * Changes an actor's look by holding wishes on its materials, layers and renderers, and ends a
 * look by dropping them. RefreshData finds the shaders and the texture, then collects the parts
 * that the other methods walk. SetViewType combines the switches and the alpha into one look; each
 * switch stores its flag and has ShowLook or ShowOutLine build its wishes again from the flags.
 * Collecting again replays the same flags on the new parts. The count of outlined actors is shared
 * between actors, so each component has to give back what it added.
 */
#include "src/effects/actor/fade_component.h"

#include "engine/scene/scene_object.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/ui/core/models/ui_3d_module.h"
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
constexpr const char* kRimColor = "_RimColor";
constexpr Color kFlash{5, 5, 5, 5};

// A NaN fails the comparison and so gives 0, like a negative value. UpTo(1, 1.7) is 1 and
// UpTo(100, -3) is 0.
float UpTo(float most, float value) // no number is 0
{
    return value > 0 ? std::min(value, most) : 0;
}

// A shader that wasn't found stays null and is looked for again at the next refresh.
void FindOnce(Ref<Shader>& shader, const char* name)
{
    if (!shader)
        shader = GraphicUtli::Find(name);
}

// `root` counts as shown: a look may change while the actor is hidden.
template <class Visit>
void EachShown(SceneObject& root, const Visit& visit)
{
    visit(root);
    // An inactive child ends the walk on its branch, so active objects below it aren't visited
    // either.
    for (int i = 0; i < root.GetTransform()->ChildCount(); ++i)
        if (SceneObject* child = root.GetTransform()->Child(i)->GetOwner(); child->GetActive())
            EachShown(*child, visit);
}

// Both tables belong to the whole program, not to one component; the wishes taken from them are
// kept by the component.
WishesOf<SceneObject, int> s_Layers(&SceneObject::GetLayer, &SceneObject::SetLayer);
WishesOf<Renderer, bool> s_Shown(&Renderer::GetEnabled, &Renderer::SetEnabled);

// Over the colour that the material has without it, which another look may change meanwhile.
std::shared_ptr<Tween> StartFlash(Material& material, float duration)
{
    auto rim = MaterialWishes::Property(material, kRimColor);
    // Wanted before the tween runs, so the flash colour is there at once and not only from the
    // first step.
    Wish flash = rim.Want(ShaderValue(kFlash));
    // The tween's function owns the wish, and so the flash needs nothing from the component while
    // it runs.
    return Tween::Number(0, 1, duration, [rim, flash, self = Ref<Material>(&material)](float passed) mutable {
        // At the end the wish is dropped instead of set to the last colour, so the material's own
        // value shows again. The same happens when the material or its shader is gone.
        if (passed >= 1 || !self || !self->GetShader())
            return flash.reset();
        // Read at each step, with the shader's default for a material that has no value of its
        // own. For an own colour of (1, 0, 0, 1), half way gives (3, 2.5, 2.5, 3).
        const ShaderValue own = rim.Original().value_or(self->GetShader()->GetProperties().Get(kRimColor));
        rim.Renew(flash, ShaderValue(Lerp(kFlash, own.To<Color>(), passed)));
    });
}

} // namespace

// The constructor stores the new object here, so instance() makes one at its first call and later
// calls return it.
Ref<RenderStateManger> RenderStateManger::s_Instance;

void FadeComponent::SetViewType(ActorViewType type)
{
    if (type == m_ViewType)
        return;
    switch (type) {
    case ActorViewType::DotSelected:
        // Going through Normal first undoes a ghost's switches and alpha. If the type is Normal
        // already, this inner call returns at once.
        SetViewType(ActorViewType::Normal);
        RefreshData();
        ShowOtherRenders(false);
        SetIsDotSelected(true);
        SetIsEnableOutLine(false);
        SetAlpha(1);
        break;
    case ActorViewType::Ghost:
        // Needed when coming from DotSelected, which hides the other renderers. That look's own
        // switch is turned off by SetIsGhost.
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
    // Comes last because the inner call for DotSelected has written Normal here.
    m_ViewType = type;
}

void FadeComponent::SetAlpha(float alpha)
{
    // Kept as well as passed on, so that CollectMaterials can give it to new faders.
    m_Alpha = UpTo(1, alpha);
    for (const MaterialInfo& info : m_Materials)
        if (info.fader)
            info.fader->Fade(m_Alpha);
}

void FadeComponent::SetSpeed(float speed)
{
    m_Speed = UpTo(kMostSpeed, speed);
    // Collected at each call, so that animators and particles added since the last one get the
    // speed too.
    CollectAnimators();
    CollectPSs();
    for (const Ref<Animator>& animator : m_Animators)
        animator->SetSpeed(m_Speed);
    for (const Ref<Particles>& particles : m_PSs)
        particles->SetSpeed(m_Speed);
}

void FadeComponent::SetIsGhost(bool on)
{
    // The exchange stores the new value and returns the old one; if they are equal, the wishes
    // stand as they are.
    if (on == std::exchange(m_IsGhost, on))
        return;
    m_IsDotSelected = m_IsDotSelected && !on;
    // A colour from ChangeColor lasts until the ghost is switched; after that m_GhostColor counts
    // again.
    m_GhostTint.reset();
    ShowLook();
}

void FadeComponent::SetIsDotSelected(bool on)
{
    if (on == std::exchange(m_IsDotSelected, on))
        return;
    m_IsGhost = m_IsGhost && !on;
    ShowLook();
}

void FadeComponent::ShowLook()
{
    // Dropping all wishes is also how a look ends: with both switches off, nothing is added below.
    m_Look.clear();
    if (m_IsGhost)
        WearShaders(ghostShader.Get(), ghostFaceShader.Get());
    else if (m_IsDotSelected)
        WearShaders(selectedDotShader.Get(), selectedFaceShader.Get());
    // The ghost's colour goes to all materials, the texture of the selected look to skinned ones
    // only.
    for (const MaterialInfo& info : m_Materials)
        if (info.mat && m_IsGhost)
            m_Look.push_back(
                MaterialWishes::Property(*info.mat, "_EffectColor").Want(m_GhostTint.value_or(m_GhostColor)));
        else if (info.mat && m_IsDotSelected && info.isSkin)
            m_Look.push_back(MaterialWishes::Property(*info.mat, "_EffectTex").Want(m_DetailTex));
}

void FadeComponent::WearShaders(Shader* body, Shader* face)
{
    for (const MaterialInfo& info : m_Materials) {
        // The filters are compared with the material's own shader, not with one that a look has
        // put on it. With the default filters, "K4V/Actor/Main" takes the body shader and
        // "K4V/Actor/Face" the face shader; a name in neither list keeps its shader, and so does a
        // material whose replacement wasn't found.
        const Shader* own = info.mat && info.isSkin ? MaterialWishes::OwnShader(*info.mat) : nullptr;
        if (own && body && std::ranges::count(actorShaderFilters, own->GetName()) > 0)
            m_Look.push_back(MaterialWishes::Shader(*info.mat).Want(body));
        else if (own && face && std::ranges::count(actorFaceShaderFilters, own->GetName()) > 0)
            m_Look.push_back(MaterialWishes::Shader(*info.mat).Want(face));
    }
}

void FadeComponent::SetIsEnableOutLine(bool on)
{
    // Also keeps the shared count right: switching on twice must add one, since switching off
    // takes away only one.
    if (on == std::exchange(m_IsEnableOutLine, on))
        return;
    m_OutLineTint.reset();
    ShowOutLine();
    if (on)
        RenderStateManger::instance()->IncreaseScreenOutlineObject();
    else
        RenderStateManger::instance()->DecreaseScreenOutlineObject();
}

void FadeComponent::ShowOutLine()
{
    m_OutLine.clear();
    if (!m_IsEnableOutLine)
        return;
    // Without such a layer the objects stay where they are and only the colour below is set. A
    // child that becomes active later keeps its layer until this runs again.
    if (const int layer = LayerByName(s_OutLineLayer); layer >= 0 && !UI3DModuleBase::Holds(*GetOwner()))
        EachShown(*GetOwner(), [&](SceneObject& part) { m_OutLine.push_back(s_Layers[part].Want(layer)); });
    for (const MaterialInfo& info : m_Materials)
        if (info.mat)
            m_OutLine.push_back(MaterialWishes::Property(*info.mat, "_ScreenOutLineColor")
                                    .Want(m_OutLineTint.value_or(m_OutLineColor)));
}

void FadeComponent::ShowOtherRenders(bool shown)
{
    // Remembered so that renderers found by a later collection are hidden too.
    m_ShowsOthers = shown;
    m_Hidden.clear();
    for (const Ref<Renderer>& renderer : m_OtherRenders)
        if (renderer && !shown)
            m_Hidden.push_back(s_Shown[*renderer].Want(false));
}

void FadeComponent::RimFlash(float duration)
{
    if (m_Materials.empty())
        CollectMaterials(); // a script may do this before it shows the actor
    // The map is emptied before the running flashes are completed, so the check below sees only
    // flashes started by this call.
    for (const auto& running : std::exchange(rimFlashTweenerDic, {}))
        running.second->Complete();
    // A material shared by several renderers is listed more than once; its id in the map keeps it
    // from flashing twice.
    for (const MaterialInfo& info : m_Materials)
        if (info.mat && info.mat->Has(kRimColor) && !rimFlashTweenerDic.contains(info.mat.Id()))
            rimFlashTweenerDic[info.mat.Id()] = StartFlash(*info.mat, duration);
}

void FadeComponent::ChangeColor(PropertyName id, Color c)
{
    // ShowLook and ShowOutLine read these tints, so the colour survives when the wishes are built
    // again, for example by CollectMaterials.
    if (id == PropertyName("_EffectColor"))
        m_GhostTint = c;
    if (id == PropertyName("_ScreenOutLineColor"))
        m_OutLineTint = c;
    if (m_Materials.empty())
        CollectMaterials(); // as above
    for (const MaterialInfo& info : m_Materials)
        if (info.mat)
            info.mat->Set(id, c);
}

void FadeComponent::UpdatGhostColor()
{
    // Must go before ShowLook, which would prefer the tint to m_GhostColor. A script that writes
    // m_GhostColor calls this to make the new colour show.
    m_GhostTint.reset();
    if (m_IsGhost)
        ShowLook();
    else
        ChangeColor("_EffectColor", m_GhostColor);
}

void FadeComponent::UpdateOutlineColor()
{
    m_OutLineTint.reset();
    if (m_IsEnableOutLine)
        ShowOutLine();
    else
        ChangeColor("_ScreenOutLineColor", m_OutLineColor);
}

void FadeComponent::UpdateSelectedParams()
{
    // Neither way collects anything, unlike ChangeColor: before the first collection this has no
    // effect.
    if (m_IsDotSelected)
        return ShowLook();
    for (const MaterialInfo& info : m_Materials)
        if (info.mat && info.isSkin)
            info.mat->Set("_EffectTex", m_DetailTex);
}

void FadeComponent::RefreshData()
{
    // Shaders and texture come before CollectMaterials, because that ends by putting on the
    // current look, which uses them.
    FindOnce(ghostShader, s_GhostShaderName);
    FindOnce(ghostFaceShader, s_GhostFaceShaderName);
    FindOnce(selectedDotShader, s_SelectedDotShader);
    FindOnce(selectedFaceShader, s_SelectedFaceShader);
    if (!m_DetailTex) {
        m_DetailTexRequest = UIHelper::SyncLoadAsset(s_DetailTexPath, LoadType::Texture);
        m_DetailTex = m_DetailTexRequest ? m_DetailTexRequest->ObjAs<Texture>() : nullptr;
    }
    CollectMaterials();
    CollectAnimators();
    CollectPSs();
}

void FadeComponent::CollectMaterials()
{
    const std::vector<MaterialInfo> before = std::exchange(m_Materials, {}); // faded until the new ones are
    m_OtherRenders.clear();
    for (Renderer* renderer : GetOwner()->AllInChildren<Renderer>(true))
        Collect(*renderer);
    // The switches haven't changed, so their setters would return early; the looks are built
    // directly from the stored state instead.
    SetAlpha(m_Alpha);
    ShowLook();
    ShowOutLine();
    ShowOtherRenders(m_ShowsOthers);
}

void FadeComponent::Collect(Renderer& renderer)
{
    const bool isSkin = dynamic_cast<SkinnedRenderer*>(&renderer) != nullptr;
    Material* first = renderer.GetSharedMaterial();
    const Shader* own = first ? MaterialWishes::OwnShader(*first) : nullptr;
    // Goes by the queue of the own shader, so a worn look doesn't change the result: queue 2000
    // gets order 10, 3000 keeps what it has.
    if (isSkin && own && own->GetRenderQueue() <= kLastOpaqueQueue)
        renderer.SetSortingOrder(kOpaqueSkinOrder);
    if (!isSkin && renderer.GetOwner() != GetOwner())
        m_OtherRenders.emplace_back(&renderer);
    // Each material slot gets an entry and a fader; the entry remembers whether its renderer is
    // skinned, since shader swaps depend on that.
    for (Material* material : renderer.Materials())
        if (material)
            m_Materials.push_back({material, isSkin, RenderFader::Create(material)});
}

void FadeComponent::CollectAnimators()
{
    // Replaces the list without setting a speed; SetSpeed does that.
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
    // Through the setter, because this actor must also leave the shared count.
    SetIsEnableOutLine(false);
    m_Look.clear();
    m_Hidden.clear();
    for (const auto& flash : rimFlashTweenerDic)
        flash.second->Complete();
    for (const MaterialInfo& info : m_Materials)
        if (info.fader)
            info.fader->OnDestroy();
    // Disposed of after m_Look is cleared, as its wishes may still name this texture.
    if (m_DetailTexRequest)
        m_DetailTexRequest->Dispose();
}

void FadeComponent::OnCloned(Component& copy, CopyMap&) const
{
    auto& twin = static_cast<FadeComponent&>(copy);
    // An alpha that came with a view type goes back to 1, but one set on a normal actor is kept:
    // the copy of a ghost at 0.4 starts at 1, that of a normal actor at 0.3 stays at 0.3.
    if (std::exchange(twin.m_ViewType, ActorViewType::Normal) != ActorViewType::Normal)
        twin.m_Alpha = 1;
    // Written directly, not through the setters: the copy has never been counted as outlined, so
    // SetIsEnableOutLine(false) would take one too many from the count.
    twin.m_IsGhost = twin.m_IsDotSelected = twin.m_IsEnableOutLine = false;
}

void DescribeFadeComponent()
{
    using F = FadeComponent;
    Describe<ActorViewType>("ActorViewType")
        .Constant("Normal", ActorViewType::Normal)
        .Constant("Ghost", ActorViewType::Ghost)
        .Constant("DotSelected", ActorViewType::DotSelected);
    // Data entries reach the fields themselves, while Property entries run the setters: writing
    // m_Alpha changes no material, writing Alpha does. Two constants differ from the shader's
    // names: _OutLineColor is the id of "_ScreenOutLineColor" and _DetailTex that of "_EffectTex".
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
