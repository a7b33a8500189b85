// Small services of screens for scripts and native code, and the book of every UI object made here: it pairs an
// instance with its load request, so that one call releases both.
#pragma once
#include "engine/ui/event_system.h"
#include "src/resource/res_request.h"

class ATransitionComponent;
class UI3DModule;

struct UIHelper {
    using SceneObject = tessel::SceneObject;

    // An active instance of the template, or none with an error line. Release it with DestroyGameObject; when it ends
    // another way, its request goes in the same frame. Its clones hold the resource, too.
    static SceneObject* GetGameObject(const std::string& name);
    static tessel::Routine AsyncGetGameObject(std::string uiName, ResRequestPtr request); // it is request->Obj()
    static void DestroyGameObject(SceneObject* o);                                        // any object
    static void DestroyGameObject(tessel::Component* o) { DestroyGameObject(o ? o->GetOwner() : nullptr); }
    // For what is made of a loaded template: its parts and their clones hold the resource until they end.
    static void HoldResource(SceneObject& object, const ResRequest& request);
    // A copy of the instance of a handle gets a handle of its own.
    static ResRequestPtr HandleForCopy(const ResRequest& source, SceneObject& copy);

    // The caller disposes the request. Names that lead out of a folder are refused.
    static ResRequestPtr SyncLoadAsset(const std::string& name, LoadType loadType);
    static tessel::Routine AsyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request);
    static bool HasResource(const std::string& name);

    static void SetActive(SceneObject* go, bool active);
    static void SetActive(tessel::Component* cmp, bool active) { SetActive(cmp ? cmp->GetOwner() : nullptr, active); }

    static void SetRectTransformToFillFullScreen(tessel::UiTransform* rt);
    static void SetAsLastSibling(SceneObject* o);
    static void RefreshLayout(tessel::UiTransform* rectTrans);
    static tessel::Vec3 ScreenPointToWorldPointInRectangle(tessel::UiTransform* rect, tessel::Vec2 screenPoint,
                                                           tessel::Camera* cam); // zero when it meets no point
    static tessel::Bounds GetBounds(tessel::UiTransform* rect);
    static tessel::SharedList<tessel::Hit> CreateEventSystemRaycastResultList() { return {}; }

    static void AddCameraBlur(tessel::Camera* camera, const std::string& scopeTextureName, int32_t safeAreaWidth,
                              int32_t iterations, float blurSpread, int32_t downSample);
    static void RemoveCameraBlur(tessel::Camera* camera);
    static void EnableCameraBlur(tessel::Camera* camera, bool isEnable);
    static void UpdateCameraBlurAlpha(tessel::Camera* camera, float alpha);

    static int32_t GameStartType();
    static std::vector<ATransitionComponent*> GetAllTransitionComponents(SceneObject* obj); // active ones
    static UI3DModule* CreateUI3DModule(const std::string& ui_name);                        // none when all are lent
    static void RemoveAllUI3DModules();
    static void InvokeBangWidthChangeListeners(int32_t uiBangWith);
    static tessel::Object* CreateTMPInputValidator(); // for a text input field; the folder of widgets has its class

    static void ReleaseDestroyed(); // for the frame
};

void DescribeUIHelper();
