/*
 * Runs each task's routine inside a second one, Drive, which the component itself runs. StartTask
 * starts Drive, which calls StepOnce as long as the task is Running and then waits for whatever
 * its routine waits for; once the state is Stop, Finish calls the callback, drops the task and
 * resumes those who joined it. The state field carries control between them: Suspend, Resume and
 * Stop change it, and Drive acts on it at its next turn.
 */
#include "src/base/tasks/task_manager.h"

#include "engine/core/log.h"
#include "engine/core/type.h"

using tessel::NextFrame;
using tessel::Routine;
using tessel::Wait;

namespace {

// One cheap question a frame for a suspended task, instead of a step.
struct UntilResumed : Wait {
    explicit UntilResumed(std::shared_ptr<Task> task) : m_Task(std::move(task)) {}
    bool IsOver(float) override { return m_Task->State() != Task::TaskState::Suspend; }
    std::shared_ptr<Task> m_Task;
};

// What the task waits for, or its end by Stop.
struct UntilOverOrStopped : Wait {
    UntilOverOrStopped(std::shared_ptr<Task> task, std::shared_ptr<Wait> wait)
        : m_Task(std::move(task)), m_Wait(std::move(wait))
    {
    }
    bool IsOver(float seconds) override { return m_Task->State() == Task::TaskState::Stop || m_Wait->IsOver(seconds); }
    bool AtEndOfFrame() const override { return m_Wait->AtEndOfFrame(); }
    std::shared_ptr<Task> m_Task;
    std::shared_ptr<Wait> m_Wait;
};

} // namespace

Routine Task::Suspend()
{
    auto self = shared_from_this();
    // A resume that came earlier in this step uses up the suspension: the task goes on without
    // waiting.
    if (self->m_state != TaskState::Running || std::exchange(self->m_resumed_early, false))
        co_return;
    self->m_state = TaskState::Suspend;
    co_await NextFrame{};
}

void Task::Resume()
{
    if (m_state == TaskState::Suspend)
        m_state = TaskState::Running;
    else if (m_state == TaskState::Running && m_stepping)
        m_resumed_early = true;
}

Routine Task::Join(int32_t target)
{
    auto self = shared_from_this();
    auto other = TaskManager::Instance()->FindTask(target);
    if (!other)
        co_return;
    // Finish of the other task resumes its joiners by id, so one that is gone by then is passed
    // over.
    other->m_join_task_list.push_back(self->m_id);
    co_await self->Suspend();
}

int32_t TaskManager::StartTask(Routine routine)
{
    // After INT32_MAX the sum wraps to a negative number, which the next start turns into 0.
    const int32_t id = m_seq < 0 ? 0 : m_seq;
    m_seq = static_cast<int32_t>(static_cast<uint32_t>(id) + 1);
    std::shared_ptr<Task> task(new Task(id, std::move(routine)));
    // Lets FindTask find the task during its first step, so that a resume by id reaches it before
    // it stands in m_tasks.
    m_starting.push_back(task);
    StartRoutine(Drive(task));
    std::erase(m_starting, task);
    if (task->m_state == Task::TaskState::Stop)
        return -1;
    m_tasks[id] = task;
    return id;
}

std::shared_ptr<Task> TaskManager::FindTask(int32_t id) const
{
    if (auto found = m_tasks.find(id); found != m_tasks.end())
        return found->second;
    for (const auto& task : m_starting)
        if (task->m_id == id)
            return task;
    return nullptr;
}

void TaskManager::SuspendTask(int32_t id)
{
    // A wait in progress is not broken off; when it is over, Drive sees Suspend and makes no step.
    if (auto task = FindTask(id); task && task->m_state == Task::TaskState::Running)
        task->m_state = Task::TaskState::Suspend;
}

void TaskManager::ResumeTask(int32_t id)
{
    if (auto task = FindTask(id))
        task->Resume();
}

Routine::Status TaskManager::StepOnce(Task& task)
{
    auto status = Routine::Status::Ended;
    // Kept and put back below, since a step may itself start a task, whose first step runs inside
    // this one.
    auto before = std::exchange(m_curr_task, task.shared_from_this());
    const bool outer = std::exchange(task.m_stepping, true);
    try {
        status = task.m_routine.Step();
        if (status == Routine::Status::Ended)
            task.m_state = Task::TaskState::Stop;
    } catch (...) {
        task.m_state = Task::TaskState::Stop; // joiners and the finish callback still hear of it
        tessel::Log::CurrentException("task " + std::to_string(task.m_id));
    }
    task.m_stepping = outer;
    m_curr_task = std::move(before);
    return status;
}

Routine TaskManager::Drive(std::shared_ptr<Task> task)
{
    using TaskState = Task::TaskState;
    // The routine often holds its own task: freed here, also when the scheduler is destroyed while the task waits.
    struct RoutineEnd {
        ~RoutineEnd() { m_Task.m_routine = Routine(); }
        Task& m_Task;
    } end{*task};
    while (task->m_state != TaskState::Stop) {
        if (task->m_state == TaskState::Suspend) {
            auto resumed = std::make_shared<UntilResumed>(task);
            co_await resumed;
            continue;
        }
        auto status = Routine::Status::Ready;
        // Ready means that the routine can go on at once, so its steps follow each other within
        // the frame.
        while (status == Routine::Status::Ready && task->m_state == TaskState::Running)
            status = StepOnce(*task);
        // An early resume counts for the steps just made; left standing, it would cancel a later,
        // unrelated Suspend.
        task->m_resumed_early = false;
        if (status != Routine::Status::Waiting)
            continue;
        if (auto wait = task->m_routine.CurrentWait()) {
            auto overOrStopped = std::make_shared<UntilOverOrStopped>(task, wait);
            co_await overOrStopped;
        } else {
            co_await NextFrame{};
        }
    }
    Finish(task);
}

void TaskManager::Finish(const std::shared_ptr<Task>& task)
{
    try {
        if (task->m_finish_callback)
            task->m_finish_callback(task->m_id);
    } catch (...) {
        tessel::Log::CurrentException("the finish callback of task " + std::to_string(task->m_id));
    }
    // Another task may stand under this id by now, since ids start again at 0; that one must stay.
    if (FindTask(task->m_id) == task)
        m_tasks.erase(task->m_id);
    for (int32_t joiner : std::exchange(task->m_join_task_list, {}))
        ResumeTask(joiner);
}

void DescribeTasks()
{
    tessel::Describe<TaskManager, tessel::Component>("TaskManager");
}
