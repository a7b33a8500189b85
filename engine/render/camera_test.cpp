/*
 * Draws whole frames and checks what cameras did in them, in two ways: the recorded GPU commands,
 * shortened to text by Briefs, and a trace string to which Listener and the handlers of
 * TraceEvents append in the order they are called. Most tests work on the fixture's camera, named
 * Main, and also check the errors that it collected in m_Errors. The later ones leave the order of
 * the pass for coordinates, projections, culling groups and volumes.
 */
#include "engine/assets/assets.h"
#include "engine/render/culling_group.h"
#include "engine/render/light.h"
#include "engine/render/quality.h"
#include "engine/render/volume.h"
#include "engine/testing/render_test_base.h"
#include "engine/ui/canvas.h"

#include <gmock/gmock.h>

namespace tessel {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using CameraTest = RenderTest;

// Implements both listener interfaces, so the same component can sit on a camera or beside a
// renderer. Its entries read "name.what", without the brackets that mark the static events.
struct Listener : Component, ICameraListener, IRenderListener {
    void OnBeforeCull() override { Write("cull", m_AtCull); }
    void OnBeforeRender() override { Write("before", m_AtRender); }
    void OnAfterRender() override { Write("after"); }
    void OnWillRender(Camera&) override { Write("will"); }
    void OnRenderObject(Camera&) override { Write("object"); }
    void Write(const char* what, const std::function<void()>& then = nullptr)
    {
        // Written before the hook runs, so the trace shows the call even if the hook throws or
        // destroys something.
        SceneTest::s_Trace += m_Name + "." + what + " ";
        if (then)
            then();
    }
    std::function<void()> m_AtCull, m_AtRender;
};

Listener* Listen(const Component* beside, const char* name)
{
    auto* listener = beside->GetOwner()->Add<Listener>();
    listener->SetName(name);
    return listener;
}

struct Effect : Component, IImageEffect {
    void OnImage(RenderTexture* from, RenderTexture* to) override
    {
        // Throws before the blit, so a failing effect leaves no command in the record.
        if (m_Fails)
            throw std::runtime_error("no shader");
        RenderTexture::Blit(from, to, m_Material.Get());
    }
    Ref<Material> m_Material;
    bool m_Fails = false;
};

Effect* AddEffect(const Camera* camera, const char* shader)
{
    auto* effect = camera->GetOwner()->Add<Effect>();
    effect->m_Material = MakeMaterial(shader);
    return effect;
}

// Entries carry the name of the camera that is passed in, which tells nested passes apart in the
// trace.
void TraceEvents()
{
    auto trace = [](const char* what) {
        return
            [what](Camera* camera) { SceneTest::s_Trace += "[" + camera->GetOwner()->GetName() + " " + what + "] "; };
    };
    Camera::s_BeforeCull.Add(trace("cull"));
    Camera::s_BeforeRender.Add(trace("before"));
    Camera::s_AfterRender.Add(trace("after"));
}

TEST_F(CameraTest, AFrameOfATemplateIsDrawnInOrder)
{
    // Only the cameras of the template should draw, so the fixture's own goes first.
    DestroyNow(m_Camera->GetOwner());
    // Glass gets queue 3000 and thus the transparent round; other names get 2000 and the opaque
    // one.
    Template::s_FindAsset = [](const std::string& name, const std::string&) -> Object* {
        return name == "cube" ? static_cast<Object*>(Mesh::Cube()) : MakeMaterial(name, name == "Glass" ? 3000 : 2000);
    };
    // Hud comes first here but has Depth 5, so World with depth 0 draws before it. Mask 32 is bit
    // 5, the layer of Spark, and mask 1 is layer 0. Spark's centre lies behind the camera at z =
    // -5, but its extent of 9 reaches z = 4, so it is seen; Behind has no such bounds and must not
    // appear.
    SceneObject* scene = ShowTemplate(R"({"name": "Scene", "children": [
        {"name": "Hud", "components": [{"type": "Camera", "Depth": 5, "CullingMask": 32}]},
        {"name": "World", "tag": "MainCamera", "components": [{"type": "Camera", "CullingMask": 1, "Aspect": 2}]},
        {"name": "Sun", "components": [{"type": "Light", "Shadows": 2, "CullingMask": 1}]},
        {"name": "Window", "transform": {"LocalPosition": [0, 0, 5]}, "components": [{"type": "MeshFilter", "Mesh": {"asset": "cube"}},
            {"type": "MeshRenderer", "SharedMaterials": [{"asset": "Glass"}, {"asset": "Wood"}]}]},
        {"name": "Behind", "transform": {"LocalPosition": [0, 0, -5]}, "components": [{"type": "FlareRenderer", "SharedMaterials": [{"asset": "Glass"}]}]},
        {"name": "Spark", "layer": "UI", "transform": {"LocalPosition": [0, 0, -5]}, "components": [
            {"type": "ParticleRenderer", "LocalBounds": {"extents": [9, 9, 9]}, "SharedMaterials": [{"asset": "Glass"}]}]}]})");
    Camera* world = Camera::Main();
    EXPECT_EQ(world->GetAspect(), 2);
    AddEffect(world, "Bloom");
    // A std::list keeps its elements in place as it grows; the camera holds pointers to them.
    std::list<CommandBuffer> lists;
    // The lists are added from the last event to the first, so the order expected below can only
    // come from the events.
    for (int event = int(CameraEvent::BeforeImageEffects); event >= int(CameraEvent::BeforeReflections); --event) {
        lists.emplace_back().BeginSample(NameOf(CameraEvent(event)));
        world->AddCommands(CameraEvent(event), &lists.back());
    }
    // While a light's lists run, Current is its shadow map and Camera the image of the camera, as
    // the expected blit shows.
    lists.emplace_back().Blit(RenderTarget::Current(), RenderTarget::Camera());
    scene->GetInChildren<Light>()->AddCommands(&lists.back());

    // Window has Glass in slot 0 and Wood in slot 1, yet Wood draws first, being opaque. Hud has
    // no effect and draws straight to the screen; it gets no shadow map because the Sun's mask 1
    // shares no bit with 32.
    EXPECT_THAT(
        Briefs(DrawFrame()),
        ElementsAre(
            "Camera World -> CameraImage", "ShadowMap Sun -> ShadowMap", "Blit ShadowMap -> CameraImage",
            "BeginSample BeforeReflections", "BeginSample BeforeForwardOpaque", "Draw Window -> CameraImage with Wood",
            "BeginSample AfterForwardOpaque", "BeginSample BeforeImageEffectsOpaque", "BeginSample BeforeForwardAlpha",
            "Draw Window -> CameraImage with Glass", "BeginSample AfterForwardAlpha", "BeginSample BeforeImageEffects",
            "Blit CameraImage -> Screen with Bloom", "Camera Hud -> Screen", "Draw Spark -> Screen with Glass"));
    Quality::SetShadows(ShadowQuality::Off);
    EXPECT_THAT(Only(RenderCommand::ShadowMap, DrawFrame()), IsEmpty());
    // Pooled textures must all be back once the frames are over.
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
    EXPECT_THAT(m_Errors, IsEmpty());
}

