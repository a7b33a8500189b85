/*
 * Carries actions from any thread to the main thread, which runs them in OnFrame.
 * QueueOnMainThread fills two lists under a lock; each frame moves what is ready into a batch of
 * the main thread's own and runs it unlocked, so actions may queue others. Nothing is accepted
 * before OnCreate opens the queue or after CloseQueue.
 */
#include "src/gamenative/runtime/loom.h"

#include "engine/core/main_thread.h"
#include "engine/device/application.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qovagn_logger.h"

#include <cmath>
#include <mutex>

namespace {

struct DelayedQueueItem {
    Loom::Action m_Action;
    double m_Due;
};

std::mutex lockObj; // guards the next four
bool s_IsOpen = false;
double s_Now = 0; // the engine's time, for threads that may not ask for it
std::vector<Loom::Action> _actions;
std::vector<DelayedQueueItem> _delayed;

std::vector<Loom::Action> _currentActions; // the main thread's own

void RunBatch()
{
    for (size_t i = 0; i < _currentActions.size(); ++i) { // an action may empty the batch
        // Moved out first, because an action that calls CloseQueue clears the batch and would
        // otherwise destroy itself while running.
        const Loom::Action action = std::move(_currentActions[i]);
        try {
            action();
        } catch (...) {
            QOVAGNLogger::LogCurrentError();
        }
    }
    _currentActions.clear();
}

void TakeQueued()
{
    std::lock_guard lock(lockObj);
    s_Now = tessel::Time::Now();
    // RunBatch left the batch empty, so the swap empties the queue as well. What an action queues
    // without delay waits for the next frame.
    _currentActions.swap(_actions);
}

void TakeDue()
{
    std::lock_guard lock(lockObj);
    // Those due run in the order they were queued, not in that of their times.
    for (DelayedQueueItem& item : _delayed)
        if (item.m_Due <= s_Now)
            _currentActions.push_back(std::move(item.m_Action));
    std::erase_if(_delayed, [](const DelayedQueueItem& item) { return item.m_Due <= s_Now; });
}

} // namespace

Loom* Loom::Current()
{
    if (!_current && tessel::Application::IsPlaying()) {
        tessel::SceneObject* host = QOVAGameNative::GetGameNativeObject();
        _current = host->Get<Loom>() ? host->Get<Loom>() : host->Add<Loom>();
    }
    return _current.Get();
}

void Loom::QueueOnMainThread(Action action, float delay)
{
    constexpr float kNoDelay = 1e-6f;
    std::lock_guard lock(lockObj);
    if (!s_IsOpen)
        return;
    // A foreign thread counts from the last frame's time: at 10.0 a delay of 0.5 is due at 10.5. A
    // negative delay is due at once but goes through this list.
    if (std::abs(delay) > kNoDelay)
        _delayed.push_back(
            {std::move(action), (tessel::MainThread::IsCurrent() ? tessel::Time::Now() : s_Now) + delay});
    else
        _actions.push_back(std::move(action));
}

void Loom::CloseQueue()
{
    _currentActions.clear();
    std::lock_guard lock(lockObj);
    s_IsOpen = false;
    _actions.clear();
    _delayed.clear();
}

void Loom::OnCreate()
{
    _current = this;
    std::lock_guard lock(lockObj);
    s_IsOpen = true;
    s_Now = tessel::Time::Now();
}

void Loom::OnFrame()
{
    TakeQueued();
    RunBatch();
    TakeDue();
    RunBatch();
}

void Loom::OnDestroy()
{
    // A newer dispatcher may have taken the place already and must keep it.
    if (_current == this)
        _current = nullptr;
    QOVAGNLogger::Log("[GameNativeObject Destroy] Loom Component is destroyed!");
}
