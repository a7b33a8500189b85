/*
 * Creates, books and releases UI objects, and offers small helpers for layout, camera blur and 3D
 * modules. A name passes ManagerFor, the resource manager fills a request, and Track enters the
 * instance in the book, lets its parts hold the resource and switches it on. The entry leaves the
 * book in DestroyGameObject, or in ReleaseDestroyed when the object ended some other way, and its
 * request is disposed at that moment. The blur functions work on the component at the camera's own
 * object and do nothing without a camera.
 */
#include "src/ui/core/ui_helper.h"

#include "engine/assets/data_asset.h"
#include "engine/data/files.h"
#include "engine/device/system_info.h"
#include "engine/scene/scenes.h"
#include "engine/ui/layout_queue.h"
#include "src/base/game_tool.h"
#include "src/luahost/script_manager.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/core/components/a_transition_component.h"
#include "src/ui/core/components/blur.h"
#include "src/ui/core/models/ui_3d_manager.h"
#include "src/ui/core/ui_core_above.h"

using tessel::SceneObject;
using tessel::UiTransform;

namespace {

struct Entry {
    tessel::Ref<SceneObject> m_Object;
    ResRequestPtr m_Request;
};
// Only Track adds entries, and each is taken out before its request is disposed, so the book
// disposes no request twice.
std::map<int32_t, Entry> uis; // by object id

SceneObject* Track(const std::string& name, const ResRequestPtr& request)
{
    const tessel::Ref<SceneObject> object = request ? request->ObjAs<SceneObject>() : nullptr;
    if (!object) {
        LogWrapper::LogError("UIHelper GetGameObject null ", name);
        return nullptr;
    }
    // The entry is made before SetActive, because that may run scripts which destroy the object at
    // once; DestroyGameObject then already finds the request to dispose.
    uis[object->Id()] = {object, request};
    UIHelper::HoldResource(*object, *request);
    object->SetActive(true);
    return object.Get(); // none when its own scripts ended it
}

// The resource manager, when the name may go there: names come from scripts and texts.
ResourceManager* ManagerFor(const std::string& name)
{
    // The join with an empty folder serves only as a test of the name. Callers must expect null
    // and treat it as a failed load.
    if (tessel::Files::SafeJoin("", name))
        return ResourceManager::Instance();
    LogWrapper::LogError("UIHelper refuses the resource name ", name);
    return nullptr;
}

} // namespace

SceneObject* UIHelper::GetGameObject(const std::string& name)
{
    return Track(name, SyncLoadAsset(name, LoadType::SceneObject));
}

tessel::Routine UIHelper::AsyncGetGameObject(std::string uiName, ResRequestPtr request)
{
    // The parameters are taken by value, so they live in the coroutine and outlast the caller
    // across this wait; references could dangle. After a refused name the request holds no object,
    // and Track writes the error line.
    if (ResourceManager* manager = ManagerFor(uiName))
        co_await manager->AsyncLoadAsset(uiName, LoadType::SceneObject, request);
    Track(uiName, request);
}

void UIHelper::HoldResource(SceneObject& object, const ResRequest& request)
{
    using Resources = std::pair<Use<ABInfo>, std::shared_ptr<const void>>; // a cell may show its window's, too
    const tessel::Transform* parent = object.GetTransform()->GetParent();
    // One pair is shared by all the parts, so the resource goes with its last holder: a child that
    // a script moves elsewhere keeps it although the rest of the instance is gone. The parent's
    // own hold is packed in with it.
    const auto resource =
        std::make_shared<Resources>(Use<ABInfo>(request.GetABInfo()), parent ? parent->GetOwner()->Held() : nullptr);
    for (const tessel::Transform* part : object.AllInChildren<tessel::Transform>(true)) // scripts may take it out
        if (!part->GetOwner()->Held()) // what has filled a slot holds its own
            part->GetOwner()->Hold(resource);
}

void UIHelper::DestroyGameObject(SceneObject* o)
{
    if (!o)
        return;
    // Taking the entry out first means that a second call for the same object finds nothing to
    // dispose. An object that was not made here has no entry and is simply destroyed.
    if (auto entry = uis.extract(o->Id()))
        entry.mapped().m_Request->Dispose();
    tessel::Destroy(o);
}

ResRequestPtr UIHelper::HandleForCopy(const ResRequest& source, SceneObject& copy)
{
    // Nothing is loaded: the new request shares the name, asset and bundle of the source but
    // points at the copy, and it is marked ready only after the object is set. It is not entered
    // in the book, so DestroyGameObject on the copy does not dispose it.
    auto request = std::make_shared<ResRequest>(source.m_Name);
    request->UseAssetInfo(source.GetAssetInfo());
    request->UseABInfo(source.GetABInfo());
    request->m_LoadType = LoadType::SceneObject;
    request->SetObj(&copy);
    request->SetReady();
    return request;
}

