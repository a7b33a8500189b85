// A panel over everything that takes every touch while input is locked. Scripts make it over the layer manager and
// drive it; without its template it does nothing.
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

void DescribeUILockManagerHelper();
