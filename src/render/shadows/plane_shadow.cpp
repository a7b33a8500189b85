/*
 * Finds the renderers below each enabled component, tells them the plane, and draws them into a
 * shared texture for one pass of the main camera. The first component to register makes the
 * manager listen to the cameras, and the last to leave ends that. In a frame BeforeCull() brings
 * the components up to date, BeforeRender() picks those that are near and visible and attaches the
 * recorded list, and AfterRender() takes it off and returns the texture. m_doShadow links the
 * first step to the second, m_AttachedTo the second to the third.
 */
#include "src/render/shadows/plane_shadow.h"

#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

using namespace tessel;

namespace {
constexpr const char* kKeyword = "PLANESHADOW";
constexpr const char* kShadowTexture = "_K4V_PlaneShadowMapTex";
constexpr const char* kBlurTexture = "_TempBlurTex";
constexpr int kDepthBits = 24;
constexpr CameraEvent kWhenFlatShadows = CameraEvent::BeforeForwardOpaque;
} // namespace

void PlaneShadowComponent::OnEnable()
{
    SetDirty();
    PlaneShadowManager::instance().RegisterComponent(this);
}

void PlaneShadowComponent::OnDisable()
{
    m_materialProperty.Clear();
    // The manager keeps a bare pointer, which must not outlive the component.
    PlaneShadowManager::instance().UnRegisterComponent(this);
}

// Searches again when dirty or when nothing known is alive; a component without renderers does so
// every frame, since none_of holds for an empty list. When only some are gone, the list stays
// until a new renderer turns up, and the question is asked again next frame.
void PlaneShadowComponent::UpdateRenders()
{
    const auto isThere = [](const Ref<Renderer>& renderer) { return static_cast<bool>(renderer); };
    const auto& known = m_Renderers.renders();
    const auto isNew = [&](Renderer* renderer) { return !std::ranges::count(known, renderer, &Ref<Renderer>::Get); };
    // Its model may come later, or another one take its place, some frames after it perhaps.
    if (std::exchange(m_IsDirty, false) || std::ranges::none_of(known, isThere))
        m_Renderers.Rebuild(GetOwner()->AllInChildren<Renderer>(), m_drawPassName);
    else if (!std::ranges::all_of(known, isThere) && std::ranges::any_of(GetOwner()->AllInChildren<Renderer>(), isNew))
        m_Renderers.Rebuild(GetOwner()->AllInChildren<Renderer>(true), m_drawPassName); // also what is hidden now
}

void PlaneShadowComponent::UpdatePlanePosition()
{
    static const PropertyName s_Position = "_PlaneShadowPosition", s_Normal = "_PlaneShadowNormal";
    const Transform* plane = shadowPlane ? shadowPlane.Get() : GetTransform();
    const Vec3 position = plane->GetPosition(), normal = glm::normalize(plane->GetUp());
    // An up vector of length 0 becomes NaN when normalized. The dot product takes in all six
    // numbers, so one test finds it, and the renderers keep their last plane.
    if (!std::isfinite(glm::dot(position, normal)))
        return;
    for (const Ref<Renderer>& renderer : m_Renderers.renders())
        for (int slot = 0; renderer && slot < std::ssize(renderer->GetSharedMaterials()); ++slot) {
            // The slot's block is read, extended and written back, so values that others have set
            // in it survive.
            m_materialProperty = renderer->Properties(slot);
            m_materialProperty.Set(s_Position, position);
            m_materialProperty.Set(s_Normal, normal);
            renderer->SetProperties(m_materialProperty, slot);
        }
}

void PlaneShadowComponent::CalculateDistance(Vec3 cameraPostion)
{
    m_distanceToMainCamera = glm::distance(GetTransform()->GetPosition(), cameraPostion);
}

bool PlaneShadowComponent::IsVisable() const
{
    return std::ranges::any_of(m_Renderers.renders(), [](auto& renderer) { return renderer && renderer->IsVisible(); });
}

void PlaneShadowComponent::DrawShadowMap(CommandBuffer& commandBuffer) const
{
    m_Renderers.EachSlot([&](Renderer* renderer, int slot, Material* material) {
        // A negative number means that the material has no pass for shadows.
        if (const int pass = FindShadowPassID(material); pass >= 0)
            commandBuffer.Draw(renderer, material, slot, pass);
    });
}

PlaneShadowManager& PlaneShadowManager::instance()
{
    static PlaneShadowManager s_Instance;
    return s_Instance;
}

void PlaneShadowManager::RegisterComponent(PlaneShadowComponent* component)
{
    m_planeShadowComponents.push_back(component);
    if (m_planeShadowComponents.size() == 1)
        Setup();
}

void PlaneShadowManager::UnRegisterComponent(PlaneShadowComponent* component)
{
    std::erase(m_planeShadowComponents, component);
    if (m_planeShadowComponents.empty())
        Cleanup();
}

void PlaneShadowManager::Setup()
{
    Camera::s_BeforeCull.Add({this, &PlaneShadowManager::BeforeCull});
    Camera::s_BeforeRender.Add({this, &PlaneShadowManager::BeforeRender});
    Camera::s_AfterRender.Add({this, &PlaneShadowManager::AfterRender});
    m_shadowMapCmd.emplace("PlaneShadowCast");
    LoadBlurMaterial();
    Shader::SetKeyword(kKeyword, true);
}