TEST_F(CameraTest, AListenerRendersAnotherCameraBeforeAnybodyElseHearsOfItsOwn)
{
    Camera* second = (new SceneObject("Second"))->Add<Camera>();
    // Disabled, so it draws only through the explicit Render in the hook below.
    second->SetEnabled(false);
    // With mask 0 it sees no renderer, so "seen.will" can come from Main's pass alone.
    second->SetCullingMask(0);
    Listener *first = Listen(m_Camera, "a"), *late = Listen(m_Camera, "b");
    late->SetEnabled(false);
    first->m_AtCull = [&] { second->Render(); };
    Listen(MakeCube("Seen", {0, 0, 5}), "seen");
    Listen(MakeCube("Unseen", {0, 0, -5}), "unseen");
    TraceEvents();
    // Enables b for Main and disables it for any other camera. Had Second rendered after Main's
    // turn here, b would be off again and "b.before" missing.
    Camera::s_BeforeCull.Add([&](Camera* camera) { late->SetEnabled(camera == m_Camera); });
    DrawFrame();
    // Both cubes get OnRenderObject from each pass, but only the one in front of Main gets
    // OnWillRender. In Second's pass b is still disabled and silent.
    EXPECT_EQ(TakeTrace(), "a.cull [Second cull] [Second before] [Second after] a.object seen.object unseen.object "
                           "[Main cull] seen.will [Main before] a.before b.before [Main after] a.after b.after "
                           "a.object b.object seen.object unseen.object ");
}

