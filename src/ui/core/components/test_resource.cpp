/*
 * Waits until the resource manager is ready, then starts six loads at once and puts what arrives
 * below the canvas. Four of them go through the manager, covering async or not and with a request
 * of its own or a returned one; two go through the helper. Show records the instances and Load the
 * manager's requests, and Close empties both maps on a key.
 */
#include "src/ui/core/components/test_resource.h"

#include "engine/device/input.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "src/resource/resource_manager.h"
#include "src/ui/core/ui_helper.h"

using tessel::SceneObject;

void TestResource::OnStart()
{
    if (SceneObject* canvas = tessel::Scenes::Find("Canvas"))
        m_UIRoot = canvas->GetTransform();
}

void TestResource::OnFrame()
{
    ResourceManager* manager = ResourceManager::Instance();
    if (!manager)
        return;
    // The manager is updated from the frame after the loads have started, with the time in
    // milliseconds: 0.05 seconds become 50.
    if (m_Ready) {
        manager->Update(tessel::Time::Delta() * 1000);
    } else if (manager->IsReady()) {
        m_Ready = true;
        StartRoutine(Load("UIDemoMainController.prefab", true, false));
        StartRoutine(Load("UILoginController.prefab", true, true));
        StartRoutine(Load("UIDemoMatchController.prefab", false, false));
        StartRoutine(Load("UIDemoTestUI2Controller.prefab", false, true));
        // The name is just the key in m_UIs; the helper loads the same template both times, and
        // two keys keep both instances recorded.
        StartRoutine(LoadByHelper("UIItemController.prefab"));
        StartRoutine(LoadByHelper("UIDemoCommonMessageBox.prefab"));
    }
    if (tessel::Input::AnyKeyDown())
        Close();
}

// The name is taken by value because the routine still needs it after a wait, when the caller's
// string may be gone.
tessel::Routine TestResource::Load(std::string name, bool isAsync, bool isIntoOwnRequest)
{
    ResourceManager* manager = ResourceManager::Instance();
    constexpr LoadType type = LoadType::SceneObject;
    ResRequestPtr request;
    if (isIntoOwnRequest) {
        request = std::make_shared<ResRequest>();
        tessel::Routine loading =
            isAsync ? manager->AsyncLoadAsset(name, type, request) : manager->SyncLoadAsset(name, type, request);
        co_await std::move(loading);
    } else {
        request = isAsync ? manager->AsyncLoadAsset(name, type) : manager->SyncLoadAsset(name, type);
        co_await request;
    }
    if (!request)
        co_return;
    // Recorded before the object is looked at, so Close disposes of the request even if it holds
    // no object.
    m_UIReses[name] = request;
    Show(name, request->ObjAs<SceneObject>());
}

tessel::Routine TestResource::LoadByHelper(std::string shownAs)
{
    auto request = std::make_shared<ResRequest>();
    co_await UIHelper::AsyncGetGameObject("UIDemoRewardMsgBox.prefab", request);
    Show(shownAs, request->ObjAs<SceneObject>());
}

void TestResource::Show(const std::string& name, SceneObject* object)
{
    if (!object)
        return;
    object->GetTransform()->SetParent(m_UIRoot.Get(), false);
    object->SetActive(true);
    m_UIs[name] = object;
}

void TestResource::Close()
{
    // Both maps are emptied before the loops, so another key press finds nothing to destroy twice.
    for (auto& [name, object] : std::exchange(m_UIs, {}))
        UIHelper::DestroyGameObject(object.Get()); // with its request, when the helper made it
    for (auto& [name, request] : std::exchange(m_UIReses, {}))
        request->Dispose();
}

void TestResource::OnQuit()
{
    BaseUtil::SingletonManager::DestroyAllSingletons();
}

void DescribeTestResource()
{
    tessel::Describe<TestResource, tessel::Component>("TestResource");
}
