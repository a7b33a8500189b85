// Look-ups and small operations on scene objects for scripts, which may hand in none: it has nothing and changes
// nothing.
#pragma once
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/ui/text.h"

struct GameObjectHelper {
    using SceneObject = tessel::SceneObject;

    static SceneObject* Find(const std::string& goName); // an active one, by name or path
    static tessel::Transform* FindChild(tessel::Transform* tf,
                                        const std::string& childName); // depth first, inactive too
    static SceneObject* CreateEmpty(const std::string& name, tessel::Transform* parent);
    static void SetGameObjectLayer(SceneObject* rootObj, int lyaer); // with its active descendants
    template <class T>
    static T& GetOrAdd(SceneObject& object)
    {
        T* found = object.Get<T>();
        return found ? *found : *object.Add<T>();
    }

    // Among the active ones of the object and its descendants.
    static tessel::SkinnedRenderer* FindFirstSkinedMeshRender(SceneObject* rootObj) { return Skin(rootObj, 0); }
    static tessel::SkinnedRenderer* FindSecondSkinedMeshRender(SceneObject* rootObj) { return Skin(rootObj, 1); }
    static tessel::Vec3 FindFirstSkinedMeshRenderBoundsExtent(SceneObject* rootObj);         // half of its size
    static float GetActorAnimationLength(SceneObject* rootObj, const std::string& animName); // seconds; 0 when missing
    static float GetAnimTimeInAnimator(tessel::Animator* anim, const std::string& name);

    static float GetTextScale(tessel::Text* tex, const std::u16string& str, float length); // so that it fits; at most 1
    // Where a HUD shows a point of the world that it keeps within these edges of the view, 0…1.
    static tessel::Vec3 CalcGridHUDWorldPos(tessel::Camera* cameraMain, tessel::Camera* cameraHUD,
                                            tessel::Vec3 posWorld, float viewPosEdgeL, float viewPosEdgeR,
                                            float viewPosEdgeD, float viewPosEdgeU);

    static void SetCameraPostProcessTiltShiftEnable(SceneObject* cameraGO, bool enable);
    static void AddVolumeComponent(SceneObject* target); // once
    static void UnLoadUnUsedAsset();

private:
    static tessel::SkinnedRenderer* Skin(SceneObject* rootObj, size_t place);
};

void DescribeGameObjectHelper();