TEST_F(CameraTest, AnythingMayEndOrFailDuringThePass)
{
    Camera *doomed = (new SceneObject("Doomed"))->Add<Camera>(), *never = (new SceneObject("Never"))->Add<Camera>();
    Renderer* cube = MakeCube("Cube", {0, 0, 5}, MakeMaterial("Wood"));
    auto list = std::make_unique<CommandBuffer>();
    list->BeginSample("gone");
    m_Camera->AddCommands(CameraEvent::BeforeForwardAlpha, list.get());
    Listener *first = Listen(m_Camera, "a"), *second = Listen(m_Camera, "b");
    // Runs after culling: the cube is already among the seen renderers and must be dropped when
    // drawing, as must the list that is destroyed while still added to the camera. The nested
    // Render is refused with an error and no exception, so the throw after it is reached.
    first->m_AtRender = [&] {
        DestroyNow(second);
        DestroyNow(cube->GetOwner());
        DestroyNow(never->GetOwner());
        list.reset();
        m_Camera->Render();
        throw std::runtime_error("oops");
    };
    // c destroys its own camera in the first callback of that camera's pass, so neither "[Doomed
    // cull]" nor a Camera command may follow.
    Listen(doomed, "c")->m_AtCull = [&] { DestroyNow(doomed->GetOwner()); };
    TraceEvents();
    EXPECT_THAT(Briefs(DrawFrame()), ElementsAre("Camera Main -> Screen"));
    // "b.before" is missing because a destroyed b just before its turn. "c.object" belongs to
    // Main's pass, when Doomed still lived.
    EXPECT_EQ(TakeTrace(),
              "a.cull b.cull [Main cull] [Main before] a.before [Main after] a.after a.object c.object c.cull ");
    EXPECT_THAT(m_Errors, ElementsAre(HasSubstr("inside its own rendering"), HasSubstr("oops")));
    EXPECT_THAT(m_Camera->Commands(CameraEvent::BeforeForwardAlpha), IsEmpty());
}

TEST_F(CameraTest, TheImageGoesThroughEveryEffectThatWorks)
{
    Effect *first = AddEffect(m_Camera, "First"), *last = AddEffect(m_Camera, "Last");
    auto blits = [] { return Briefs(Only(RenderCommand::Blit, DrawFrame())); };
    EXPECT_THAT(blits(),
                ElementsAre("Blit CameraImage -> EffectImage with First", "Blit EffectImage -> Screen with Last"));
    last->m_Fails = true;
    // The failed last effect is replaced by a plain copy, which keeps what First made.
    EXPECT_THAT(blits(), ElementsAre("Blit CameraImage -> EffectImage with First", "Blit EffectImage -> Screen"));
    first->SetEnabled(false);
    last->SetEnabled(false);
    // With no effect running the camera draws directly to the screen and nothing is left to copy.
    EXPECT_THAT(blits(), IsEmpty());
    m_Camera->SetForceIntoTexture(true);
    EXPECT_THAT(blits(), ElementsAre("Blit CameraImage -> Screen"));
}

