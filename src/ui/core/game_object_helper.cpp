/*
 * Looks up scene objects and makes small changes to them for scripts, through static functions
 * that keep no state of their own. The searches for skinned renderers go through Skin, and an
 * actor's animation length goes through the look-up for its animator, so missing input is answered
 * in one place. DescribeGameObjectHelper puts the functions within reach of scripts by name.
 */
#include "src/ui/core/game_object_helper.h"

#include "engine/assets/builtin_store.h"
#include "engine/scene/scenes.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/shadows/volume_component.h"

#include <algorithm>

using tessel::SceneObject, tessel::Transform, tessel::Vec3;

SceneObject* GameObjectHelper::Find(const std::string& goName)
{
    return goName.empty() ? nullptr : tessel::Scenes::Find(goName);
}

Transform* GameObjectHelper::FindChild(Transform* tf, const std::string& childName)
{
    for (int i = 0; tf && i < tf->ChildCount(); ++i) {
        Transform* child = tf->Child(i);
        // A child's whole subtree is searched before its next sibling, so a deep match under the
        // first child wins over the second child itself. tf is not compared, only what lies below
        // it.
        Transform* found = child->GetOwner()->GetName() == childName ? child : FindChild(child, childName);
        if (found)
            return found;
    }
    return nullptr;
}

SceneObject* GameObjectHelper::CreateEmpty(const std::string& name, Transform* parent)
{
    auto* object = new SceneObject(name);
    if (parent)
        object->GetTransform()->SetParent(parent, false);
    return object;
}

void GameObjectHelper::SetGameObjectLayer(SceneObject* rootObj, int lyaer)
{
    if (!rootObj)
        return;
    // The root gets its layer even when it is inactive and the list below, of active objects,
    // leaves it out.
    rootObj->SetLayer(lyaer);
    for (Transform* transform : rootObj->AllInChildren<Transform>())
        transform->GetOwner()->SetLayer(lyaer);
}

tessel::SkinnedRenderer* GameObjectHelper::Skin(SceneObject* rootObj, size_t place)
{
    if (!rootObj)
        return nullptr;
    const auto skins = rootObj->AllInChildren<tessel::SkinnedRenderer>();
    // A place past the end gives null: with one skin, place 1 is not below the size 1.
    return place < skins.size() ? skins[place] : nullptr;
}

Vec3 GameObjectHelper::FindFirstSkinedMeshRenderBoundsExtent(SceneObject* rootObj)
{
    const tessel::SkinnedRenderer* skin = Skin(rootObj, 0);
    return skin ? skin->GetLocalBounds().m_Extents : Vec3(0);
}

float GameObjectHelper::GetActorAnimationLength(SceneObject* rootObj, const std::string& animName)
{
    return GetAnimTimeInAnimator(rootObj ? rootObj->GetInChildren<tessel::Animator>() : nullptr, animName);
}

float GameObjectHelper::GetAnimTimeInAnimator(tessel::Animator* anim, const std::string& name)
{
    // Empty slots are stepped over and the first clip of the name counts. A result of 0 can mean
    // no animator, no controller, no such clip or a clip without length.
    if (const tessel::Controller* controller = anim ? anim->GetController() : nullptr)
        for (auto& clip : controller->GetClips())
            if (clip && clip->GetName() == name)
                return clip->GetLength();
    return 0;
}

float GameObjectHelper::GetTextScale(tessel::Text* tex, const std::u16string& str, float length)
{
    if (!tex || str.empty() || length < 1)
        return 1;
    const float width = tex->WidthOf(str);
    // A text 200 wide gets 0.5 for a length of 100, and one 80 wide keeps 1.
    return width > length ? length / width : 1;
}

Vec3 GameObjectHelper::CalcGridHUDWorldPos(tessel::Camera* cameraMain, tessel::Camera* cameraHUD, Vec3 posWorld,
                                           float viewPosEdgeL, float viewPosEdgeR, float viewPosEdgeD,
                                           float viewPosEdgeU)
{
    if (!cameraMain || !cameraHUD)
        return Vec3(0);
    Vec3 at = cameraMain->WorldToViewport(posWorld);
    // Edges come from scripts: the wrong way round the lower one counts.
    at.x = std::max(viewPosEdgeL, std::min(at.x, viewPosEdgeR));
    at.y = std::max(viewPosEdgeD, std::min(at.y, viewPosEdgeU));
    // at.x and at.y are fractions of the main camera's view, which may fill only part of the
    // screen: 0.5 in a view that starts at pixel 200 and is 600 wide is pixel 500. at.z goes
    // through unclamped, so the depth is kept.
    const tessel::Rect view = cameraMain->GetPixelRect();
    return cameraHUD->ScreenToWorld({view.x + at.x * view.width, view.y + at.y * view.height, at.z});
}

void GameObjectHelper::SetCameraPostProcessTiltShiftEnable(SceneObject* cameraGO, bool enable)
{
    if (auto* effects = cameraGO ? cameraGO->Get<PostProcessing>() : nullptr)
        effects->SetTiltShiftActive(enable);
    else
        LogWrapper::LogError("找不到后处理组件!"); // there is no post-processing component
}

void GameObjectHelper::AddVolumeComponent(SceneObject* target)
{
    if (target && !target->Get<K4V::VolumeComponent>())
        target->Add<K4V::VolumeComponent>();
}

void GameObjectHelper::UnLoadUnUsedAsset()
{
    tessel::BuiltinStore::UnloadUnused();
}

void DescribeGameObjectHelper()
{
    using G = GameObjectHelper;
    // Scripts call by these strings, so changing one breaks its callers. GetOrAdd, a template, has
    // no address until a type is chosen.
    tessel::Describe<G>("GameObjectHelper")
        .Static("Find", &G::Find)
        .Static("FindChild", &G::FindChild)
        .Static("CreateEmpty", &G::CreateEmpty)
        .Static("SetGameObjectLayer", &G::SetGameObjectLayer)
        .Static("FindFirstSkinedMeshRender", &G::FindFirstSkinedMeshRender)
        .Static("FindSecondSkinedMeshRender", &G::FindSecondSkinedMeshRender)
        .Static("FindFirstSkinedMeshRenderBoundsExtent", &G::FindFirstSkinedMeshRenderBoundsExtent)
        .Static("GetActorAnimationLength", &G::GetActorAnimationLength)
        .Static("GetAnimTimeInAnimator", &G::GetAnimTimeInAnimator)
        .Static("GetTextScale", &G::GetTextScale)
        .Static("CalcGridHUDWorldPos", &G::CalcGridHUDWorldPos)
        .Static("SetCameraPostProcessTiltShiftEnable", &G::SetCameraPostProcessTiltShiftEnable)
        .Static("AddVolumeComponent", &G::AddVolumeComponent)
        .Static("UnLoadUnUsedAsset", &G::UnLoadUnUsedAsset);
}
