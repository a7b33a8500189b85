#include "src/effects/screen/scene_camera_activer.h"

#include "engine/assets/passing_assets.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/camera_wishes.h"
#include "src/render/postfx/graphics_utils.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

namespace {

constexpr int kMaskQueue = 1950; // just before the opaque geometry, which its depth then cuts off below the ground

// By scene camera: the field of view and the orthographic size that the main one last gave it.
std::unordered_map<int32_t, std::pair<float, float>> s_Zooms;

void AddMaskQuad(Transform* parent)
{
    SceneObject* quad = MakePrimitive(Mesh::Quad());
    quad->SetName("_TransparentZWriteQuad_");
    Transform& place = *quad->GetTransform();
    place.SetParent(parent, false);
    place.SetPosition({0, -0.5f, 0});
    place.SetEuler({90, 0, 0});
    place.SetLocalScale(Vec3(35));

    Shader* shader = GraphicUtli::Find("K4V/FX/Other/LotteryMask");
    if (!shader)
        return;
    auto* material = PassingAssets::Add(new Material(shader));
    material->Set("_Color", Color{1, 1, 1, 0.01f});
    material->SetRenderQueue(kMaskQueue);
    quad->Get<Renderer>()->SetSharedMaterial(material);
}

Transform* FindSceneCamera(const Camera& main)
{
    return main.GetTransform()->Find(SceneCameraActiver::kSceneCameraName);
}

bool HasSceneCamera(const Camera& main)
{
    return FindSceneCamera(main);
}

void SetSceneCamera(Camera& main, bool wanted)
{
    const Transform* there = FindSceneCamera(main);
    if (there && !wanted)
        DestroyNow(there->GetOwner()); // with the quad
    if (there || !wanted)
        return;
    auto* object = new SceneObject(SceneCameraActiver::kSceneCameraName);
    object->GetTransform()->SetParent(main.GetTransform(), false);
    Camera* scene = object->Add<Camera>();
    CopyCameraSettings(main, *scene);
    scene->SetClear(CameraWishes::Clear[main].Original()); // the main camera may clear only the depth already
    scene->SetAspect(main.GetOwnAspect());                 // else it would keep the screen's shape of this moment
    scene->SetDepth(main.GetDepth() - 5);
    s_Zooms[scene->Id()] = {scene->GetFieldOfView(), scene->GetOrthographicSize()};
    scene->SetCullingMask(LayerMask("Scene"));
    AddMaskQuad(object->GetTransform());
}

WishesOf<Camera, bool> s_SceneCameras(HasSceneCamera, SetSceneCamera);

} // namespace

void SceneCameraActiver::OnEnable()
{
    ++ActiveCount;
    Camera* main = Camera::Main();
    if (!main)
        return;
    const int layerBit = LayerMask("Scene");
    if (layerBit == 0)
        return LogWrapper::LogError("[SceneCameraActiver] there is no layer \"Scene\": the main camera stays as it is");
    m_SceneCamera = s_SceneCameras[*main].Want(true); // before the next: it clears as the main camera did
    m_MainCameraClear = CameraWishes::Clear[*main].Want(ClearFlags::DepthOnly);
    m_MainCameraLayers = CameraWishes::Layers[*main].Want({.m_Off = layerBit});
    m_MainCamera = main;
    Camera::s_BeforeCull.Add({this, &SceneCameraActiver::FollowMainCamera});
}

void SceneCameraActiver::FollowMainCamera(Camera* camera)
{
    if (!m_MainCamera || camera->GetTransform() != FindSceneCamera(*m_MainCamera))
        return;
    // A value of a script's own stays; one that is no number does not count as such.
    auto& [view, size] = s_Zooms[camera->Id()];
    if (!std::islessgreater(camera->GetFieldOfView(), view))
        camera->SetFieldOfView(view = m_MainCamera->GetFieldOfView());
    if (!std::islessgreater(camera->GetOrthographicSize(), size))
        camera->SetOrthographicSize(size = m_MainCamera->GetOrthographicSize());
}

void SceneCameraActiver::OnDisable()
{
    if (--ActiveCount == 0)
        s_Zooms.clear();
    Camera::s_BeforeCull.Remove({this, &SceneCameraActiver::FollowMainCamera});
    m_SceneCamera = m_MainCameraClear = m_MainCameraLayers = {};
}

void DescribeSceneCameraActiver()
{
    Describe<SceneCameraActiver, Component>("SceneCameraActiver");
}
