/*
 * Lends the 3D modules of the UI from a pool and decides which of the shown ones is on top. Init
 * builds the pool below one root object; CreateUI3DModule takes from its front, and Release
 * appends to its end. Show and Hide keep a list in order of showing, and both end in
 * ModifyUI3DMoudle, which tells the listed modules whether they are on top. The modules themselves
 * call Show, Hide and Release here, so a list may change in the middle of a loop.
 */
#include "src/ui/core/models/ui_3d_manager.h"

#include "engine/core/log.h"
#include "src/base/log/progress_line.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_layer_manager_helper.h"

#include <algorithm>

namespace {
constexpr int MaxUIModuleCount = 3;
constexpr const char* UI3DModulePath = "UI3DModule.prefab";
} // namespace

bool UI3DManager::IsInit() const
{
    return is_init && m_ui_3d_root && m_ui_3d_root->GetParent() == UILayerManagerHelper::UIRoot.Get();
}

void UI3DManager::Init()
{
    ProgressLine::Log("UI3DManager.OnInit，一个lua state世界只会打印一次");
    RemoveAllUI3DModules(); // what a root that has ended left behind
    tessel::Transform* ui = UILayerManagerHelper::UIRoot.Get();
    if (!m_ui_3d_root || m_ui_3d_root->GetParent() != ui) {
        m_ui_3d_root = (new tessel::SceneObject("UI3DModules"))->GetTransform();
        UI3DModule::PutBelow(*m_ui_3d_root, ui);
    }
    for (int32_t index = 0; index < MaxUIModuleCount; ++index) {
        tessel::SceneObject* object = UIHelper::GetGameObject(UI3DModulePath);
        auto* module = object ? object->Get<UI3DModule>() : nullptr;
        if (!module) {
            // A prefab that fails to load or has no UI3DModule leaves a gap: if the second one
            // fails, the pool holds 0 and 2.
            UIHelper::DestroyGameObject(object);
            continue;
        }
        object->SetName(std::to_string(index));
        UI3DModule::PutBelow(*object->GetTransform(), m_ui_3d_root.Get());
        module->Hide();
        module->ModuleIndex = index;
        // Show3DModel puts the model in the layer of this name, and the camera's mask is made from
        // the same name.
        module->m_strNameKey = "UI3DModule" + std::to_string(index);
        if (auto* control = module->GetK4V3DViewControl(); control && control->m_3d_camera)
            control->m_3d_camera->SetCullingMask(tessel::LayerMask(module->m_strNameKey));
        m_all.emplace_back(module);
        m_3d_module_pool.emplace_back(module);
    }
    is_init = true;
}

UI3DModule* UI3DManager::CreateUI3DModule(const std::string& ui_name)
{
    while (!m_3d_module_pool.empty()) {
        // Copied before the erase, which would leave a reference to the front dangling.
        const tessel::Ref<UI3DModule> module = m_3d_module_pool.front();
        m_3d_module_pool.erase(m_3d_module_pool.begin());
        if (!module)
            continue;
        module->UIControllerName = ui_name;
        return module.Get();
    }
    LogWrapper::LogError("[ui] UI3DModule CreateUI3DModule Error for " + ui_name);
    tessel::Log::Warning("The screens share a few modules: call Release on each that is no longer needed");
    return nullptr;
}

void UI3DManager::Release(UI3DModule* module)
{
    // A second release of the same module finds it in the pool already and adds nothing, else two
    // screens could borrow it at once.
    if (std::find(m_all.begin(), m_all.end(), module) == m_all.end())
        UIHelper::DestroyGameObject(module); // lent before the pool was torn down
    else if (std::find(m_3d_module_pool.begin(), m_3d_module_pool.end(), module) == m_3d_module_pool.end())
        m_3d_module_pool.emplace_back(module);
    ModifyUI3DMoudle();
}

void UI3DManager::Show(UI3DModule* module)
{
    // A module shown again keeps its place: after 0, 1 and 0 again, 1 is still on top.
    if (std::find(m_3d_module_show_list.begin(), m_3d_module_show_list.end(), module) == m_3d_module_show_list.end())
        m_3d_module_show_list.emplace_back(module);
    ModifyUI3DMoudle();
}

void UI3DManager::Hide(UI3DModule* module)
{
    std::erase(m_3d_module_show_list, module);
    ModifyUI3DMoudle();
}

void UI3DManager::ModifyUI3DMoudle()
{
    std::erase_if(m_3d_module_show_list, [](auto& module) { return !module; });
    for (auto& module : Modules(m_3d_module_show_list)) // what is switched on may show or hide others
        if (module)
            module->SetOnTop(!m_3d_module_show_list.empty() && module == m_3d_module_show_list.back());
}

void UI3DManager::RemoveAllUI3DModules()
{
    is_init = false;
    for (auto& module : std::exchange(m_3d_module_pool, {}))
        UIHelper::DestroyGameObject(module.Get());
    m_all.clear();
    // The list is emptied first, because Hide calls back into the manager, which erases from it.
    for (auto& module : std::exchange(m_3d_module_show_list, {}))
        if (module)
            module->Hide();
}
