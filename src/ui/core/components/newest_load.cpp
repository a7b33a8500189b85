/*
 * Runs one load at a time for a component. Start ends the one before, takes a turn and fetches at
 * once or in a task; a handle whose turn still counts goes to the callback, which then has to keep
 * it, and any other is disposed of.
 */
#include "src/ui/core/components/newest_load.h"

#include "src/base/tasks/task_manager.h"
#include "src/resource/renew.h"
#include "src/ui/core/ui_helper.h"

void NewestLoad::Start(const std::string& name, LoadType loadType, bool isAsync, Arrived arrived)
{
    GiveUp();
    const tessel::Turn turn = m_Loads.Take();
    if (!isAsync) {
        const ResRequestPtr request = UIHelper::SyncLoadAsset(name, loadType);
        // Scripts run in the load and may have ended the owner, so no member is touched before the
        // turn is asked.
        if (turn)
            Arrive(request, turn, arrived);
        else if (request)
            request->Dispose();
    } else if (TaskManager* tasks = TaskManager::Instance()) { // none once the client ends
        m_Request = std::make_shared<ResRequest>();
        tasks->StartTask(LoadLater(name, loadType, m_Request, turn, this, std::move(arrived)));
    }
}

tessel::Routine NewestLoad::LoadLater(std::string name, LoadType loadType, ResRequestPtr request, tessel::Turn turn,
                                      NewestLoad* self, Arrived arrived)
{
    co_await UIHelper::AsyncLoadAsset(name, loadType, request);
    // App.DisposeAll has ended it on its way. Without a name there is no such resource.
    if (turn && !request->m_Name.empty() && HasLostAssets(request))
        co_await UIHelper::AsyncLoadAsset(name, loadType, request); // once: in a loop it might never end
    // `self` may be gone by now; only a turn that still counts allows its use.
    if (turn)
        self->Arrive(request, turn, arrived);
    else
        request->Dispose();
}

void NewestLoad::Arrive(const ResRequestPtr& request, const tessel::Turn& turn, const Arrived& arrived)
{
    // Cleared first: a GiveUp within the callback would otherwise dispose of the handle just
    // passed on.
    m_Request = nullptr;
    arrived(request, turn);
    if (turn)
        m_Loads.End();
}

void NewestLoad::GiveUp()
{
    m_Loads.End();
    if (const ResRequestPtr request = std::exchange(m_Request, nullptr))
        request->Dispose();
}
