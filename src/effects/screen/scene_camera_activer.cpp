#include "src/effects/screen/scene_camera_activer.h"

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

// Of all instances together: the last to end need not be the first that began.
struct SceneSplit {
    Ref<Camera> m_MainCamera;
    Ref<SceneObject> m_SceneCamera;
    Ref<Material> m_QuadMaterial;
    Wish m_MainCameraLayers; // without "Scene"
};
SceneSplit s_Split;

Material* AddMaskQuad(Transform* parent) // its material, if it has got one of its own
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
        return nullptr;
    auto* material = new Material(shader);
    material->Set("_Color", Color{1, 1, 1, 0.01f});
    material->SetRenderQueue(kMaskQueue);
    quad->Get<Renderer>()->SetSharedMaterial(material);
    return material;
}

} // namespace

void SceneCameraActiver::OnEnable()
{
    Camera* main = Camera::Main();
    if (++ActiveCount != 1 || !main)
        return;
    const int layerBit = LayerMask("Scene");
    if (layerBit == 0)
        return LogWrapper::LogError("[SceneCameraActiver] there is no layer \"Scene\": the main camera stays as it is");

    auto* object = new SceneObject(kSceneCameraName);
    object->GetTransform()->SetParent(main->GetTransform(), false);
    Camera* scene = object->Add<Camera>();
    CopyCameraSettings(*main, *scene);
    scene->SetCullingMask(layerBit);
    scene->SetDepth(main->GetDepth() - 5);
    main->SetClear(ClearFlags::DepthOnly);
    s_Split = {main, object, AddMaskQuad(object->GetTransform()),
               CameraWishes::Layers[*main].Want({.m_Off = layerBit})};
}

void SceneCameraActiver::OnDisable()
{
    if (--ActiveCount != 0)
        return;
    const SceneSplit split = std::exchange(s_Split, {});
    if (Camera* main = split.m_MainCamera.Get())
        main->SetClear(ClearFlags::Skybox);
    DestroyNow(split.m_SceneCamera.Get()); // with the quad
    DestroyNow(split.m_QuadMaterial.Get());
}

void DescribeSceneCameraActiver()
{
    Describe<SceneCameraActiver, Component>("SceneCameraActiver");
}