void UIHelper::ReleaseDestroyed()
{
    for (auto entry = uis.begin(); entry != uis.end();)
        if (entry->second.m_Object) {
            ++entry;
        } else {
            // Our own pointer keeps the request alive after the erase has dropped the entry's; the
            // erase also gives the next place to go on from.
            const ResRequestPtr request = entry->second.m_Request;
            entry = uis.erase(entry);
            request->Dispose();
        }
}

ResRequestPtr UIHelper::SyncLoadAsset(const std::string& name, LoadType loadType)
{
    ResourceManager* manager = ManagerFor(name);
    return manager ? manager->SyncLoadAsset(name, loadType) : nullptr;
}

tessel::Routine UIHelper::AsyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request)
{
    if (ResourceManager* manager = ManagerFor(name))
        co_await manager->AsyncLoadAsset(name, loadType, request);
    // The line is written after a refused name, too, so it is no sign of success.
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res]  UIHelper AsyncLoadAsset finish ", name);
}

bool UIHelper::HasResource(const std::string& name)
{
    ResourceManager* manager = ManagerFor(name);
    return manager && manager->HasResource(name);
}

void UIHelper::SetActive(SceneObject* go, bool active)
{
    if (go)
        go->SetActive(active);
}

void UIHelper::SetRectTransformToFillFullScreen(UiTransform* rt)
{
    if (!rt)
        return;
    rt->SetLocalScale(tessel::Vec3(1));
    // Anchors at both corners of the parent with no size of its own make the rectangle as large as
    // the parent: on a canvas 1920 wide it reaches 960 to each side of its centre. The rotation
    // stays as it is.
    rt->SetAnchorMin(tessel::Vec2(0));
    rt->SetAnchorMax(tessel::Vec2(1));
    rt->SetSizeDelta(tessel::Vec2(0));
    rt->SetAnchoredPosition(tessel::Vec2(0));
}

void UIHelper::SetAsLastSibling(SceneObject* o)
{
    if (o)
        o->GetTransform()->MoveToFront();
}

void UIHelper::RefreshLayout(UiTransform* rectTrans)
{
    tessel::LayoutQueue::RebuildNow(rectTrans);
}

tessel::Vec3 UIHelper::ScreenPointToWorldPointInRectangle(UiTransform* rect, tessel::Vec2 screenPoint,
                                                          tessel::Camera* cam)
{
    // Without a rectangle the answer is zero, too, so a caller cannot tell this or a miss from a
    // true hit at the origin.
    return rect ? tessel::ScreenToWorld(rect->Place(), screenPoint, cam).value_or(tessel::Vec3(0)) : tessel::Vec3(0);
}

tessel::Bounds UIHelper::GetBounds(UiTransform* rect)
{
    if (!rect)
        return {};
    const auto corners = rect->GetWorldCorners();
    // Starts from a corner and not from the origin: a rectangle from (5, 5) to (7, 7) would
    // otherwise grow to include (0, 0).
    tessel::Bounds bounds{corners[0]};
    for (tessel::Vec3 corner : corners)
        bounds.Include(corner);
    return bounds;
}

void UIHelper::AddCameraBlur(tessel::Camera* camera, const std::string& scopeTextureName, int32_t safeAreaWidth,
                             int32_t iterations, float blurSpread, int32_t downSample)
{
    if (!camera)
        return;
    auto* blur = camera->GetOwner()->Get<ACameraBlur>();
    // This folder cannot add the component itself and asks the one above through the hook; while
    // the hook is empty, a camera without a blur stays without one.
    if (!blur && g_UiCoreAbove.m_AddCameraBlur)
        blur = g_UiCoreAbove.m_AddCameraBlur(*camera->GetOwner());
    if (!blur)
        return;
    // A blur that is already there gets the new settings, so repeated calls do not pile up
    // components.
    blur->scopeTextureName = scopeTextureName;
    blur->iterations = iterations;
    blur->blurSpread = blurSpread;
    blur->downSample = downSample;
    blur->SetSafeAreaWidth(safeAreaWidth);
}

void UIHelper::RemoveCameraBlur(tessel::Camera* camera)
{
    if (camera) // at once: AddCameraBlur would take one that is doomed
        tessel::DestroyNow(camera->GetOwner()->Get<ACameraBlur>());
}

void UIHelper::EnableCameraBlur(tessel::Camera* camera, bool isEnable)
{
    if (auto* blur = camera ? camera->GetOwner()->Get<ACameraBlur>() : nullptr)
        blur->SetEnabled(isEnable);
}

