// Two panels over everything: one that takes every touch while input is locked, one that covers the screen outside the
// safe area. Scripts make them over the layer manager and drive them; without its template a panel does nothing.
#pragma once
#include "src/ui/core/ui_layer_manager_helper.h"

class UILockManagerHelper {
public:
    explicit UILockManagerHelper(UILayerManagerHelper* layer_manager);
    void Dispose();

    void Lock() { SetLocked(true); }
    void UnLock() { SetLocked(false); } // ends any number of locks
    void UnLockAll() { SetLocked(false); }
    void SetHighDepthObjectActive(bool active, bool includeActiveSelf); // the sign that the client is busy

private:
    void SetLocked(bool locked);

    tessel::Ref<tessel::SceneObject> m_lock_panel_obj, m_busy_effect_obj;
    tessel::Ref<tessel::Raycaster> m_lock_canvas_focus;
};

class UIResolutionHelper {
public:
    explicit UIResolutionHelper(UILayerManagerHelper* layer_manager);
    void Dispose();

    tessel::UiTransform* GetRTOfLeftBlackImage() const { return Side("imgLeft"); }
    tessel::UiTransform* GetRTOfRightBlackImage() const { return Side("imgRight"); }
    tessel::UiTransform* GetRTOfTopBlackImage() const { return Side("imgTop"); }
    tessel::UiTransform* GetRTOfBottomBlackImage() const { return Side("imgBottom"); }
    void SetBlackSideVisible(bool visible);

private:
    tessel::UiTransform* Side(const char* name) const;

    tessel::Ref<tessel::SceneObject> m_TopPanelObj;
    tessel::Ref<tessel::Transform> m_SafeAreaBlackSides;
};

void DescribeUILockManagerHelper();
