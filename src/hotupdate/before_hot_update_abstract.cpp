/*
 * Carries a step from Init to Dispose: the UI manager is made before the subclass builds its
 * screen, and Continue hands control back through the stored callback.
 */
#include "src/hotupdate/before_hot_update_abstract.h"

#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"

void BeforeHotUpdateAbstract::Init(tessel::Delegate<void()> finishCB)
{
    onFinishCallback = std::move(finishCB);
    // The callback above is already replaced when a repeated Init stops here; the screen is built
    // once.
    if (std::exchange(m_Inited, true))
        return;
    csUIManager = std::make_unique<CSUI::UIManager>();
    OnInit();
}

void BeforeHotUpdateAbstract::Dispose()
{
    // The subclass takes its screen down while the UI manager still exists.
    OnDispose();
    csUIManager = nullptr;
    onFinishCallback = nullptr;
}

void BeforeHotUpdateAbstract::OnHotUpdateFinish(bool hadDownloadProgress)
{
    ProgressLine::Log("BeforeHotUpdateAbstract OnHotUpdateFinish,", hadDownloadProgress);
}

void BeforeHotUpdateAbstract::Continue()
{
    if (onFinishCallback)
        onFinishCallback();
    else
        LogWrapper::LogError("BeforeHotUpdateImp onFinishCallback is null");
}

void BeforeHotUpdateAbstract::QuitGame()
{
    EngineGameHelper::QuitApp();
}