void UIHelper::UpdateCameraBlurAlpha(tessel::Camera* camera, float alpha)
{
    if (auto* blur = camera ? camera->GetOwner()->Get<ACameraBlur>() : nullptr)
        blur->alpha = alpha;
}

int32_t UIHelper::GameStartType()
{
    // Without a script manager the answer is 0, which callers cannot tell from a real start type
    // of 0.
    const ScriptManager* scripts = ScriptManager::Instance();
    return scripts ? static_cast<int32_t>(scripts->GameStartType) : 0;
}

std::vector<ATransitionComponent*> UIHelper::GetAllTransitionComponents(SceneObject* obj)
{
    return obj ? obj->AllInChildren<ATransitionComponent>() : std::vector<ATransitionComponent*>();
}

UI3DModule* UIHelper::CreateUI3DModule(const std::string& ui_name)
{
    UI3DManager* manager = UI3DManager::Instance();
    if (!manager)
        return nullptr;
    // The manager is set up by the first request for a module, not at start.
    if (!manager->IsInit())
        manager->Init();
    return manager->CreateUI3DModule(ui_name);
}

void UIHelper::RemoveAllUI3DModules()
{
    if (UI3DManager* manager = UI3DManager::Instance())
        manager->RemoveAllUI3DModules();
}

void UIHelper::InvokeBangWidthChangeListeners(int32_t uiBangWith)
{
    AnchorAreaPanel::onBangWidthChange(uiBangWith);
}

tessel::Object* UIHelper::CreateTMPInputValidator()
{
    return tessel::DataAsset::New("UIInputFieldValidatorTMP");
}

void DescribeUIHelper()
{
    using H = UIHelper;
    // Some names stand for several overloads whose arguments differ in order: SetActiveRecursively
    // takes one object before the flag, but lists after it. GetAllTransitionComponents gives
    // scripts no list at all for a null object, where native callers get an empty one. The loading
    // functions, HoldResource and HandleForCopy are not offered here.
    tessel::Describe<UIHelper>("UIHelper")
        .Static("GameStartType", &H::GameStartType)
        .Static("GetActiveSceneName", &tessel::Scenes::GetActiveName)
        .Static("GetDeviceModel", &tessel::SystemInfo::GetDeviceModel)
        .Static<void, SceneObject*, bool>("SetActive", &H::SetActive)
        .Static<void, tessel::Component*, bool>("SetActive", &H::SetActive)
        .Static(
            "SetActiveRecursively", +[](SceneObject* go, bool active) { GameTool::SetActive(active, go); })
        .Static(
            "SetActiveRecursively",
            +[](bool bActive, std::vector<SceneObject*> objs) { GameTool::SetActive(bActive, objs); })
        .Static(
            "SetActiveRecursively",
            +[](bool bActive, std::vector<tessel::Transform*> tfs) {
                // An empty place in the list is passed on as a null object and does not end the
                // loop.
                for (tessel::Transform* transform : tfs)
                    GameTool::SetActive(bActive, transform ? transform->GetOwner() : nullptr);
            })
        .Static(
            "GetAllTransitionComponents",
            +[](SceneObject* obj) { return obj ? std::optional(H::GetAllTransitionComponents(obj)) : std::nullopt; })
        .Static("CreateUI3DModule", &H::CreateUI3DModule)
        .Static("RemoveAllUI3DModules", &H::RemoveAllUI3DModules)
        .Static("GetGameObject", &H::GetGameObject)
        .Static<void, SceneObject*>("DestroyGameObject", &H::DestroyGameObject)
        .Static<void, tessel::Component*>("DestroyGameObject", &H::DestroyGameObject)
        .Static("InvokeBangWidthChangeListeners", &H::InvokeBangWidthChangeListeners)
        .Static("SetRectTransformToFillFullScreen", &H::SetRectTransformToFillFullScreen)
        .Static("CreateEventSystemRaycastResultList", &H::CreateEventSystemRaycastResultList)
        .Static("CreateTMPInputValidator", &H::CreateTMPInputValidator)
        .Static("SetAsLastSibling", &H::SetAsLastSibling)
        .Static(
            "SetAsLastSibling", +[](tessel::Transform* o) { H::SetAsLastSibling(o ? o->GetOwner() : nullptr); })
        .Static("RefreshLayout", &H::RefreshLayout)
        .Static("ScreenPointToWorldPointInRectangle", &H::ScreenPointToWorldPointInRectangle)
        .Static("GetBounds", &H::GetBounds)
        .Static("AddCameraBlur", &H::AddCameraBlur)
        .Static("RemoveCameraBlur", &H::RemoveCameraBlur)
        .Static("EnableCameraBlur", &H::EnableCameraBlur)
        .Static("UpdateCameraBlurAlpha", &H::UpdateCameraBlurAlpha);
}
