// 3D models in the UI: a pool of three modules, each with its own model, camera rig and render layer. A screen borrows
// one, shows a model over one of its graphics, and gives it back. Of the shown modules only the latest is drawn and
// takes input.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/ui/core/models/ui_3d_module.h"

class UI3DManager : public BaseUtil::ASingleton<UI3DManager> {
public:
    bool IsInit() const; // the modules belong to the root of the UI: a new one gets new ones
    void Init();
    UI3DModule* CreateUI3DModule(const std::string& ui_name); // none when all are lent
    void Release(UI3DModule* module);
    void Show(UI3DModule* module);
    void Hide(UI3DModule* module);
    void RemoveAllUI3DModules(); // lent ones are hidden, and stay until they are released

private:
    friend class BaseUtil::NonPublicCtor<UI3DManager>;
    UI3DManager() = default;
    void ModifyUI3DMoudle();

    using Modules = std::vector<tessel::Ref<UI3DModule>>;
    bool is_init = false;
    tessel::Ref<tessel::Transform> m_ui_3d_root;
    Modules m_all;                 // of this pool, lent ones too
    Modules m_3d_module_pool;      // free ones; the first is lent next
    Modules m_3d_module_show_list; // the last one is on top
};