TEST_F(CameraTest, ConversionsAndCanvasesFollowTargetAndViewRect)
{
    m_Camera->SetViewRect({0.5f, 0, 0.5f, 0.5f});
    // The screen is 1920 by 1080: x = 0.5 * 1920 = 960, width 960, height 0.5 * 1080 = 540.
    EXPECT_EQ(m_Camera->GetPixelRect(), (Rect{960, 0, 960, 540}));
    // A point straight ahead lands in the middle of the view rect: 960 + 960 / 2 = 1440 and 540 /
    // 2 = 270. z stays the distance of 7.
    EXPECT_EQ(m_Camera->WorldToScreen({0, 0, 7}), Vec3(1440, 270, 7));
    EXPECT_LT(glm::distance(m_Camera->ScreenToWorld(m_Camera->WorldToScreen({1, 2, 7})), Vec3(1, 2, 7)), 0.01f);

    auto* canvas = ShowTemplate(R"({"name": "Canvas", "rect": {}, "components": [{"type": "Canvas"}]})")->Get<Canvas>();
    canvas->SetWorldCamera(m_Camera);
    // The pixel is the top right corner of the view rect. Local points count from the canvas's
    // centre, hence half its size of 960 by 540.
    const Vec2 corner = *ScreenToLocal(canvas->GetTransform()->Place(), {1920, 540}, m_Camera);
    EXPECT_LT(glm::distance(corner, canvas->GetTransform()->GetSize() / 2.0f), 0.5f);
    EXPECT_LT(glm::distance(corner, Vec2(480, 270)), 0.5f);

    m_Camera->SetAspect(3);
    m_Camera->SetTarget(new RenderTexture(200, 400));
    // SetTarget dropped the aspect of 3. The view rect now covers 100 by 200 pixels of the
    // texture, which gives 0.5.
    EXPECT_EQ(m_Camera->GetAspect(), 0.5f);
    EXPECT_EQ(m_Camera->WorldToScreen({0, 0, 7}), Vec3(150, 100, 7));

    // A point on the near plane, slightly above the axis; view space looks along negative z. Into
    // a texture its y must turn negative, and its depth must be 0.
    const Vec4 top = Camera::GpuProjection(m_Camera->GetProjection(), true) * Vec4(0, 0.1f, -m_Camera->GetNear(), 1);
    EXPECT_LT(top.y, 0);
    EXPECT_NEAR(top.z, 0, 1e-5f);
}

TEST_F(CameraTest, EveryAspectGivesAProjection)
{
    for (float aspect : {NAN, INFINITY, -1.0f, std::numeric_limits<float>::epsilon()}) {
        // Written through the field's description because SetAspect would reset values that are
        // not above 0.
        TypeOf<Camera>()->FindField("m_Aspect")->Set(static_cast<Object*>(m_Camera), Value(aspect));
        // isnormal rejects zero, infinity, NaN and subnormal numbers alike.
        EXPECT_TRUE(std::isnormal(m_Camera->GetProjection()[0][0])) << aspect;
    }
}

