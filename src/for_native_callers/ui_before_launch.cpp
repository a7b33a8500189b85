/*
 * Finds a panel of the scene once, hides it and binds its button; the later calls show it or undo
 * the binding. When the panel or its button is not found, the references stay empty and each later
 * step tests them, so showing and disposing still work.
 */
#include "src/for_native_callers/ui_before_launch.h"

#include "engine/scene/scenes.h"
#include "engine/ui/image.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

UIBeforeLaunch::UIBeforeLaunch()
{
    m_UIBeforeLaunch = tessel::Scenes::Find("UIBeforeLaunch");
    if (!m_UIBeforeLaunch) {
        LogWrapper::LogError("cannot find UIBeforeLaunch in MainEntry");
        return;
    }
    m_UIBeforeLaunch->SetActive(false);
    if (tessel::Transform* button = m_UIBeforeLaunch->GetTransform()->Find("Image")) {
        m_Btn = button->GetOwner();
        UIEventTriggerListener::Get(m_Btn.Get())->onClick.Add({this, &UIBeforeLaunch::OnBtnClose});
    }
}

void UIBeforeLaunch::ShowFatalError()
{
    if (m_UIBeforeLaunch)
        m_UIBeforeLaunch->SetActive(true);
    if (auto* image = m_Btn ? m_Btn->Get<tessel::Image>() : nullptr)
        image->SetEnabled(true);
}

void UIBeforeLaunch::OnBtnClose(tessel::SceneObject*)
{
    ProgressLine::Log("OnBtnClose");
    EngineGameHelper::QuitApp();
    Dispose();
}

void UIBeforeLaunch::Dispose()
{
    // Runs at the click and again from the destructor; the cleared m_Btn turns the second call
    // into nothing. The listener holds `this`, so it must be removed before this object goes.
    if (m_Btn)
        UIEventTriggerListener::Get(m_Btn.Get())->onClick.Remove({this, &UIBeforeLaunch::OnBtnClose});
    m_Btn = nullptr;
}
