// A step that the player goes through before the hot update: the login screens are one. It shows its boxes itself,
// calls Continue when the hot update may start, and hears when that has ended.
#pragma once
#include "engine/core/delegate.h"
#include "src/hotupdate/i_hot_update_mgr_interface.h"
#include "src/ui/core/bootui/ui_manager.h"

class BeforeHotUpdateAbstract : public HotUpdate::ILifecycleObserver {
public:
    void Init(tessel::Delegate<void()> finishCB); // again: only another callback
    void Dispose();
    void OnHotUpdateFinish(bool hadDownloadProgress) override;

    tessel::Delegate<void()> onFinishCallback;

protected:
    virtual void OnInit() = 0;    // builds the screen
    virtual void OnDispose() = 0; // takes it down
    void Continue();
    void QuitGame();

    std::unique_ptr<CSUI::UIManager> csUIManager; // for its boxes and toasts; from the first Init to Dispose

private:
    bool m_Inited = false;
};