TEST_F(CameraTest, ACullingGroupTellsChangesOnly)
{
    auto group = std::make_unique<CullingGroup>();
    SharedList<Sphere> spheres({{{0, 0, 10}, 1}, {{0, 0, -30}, 1}, {{0, 0, 20}, 1}});
    group->SetCamera(m_Camera);
    group->SetSpheres(spheres);
    // The third sphere is beyond the count, so it must never be reported although it is in view.
    group->SetCount(2);
    group->SetDistances({9.5f, 100});
    group->SetReferenceTransform(m_Camera->GetTransform());
    std::vector<std::tuple<int, bool, int>> heard;
    group->m_OnChanged = [&](const CullingEvent& e) { heard.emplace_back(e.m_Index, e.m_IsVisible, e.m_Band); };
    auto next = [&] {
        DrawFrame();
        return std::exchange(heard, {});
    };
    // Bands go by the distance to the surface: 10 - 1 = 9 is below 9.5 and gives band 0, 30 - 1 =
    // 29 gives band 1. By its centre, sphere 0 would be in band 1.
    EXPECT_THAT(next(), ElementsAre(std::tuple(0, true, 0), std::tuple(1, false, 1)));
    EXPECT_THAT(next(), IsEmpty());
    // Changed in the shared list without another SetSpheres. The sphere now reaches from z = -61
    // to 1, so it encloses the camera: visible, at distance 0.
    spheres.Items()[1].m_Radius = 31;
    EXPECT_THAT(next(), ElementsAre(std::tuple(1, true, 0)));
    // Added behind the first handler, which therefore still notes the event before the group is
    // gone.
    group->m_OnChanged.Add([&](const CullingEvent&) { group.reset(); });
    m_Camera->GetTransform()->SetPosition({0, 0, -200});
    // Sphere 0 is now 210 - 1 = 209 away, past the last distance, hence band 2. Sphere 1 would
    // change too, at 170 - 31 = 139, but the group ended during the first event.
    EXPECT_THAT(next(), ElementsAre(std::tuple(0, true, 2)));
}

struct Glow : VolumeEffect {
    bool IsEnabledAndSupported(const VolumeContext&) const override { return m_Power->m_Value > 0; }
    void Render(VolumeContext& context) override
    {
        context.m_Commands.SetGlobal("Glow", Vec2(m_Power->m_Value, m_Reach->m_Value));
        VolumeEffect::Render(context);
    }
    // The defaults matter to the test: a setting that no volume overrides must reach Render as 7.
    VolumeField<float> m_Power{1.0f}, m_Reach{7.0f};
};

TEST_F(CameraTest, VolumesGiveTheirOverriddenSettingsToTheEffect)
{
    // Ties the names used in the profile's JSON to the fields, so it has to come before the
    // profile is made.
    Describe<Glow, VolumeEffect>("Glow").Data("power", &Glow::m_Power).Data("reach", &Glow::m_Reach);
    auto* shared =
        static_cast<VolumeProfile*>(Assets::Make(AssetKind::Data, "dusk", R"({"type": "VolumeProfile", "Effects": [
        {"type": "Glow", "power": {"Value": 2, "Override": true}, "reach": {"Value": 99}}, {"type": "Camera"}]})"));
    // Camera is a known type but no volume effect: it is reported and left out, while Glow still
    // loads.
    EXPECT_THAT(m_Errors, ElementsAre(HasSubstr("no volume effect \"Camera\"")));
    m_Camera->GetOwner()->Add(Type::Find("VolumeLayer"));
    auto* volume = ShowTemplate(R"({"components": [{"type": "Volume", "Priority": 1}]})")->Get<Volume>();
    volume->SetSharedProfile(shared);
    EXPECT_THAT(Briefs(OfList("Volumes", DrawFrame())), ElementsAre("SetGlobal Glow", "Blit CameraImage -> Screen"));
    // power is overridden with 2; reach has the value 99 but no Override, so the default 7 stays.
    EXPECT_EQ(Shader::GetGlobal("Glow").To<Vec4>(), Vec4(2, 7, 0, 0));

    // Profile() gives the volume a copy of its own, so the shared one keeps its 2. Power 0 turns
    // Glow off, and only the plain copy to the screen remains.
    volume->Profile()->Get<Glow>()->m_Power->m_Value = 0;
    EXPECT_EQ(shared->Get<Glow>()->m_Power->m_Value, 2);
    EXPECT_THAT(Briefs(DrawFrame()), ElementsAre("Camera Main -> CameraImage", "Blit CameraImage -> Screen"));
}

} // namespace
} // namespace tessel
