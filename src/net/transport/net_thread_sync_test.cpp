#include "src/net/transport/net_thread_sync.h"

#include "src/net/transport/net_mthread_sync.h"

#include <gtest/gtest.h>

#include <future>

using namespace BaseUtil;

namespace {

// Runs `action` on the network thread and waits for it.
void Do(
    NetThreadSync& sync, std::function<void()> action = [] {})
{
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(action));
    sync.Post([task] { (*task)(); });
    task->get_future().get();
}

TEST(NetThreadSync, RunsPostsInOrderOnItsThread)
{
    NetThreadSync sync;
    sync.Init();
    std::vector<int> order;
    for (int i = 0; i < 1000; ++i)
        sync.Post([&, i] { order.push_back(i); });
    Do(sync, [&] {
        EXPECT_TRUE(sync.IsNetThread());
        sync.Post([&] { order.push_back(-1); }); // from the thread itself: inside the call
        EXPECT_EQ(order.back(), -1);
    });
    EXPECT_EQ(order.size(), 1001u);
    EXPECT_TRUE(std::is_sorted(order.begin(), order.end() - 1));
    EXPECT_FALSE(sync.IsNetThread());
}

TEST(NetThreadSync, OneFailureStopsNoOther)
{
    std::promise<void> updated;
    std::atomic<int> updates = 0;
    NetThreadSync sync; // after what its thread uses
    sync.Init();
    Do(sync, [&] {
        sync.UpdateCallback.Add([](const tick_t&) { throw std::runtime_error("update"); });
        sync.UpdateCallback.Add([&](const tick_t&) {
            if (++updates == 1)
                updated.set_value();
        });
    });
    sync.Post([] { throw std::runtime_error("action"); });
    Do(sync);
    updated.get_future().wait(); // also without any post: a pass comes every 10 ms
}

TEST(NetThreadSync, ResetRunsWhatWasPostedAndCanStartAgain)
{
    int ran = 0;
    {
        NetThreadSync sync;
        for (int round = 1; round <= 20; ++round) {
            sync.Init();
            sync.Post([&] { ++ran; });
            sync.Reset();
            EXPECT_EQ(ran, round);
            EXPECT_FALSE(sync.IsExist());
            EXPECT_EQ(sync.ThreadInfo(), "thread not exist");
        }
        sync.Init();
        sync.Post([&] { sync.Reset(); }); // from the inside
        sync.Reset();
        sync.Post([&] { ++ran; }); // too late for the thread; the destructor runs it
        EXPECT_EQ(ran, 20);
    }
    EXPECT_EQ(ran, 21);
}

TEST(NetMThreadSync, RunsPostsOfOthersInItsUpdate)
{
    NetMThreadSync sync;
    std::vector<int> order;
    std::thread([&] {
        for (int i = 1; i <= 3; ++i)
            sync.Post([&, i] {
                order.push_back(i);
                if (i == 2)
                    throw std::runtime_error("second");
            });
    }).join();
    sync.Post([&] { order.push_back(0); }); // from the main thread: inside the call
    EXPECT_THROW(sync.Update(), std::runtime_error);
    EXPECT_EQ(order, (std::vector<int>{0, 1, 2}));
    sync.Update(); // the rest has stayed
    EXPECT_EQ(order.back(), 3);
}

} // namespace
