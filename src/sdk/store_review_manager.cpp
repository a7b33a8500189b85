/*
 * Leads the player through the store's review flow and falls back to the store page at the first
 * step that fails. RequestSystemBasedReview finds or makes a helper component and starts Review on
 * it, which asks for the two steps in order, each awaited as a StoreStep. The platform's thread
 * and the routine share only one atomic error code.
 */
#include "src/sdk/store_review_manager.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"

#include <atomic>

namespace GameStore {

namespace {

// A step of the store's flow: its error code arrives on a thread of the platform.
struct StoreStep : tessel::Wait {
    explicit StoreStep(const char* method)
    {
        // A copy of the shared pointer for the listener, which may be called after the step is
        // gone.
        auto error = m_Error;
        tessel::JavaProxy done("ReviewListener", [error](const std::string&, const tessel::List& arguments) {
            *error = arguments.empty() ? 0 : arguments[0].To<int32_t>();
            return tessel::Value();
        });
        // A failed call is turned into error -1; otherwise the routine would wait for an answer
        // that may never come.
        try {
            tessel::JavaObject::Class("StoreReview").Call(method, {done});
        } catch (const std::exception& e) {
            tessel::Log::Warning(e.what());
            *m_Error = -1;
        }
    }
    bool IsOver(float) override { return *m_Error != kRunning; }

    // Marks a step without an answer, so no real error code may have this value.
    static constexpr int32_t kRunning = INT32_MIN;
    std::shared_ptr<std::atomic<int32_t>> m_Error = std::make_shared<std::atomic<int32_t>>(kRunning);
};

tessel::Routine Review(StoreReviewManager manager)
{
    // The order matters: LaunchReview is asked for only after RequestReviewFlow ended with 0. When
    // both give 0 the loop runs out and the store page stays closed.
    for (const char* step : {"RequestReviewFlow", "LaunchReview"}) {
        auto asked = std::make_shared<StoreStep>(step);
        co_await asked;
        if (*asked->m_Error == 0)
            continue;
        tessel::Log::Warning(std::string("[StoreReviewManager] ") + step + " failed, maybe exceed the limit or network issus.");
        manager.RequestStoreBasedReview("");
        co_return;
    }
}

class HelperBehaviour : public tessel::Component {}; // runs the routine

} // namespace

void StoreReviewManager::RequestSystemBasedReview(const std::string&)
{
    auto* helper = tessel::Scenes::First<HelperBehaviour>();
    if (!helper) {
        auto* object = new tessel::SceneObject("StoreReviewManagerHelper");
        // Without this a change of scene would take the helper away, and the running routine with
        // it.
        object->KeepAcrossScenes();
        helper = object->Add<HelperBehaviour>();
    }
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
