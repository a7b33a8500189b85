/*
 * Asks the store for its review card in two steps and opens the game's store page when a step
 * fails. RequestSystemBasedReview starts the routine Review on a helper component; Review waits
 * for each StoreStep in turn and hands the ticket of the first to the second. Results cross from
 * the platform's thread to the routine through an Answer that a step shares with its listener.
 */
#include "src/sdk/services/store_review_manager.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"

#include <atomic>

namespace GameStore {

namespace {

// A step of the store's flow. Its answer, an error code and of the first step a ticket, comes on a thread of the
// platform.
struct StoreStep : tessel::Wait {
    struct Answer {
        tessel::Value m_Ticket;
        std::atomic<int32_t> m_Error = kRunning; // written last
    };
    StoreStep(const char* method, tessel::List arguments)
    {
        // The listener goes last, after the step's own arguments. It holds the Answer itself, not
        // the step, so an answer that comes late still has a place to be written.
        arguments.push_back(
            tessel::JavaProxy("ReviewListener", [answer = m_Answer](const std::string&, const tessel::List& given) {
                // The ticket must be in place before m_Error changes: from then on IsOver ends the
                // wait and the routine may read it.
                answer->m_Ticket = given.size() > 1 ? given[1] : tessel::Value();
                answer->m_Error = given.empty() ? 0 : given[0].To<int32_t>();
                return tessel::Value();
            }));
        try {
            tessel::JavaObject::Class("StoreReview").Call(method, std::move(arguments));
        } catch (const std::exception& e) {
            tessel::Log::Warning(e.what());
            // A call that threw may never be answered, so -1 ends the wait here and counts as a
            // failure.
            m_Answer->m_Error = -1;
        }
    }
    bool IsOver(float) override { return m_Answer->m_Error != kRunning; }

    static constexpr int32_t kRunning = INT32_MIN;
    std::shared_ptr<Answer> m_Answer = std::make_shared<Answer>();
};

void Warn(const char* step)
{
    tessel::Log::Warning(std::string("[StoreReviewManager] ") + step +
                         " failed, maybe exceed the limit or network issus.");
}

tessel::Routine Review(StoreReviewManager manager)
{
    auto request = std::make_shared<StoreStep>("requestReviewFlow", tessel::List());
    co_await request;
    if (request->m_Answer->m_Error != 0) {
        Warn("RequestReviewFlow");
    } else if (!request->m_Answer->m_Ticket.IsNone()) {
        auto launch = std::make_shared<StoreStep>("launchReviewFlow", tessel::List{request->m_Answer->m_Ticket});
        co_await launch;
        if (launch->m_Answer->m_Error == 0)
            co_return;
        Warn("LaunchReview");
    }
    // Reached when either step fails, and also when the first succeeds without a ticket; in that
    // case no warning is logged.
    manager.RequestStoreBasedReview("");
}

class HelperBehaviour : public tessel::Component {}; // runs the routine

} // namespace

void StoreReviewManager::RequestSystemBasedReview(const std::string&)
{
    auto* helper = tessel::Scenes::First<HelperBehaviour>();
    if (!helper) {
        auto* object = new tessel::SceneObject("StoreReviewManagerHelper");
        object->KeepAcrossScenes();
        helper = object->Add<HelperBehaviour>();
    }
    // The routine gets a copy of the manager, so it may outlast the object this was called on.
    helper->StartRoutine(Review(*this));
}

void StoreReviewManager::RequestStoreBasedReview(const std::string&)
{
    tessel::Application::OpenUrl("market://details?id=" + tessel::Application::GetPackageId());
}

void DescribeStoreReview()
{
    tessel::Describe<StoreReviewManager>("GameStore.StoreReviewManager")
        .New<>()
        .Method("RequestSystemBasedReview", &StoreReviewManager::RequestSystemBasedReview)
        .Method("RequestStoreBasedReview", &StoreReviewManager::RequestStoreBasedReview);
}

} // namespace GameStore