void PlaneShadowManager::LoadBlurMaterial()
{
    if (auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
        resources && resources->IsReady())
        m_blurMatAsset = resources->SyncLoadAsset("PlaneShadowRender.mat", LoadType::Mat);
    // Without the asset m_blurMat stays empty, and BeforeRender() records nothing; the next
    // attempt comes with the next Setup().
    if (!m_blurMatAsset)
        return LogWrapper::LogError("没有加载到 PlaneShadowRender.mat ");
    m_blurMat = m_blurMatAsset->ObjAs<Material>();
    if (m_blurMat)
        return;
    LogWrapper::LogError("平面软阴影材质 PlaneShadowRender.mat 加载失败，从shader中生成");
    // The second reference marks a material made here, which Cleanup() has to destroy; a loaded
    // one is left to its request.
    m_blurMat = m_FallbackMat = new Material(GraphicUtli::Find("K4V/UI/K4VUIBlur"));
}

void PlaneShadowManager::Cleanup()
{
    Camera::s_BeforeCull.Remove({this, &PlaneShadowManager::BeforeCull});
    Camera::s_BeforeRender.Remove({this, &PlaneShadowManager::BeforeRender});
    Camera::s_AfterRender.Remove({this, &PlaneShadowManager::AfterRender});
    m_visiblePlaneShadowComponents.clear();
    m_shadowMapCmd.reset();
    m_doShadow = false;
    // An AfterRender() that still comes for this pass finds no match here and does not touch the
    // list, which is gone.
    m_AttachedTo = nullptr;
    m_blurMat = nullptr;
    Destroy(m_FallbackMat.Get());
    if (const auto request = std::exchange(m_blurMatAsset, nullptr))
        request->Dispose();
    Shader::SetKeyword(kKeyword, false);
}

// A camera that renders in the middle of the main one's pass changes nothing of it.
void PlaneShadowManager::BeforeCull(Camera* camera)
{
    if (!camera->HasMainTag())
        return;
    for (PlaneShadowComponent* component : m_planeShadowComponents) {
        // This comes before the plane: a renderer collected here gets its plane in the same frame.
        component->UpdateRenders();
        component->UpdatePlanePosition();
        component->CalculateDistance(camera->GetTransform()->GetPosition());
    }
    m_doShadow = true;
}

void PlaneShadowManager::BeforeRender(Camera* camera)
{
    // Another camera stops at the first half of the test and so leaves the flag for the main one.
    // The flag is used up, so each pass needs a cull before it.
    if (!camera->HasMainTag() || !std::exchange(m_doShadow, false))
        return;
    m_visiblePlaneShadowComponents.clear();
    for (PlaneShadowComponent* component : m_planeShadowComponents)
        if (component->IsInDistance() && component->IsVisable())
            m_visiblePlaneShadowComponents.push_back(component);
    if (m_visiblePlaneShadowComponents.empty())
        return Shader::SetKeyword(kKeyword, false);
    if (!m_blurMat)
        return;
    Shader::SetKeyword(kKeyword, true);
    Record(camera->GetPixelWidth(), camera->GetPixelHeight());
    camera->AddCommands(kWhenFlatShadows, &*m_shadowMapCmd);
    m_AttachedTo = camera;
}

void PlaneShadowManager::Record(int width, int height)
{
    CommandBuffer& list = *m_shadowMapCmd;
    list.Clear();
    list.TakeTexture(kShadowTexture, {width, height, kDepthBits});
    list.SetTarget(kShadowTexture, LoadAction::DontCare, StoreAction::Store);
    list.ClearTarget(true, true, Color::White());
    for (const PlaneShadowComponent* component : m_visiblePlaneShadowComponents)
        component->DrawShadowMap(list);
    // 1920 x 1080 gives 960 x 540; a width of 1 would give 0 and is raised to 1.
    list.TakeTexture(kBlurTexture, {std::max(1, width / 2), std::max(1, height / 2), kDepthBits});
    list.Blit(kShadowTexture, kBlurTexture, m_blurMat.Get(), 0);
    list.Blit(kBlurTexture, kShadowTexture, m_blurMat.Get(), 1);
    // Only the helper goes back here; receivers read the other texture during the pass, so
    // AfterRender() returns that one.
    list.GiveBack(kBlurTexture);
}

void PlaneShadowManager::AfterRender(Camera* camera)
{
    if (m_AttachedTo != camera)
        return;
    m_AttachedTo = nullptr;
    camera->RemoveCommands(kWhenFlatShadows, &*m_shadowMapCmd);
    // The same list now serves to return the texture. Emptied first, it does not draw the casters
    // again when executed.
    m_shadowMapCmd->Clear();
    m_shadowMapCmd->GiveBack(kShadowTexture);
    m_shadowMapCmd->ExecuteNow();
}

void DescribePlaneShadow()
{
    using P = PlaneShadowComponent;
    // m_drawPassName is handed on only at a rebuild, so whoever changes it later has to call
    // SetDirty() as well.
    Describe<P, Component>("PlaneShadowComponent")
        .Data("shadowPlane", &P::shadowPlane)
        .Data("maxDistanceToMainCamera", &P::maxDistanceToMainCamera)
        .Data("m_drawPassName", &P::m_drawPassName)
        .Method("SetDirty", &P::SetDirty);
}
