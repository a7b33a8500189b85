// Resumable tasks on the main thread: every step that waits for the network, a download or a load runs in one.
//
//   int id = TaskManager::Instance()->StartTask(Login(account));
//
// A task's routine waits with co_await as every routine does; it suspends itself with `co_await task->Suspend()` until
// somebody resumes it by its id.
#pragma once
#include "engine/core/delegate.h"
#include "engine/scene/component.h"

#include <any>
#include <map>
#include <memory>
#include <vector>

struct TaskResult {
    std::any result;
};

class Task : public std::enable_shared_from_this<Task> {
public:
    enum class TaskState { Running, Suspend, Stop };
    using TaskDelegate = tessel::Delegate<void(int32_t id)>;

    int32_t Id() const { return m_id; }
    TaskState State() const { return m_state; }
    std::any& Data() { return m_data; } // whoever resumes the task may fill it: a call's result
    void SetFinishCallback(TaskDelegate callback) { m_finish_callback = std::move(callback); }

    tessel::Routine Suspend(); // to be awaited by the task itself
    // Also counts when it comes in the step that is about to suspend: an answer may be there at once.
    void Resume();
    void Stop() { m_state = TaskState::Stop; } // noticed at the latest one frame later; then the finish steps run
    tessel::Routine Join(int32_t target);      // to be awaited by the task itself: until the other one has finished

private:
    friend class TaskManager;
    Task(int32_t id, tessel::Routine routine) : m_id(id), m_routine(std::move(routine)) {}

    const int32_t m_id;
    tessel::Routine m_routine;
    TaskState m_state = TaskState::Running;
    bool m_stepping = false, m_resumed_early = false;
    std::any m_data;
    TaskDelegate m_finish_callback;
    std::vector<int32_t> m_join_task_list; // they wait for this one
};

// The boot scene holds it beside the boot component; nothing makes it in code.
class TaskManager : public tessel::Component {
public:
    static TaskManager* Instance() { return s_Instance.Get(); }

    // Runs the first step inside the call, before the task is registered. -1 when it finished in it.
    int32_t StartTask(tessel::Routine routine);
    std::shared_ptr<Task> FindTask(int32_t id) const;
    void RemoveTask(int32_t id) { m_tasks.erase(id); } // forgets it; its routine goes on
    void SuspendTask(int32_t id);                      // from outside: it makes no further step until it is resumed
    void ResumeTask(int32_t id);
    int32_t TaskCount() const { return static_cast<int32_t>(m_tasks.size()); }
    std::shared_ptr<Task> CurTask() const { return m_curr_task; } // none between steps

    void Init() // a second one has no tasks
    {
        if (!s_Instance)
            s_Instance = this;
    }
    void OnCreate() override { Init(); }

    int32_t m_seq = 0; // the next id

private:
    tessel::Routine Drive(std::shared_ptr<Task> task);
    tessel::Routine::Status StepOnce(Task& task);
    void Finish(const std::shared_ptr<Task>& task);

    inline static tessel::Ref<TaskManager> s_Instance;
    std::map<int32_t, std::shared_ptr<Task>> m_tasks;
    std::vector<std::shared_ptr<Task>> m_starting; // in their first step, not yet registered
    std::shared_ptr<Task> m_curr_task;
};

void DescribeTasks();
