// 3D models in the UI: a pool of three modules, each with its own model, camera rig and render layer. A screen borrows
// one, shows a model over one of its graphics, and gives it back. Of the shown modules only the latest is drawn and
// takes input.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/ui/core/models/k4v_3d_view_control.h"
#include "src/ui/core/models/ui_component_for_3d.h"

struct UI3DModuleParams {
    float m_LimitRotateAngle = -1; // degrees that the model may be turned in all; -1: no limit
};

class UI3DModuleBase : public tessel::Component {
public:
    void SetDepth(int32_t uibaseDepth, int32_t offsetDepth);

    const std::shared_ptr<UI3DModuleParams>& Params() const { return m_params; }
    K4V3DViewControl* GetK4V3DViewControl() const { return m_3d_view_control.Get(); }

    tessel::Ref<tessel::Transform> m_model_parent;
    tessel::Ref<K4V3DViewControl> m_3d_view_control;
    tessel::Ref<UIComponentFor3D> m_ui_component; // on the graphic that it is shown over
    std::string m_strNameKey = "UI3DModule";      // its render layer

protected:
    const std::shared_ptr<UI3DModuleParams> m_params = std::make_shared<UI3DModuleParams>(); // scripts may change it
};

class UI3DModule : public UI3DModuleBase {
public:
    void Init(const std::string& _3d_model_prefab_path, std::optional<float> limitRotateAngle); // none: no limit
    // Over the graphic, seen by the camera that the template describes. A flag that is left out counts as yes.
    void Show(const std::string& camPfbPath, float max_fov, tessel::Graphic* ui_operation_graphic, int32_t uibaseDepth,
              std::optional<bool> isCanUpDown = {}, std::optional<bool> isCanScale = {},
              std::optional<bool> isCanRot = {});
    void Hide(); // keeps the model
    void Release();
    void OnUIControllerDepthChange(int32_t new_depth) { SetDepth(new_depth, 0); }

    int32_t ModuleIndex = 0;
    std::string UIControllerName; // the screen that borrowed it

private:
    friend class UI3DManager;
    void SetOnTop(bool isOnTop);
    void SetReceivers(bool set);
    void Show3DModel(bool flag);
    void Release3DModel();

    tessel::Ref<tessel::SceneObject> m_model;
};

class UI3DManager : public BaseUtil::ASingleton<UI3DManager> {
public:
    bool IsInit() const { return is_init && m_ui_3d_root; } // the modules end with the root of the UI
    void Init();
    UI3DModule* CreateUI3DModule(const std::string& ui_name); // none when all are lent
    void Release(UI3DModule* module);
    void Show(UI3DModule* module);
    void Hide(UI3DModule* module); // the one below gets its camera back at the next Show or Release
    void RemoveAllUI3DModules();   // lent ones stay until they are released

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

void DescribeUI3D();
