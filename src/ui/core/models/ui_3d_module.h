// One model with its camera rig and render layer, shown over a graphic of a screen. UI3DManager lends them.
#pragma once
#include "engine/core/turn.h"
#include "src/ui/core/models/k4v_3d_view_control.h"
#include "src/ui/core/models/ui_component_for_3d.h"

struct UI3DModuleParams {
    float m_LimitRotateAngle = -1; // degrees that the model may be turned in all; -1: no limit
};

class UI3DModuleBase : public tessel::Component {
public:
    static bool Holds(const tessel::SceneObject& part); // some module does: its camera sees only the module's layer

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
    // Over the graphic, seen by the camera that the template describes. `uibaseDepth`: the screen's, as for
    // ChangeUIDepth. The graphic grows to 1136 x 640 and takes the touches of all buttons that the template lists
    // before it. Keep its centre at half the screen's height: by as much as it is higher, the model stands lower. Of
    // several modules only the one shown last is drawn. A flag that is left out counts as yes.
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
    static void PutBelow(tessel::Transform& transform, tessel::Transform* parent); // at its origin

    bool CanShowOver(const tessel::Graphic* graphic) const; // else it is logged why not
    void SetOnTop(bool isOnTop);                            // only then it is drawn and takes input
    void RegisterCallback();
    void UnregisterCallback(); // unless another module has taken the graphic over
    void Show3DModel(bool flag);
    void Release3DModel();

    // Scripts run in what is loaded here: they may ask for something else, or end all this.
    tessel::Turns m_Models{this}, m_Shows{this};
    tessel::Ref<tessel::SceneObject> m_model;
    bool m_CanUpDown = true, m_CanScale = true, m_CanRot = true;
};

void DescribeUI3DModule();
