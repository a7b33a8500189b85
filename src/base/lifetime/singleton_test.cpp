/*
 * Checks the registry of managers, its refusals and its order of destruction, then the scene-bound
 * variant and the disposable base. The small classes at the top play one case each, and those
 * whose order matters append to a shared trace. The fixture starts the engine, the boot phase and
 * the registry before a test and ends them after it, so that no manager is left for the next.
 */
#include "src/base/lifetime/msingleton.h"
#include "src/base/lifetime/singleton.h"

#include "engine/core/log.h"
#include "engine/scene/engine.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

using BaseUtil::ASingleton;
using BaseUtil::BootPhase;
using BaseUtil::BootProbe;
using BaseUtil::SingletonManager;

std::string s_Trace;

class First : public ASingleton<First> {
    friend class BaseUtil::NonPublicCtor<First>;
    First() = default;
    void Dispose() override
    {
        s_Trace += "first ";
        ASingleton::Dispose();
    }
};
class Second : public ASingleton<Second> {
    friend class BaseUtil::NonPublicCtor<Second>;
    // Runs inside CreateSingleton with the lock held, which the recursive mutex allows. First is
    // in the list before Second is added.
    Second() { First::Instance(); } // an older one, made on the way
    void Dispose() override
    {
        s_Trace += First::Instance() ? "second(first lives) " : "second ";
        ASingleton::Dispose();
    }
};
class Third : public ASingleton<Third> {
    friend class BaseUtil::NonPublicCtor<Third>;
    Third() = default;
    void Dispose() override
    {
        // The registry has taken it off its list by now, so this inner call answers false and does
        // not enter Dispose again.
        DestroySingleton();
        ASingleton::Dispose();
        throw std::runtime_error("a file could not be saved");
    }
};
// Its implicit constructor is public, which makes the registry throw instead of making one.
class Open : public ASingleton<Open> {};
class Needy : public ASingleton<Needy> {
    friend class BaseUtil::NonPublicCtor<Needy>;
    explicit Needy(int) {}
};

class SingletonTest : public testing::Test {
protected:
    SingletonTest()
    {
        tessel::Engine::Start({.m_VirtualClock = true});
        BootProbe::s_Phase = BootPhase::Running;
        SingletonManager::OnApplicationStart();
        s_Trace.clear();
    }
    ~SingletonTest() override
    {
        // A test may have left another phase, under which a Dispose could not reach a neighbour
        // through Instance.
        BootProbe::s_Phase = BootPhase::Running;
        SingletonManager::OnApplicationQuit();
        tessel::Engine::Stop();
        BootProbe::s_Phase = BootPhase::NotStarted;
    }
};

TEST_F(SingletonTest, AreMadeOnceAndDestroyedNewestFirst)
{
    Second* second = Second::Instance();
    EXPECT_EQ(second, Second::Instance());
    EXPECT_EQ(SingletonManager::SingletonsCount(), 2);
    EXPECT_NE(second->InstanceId(), 0);
    // The first was registered while the second was being made: it is the older one.
    Third::Instance();
    SingletonManager::OnApplicationQuit();
    // Third ends first and writes nothing. Second follows while First still lives, as the trace
    // shows.
    EXPECT_EQ(s_Trace, "second(first lives) first ");
    EXPECT_EQ(SingletonManager::SingletonsCount(), 0);
    EXPECT_FALSE(First::HasInstance());
    EXPECT_FALSE(Third::HasInstance());    // although its end failed
    EXPECT_EQ(First::Instance(), nullptr); // nobody would destroy it any more
    std::thread([] { EXPECT_EQ(First::Instance(), nullptr); }).join();
    // Back in the playing phase the registry makes instances again; the destructor of the fixture
    // ends this one.
    SingletonManager::OnApplicationStart();
    EXPECT_NE(First::Instance(), nullptr);
}

TEST_F(SingletonTest, RefusesBeforeTheBootAndWhileItQuits)
{
    First* first = First::Instance();
    for (BootPhase phase : {BootPhase::NotStarted, BootPhase::Quitting}) {
        BootProbe::s_Phase = phase;
        EXPECT_EQ(First::Instance(), nullptr); // even though it exists
        EXPECT_EQ(SingletonManager::TryGetSingleton<First>(), first);
    }
}

TEST_F(SingletonTest, ThreadsThatAskAtOnceGetTheSame)
{
    First* found[8] = {};
    std::vector<std::thread> threads;
    // Each thread writes a slot of its own, read after the joins. Whoever gets the lock first
    // makes the instance; the others find it, at the latest in the second look under the lock.
    for (auto& slot : found)
        threads.emplace_back([&slot] { slot = First::Instance(); });
    for (auto& thread : threads)
        thread.join();
    for (First* one : found)
        EXPECT_EQ(one, First::Instance());
    EXPECT_EQ(SingletonManager::SingletonsCount(), 1);
}

TEST_F(SingletonTest, ClassesThatAnybodyCouldMakeAreRefused)
{
    // Answers the text of the exception, or an empty one if nothing was thrown, so that the
    // searches below fail.
    auto message = [](auto make) -> std::string {
        try {
            make();
        } catch (const std::exception& e) {
            return e.what();
        }
        return "";
    };
    EXPECT_NE(message(Open::Instance).find("Open public constructor"), std::string::npos);
    EXPECT_NE(message(Needy::Instance).find("non-public default constructor"), std::string::npos);
    // The refusal is thrown before the registration, so the list stays empty.
    EXPECT_EQ(SingletonManager::SingletonsCount(), 0);
}

class Stage : public MSingleton<Stage> {};

TEST_F(SingletonTest, SceneComponentsAreFoundOrMade)
{
    Stage* made = Stage::Instance();
    EXPECT_EQ(made->GetOwner()->GetName(), "Stage");
    EXPECT_EQ(Stage::Instance(), made);
    // The reference turns false with its object, and the next Instance looks through the scene
    // before it makes one.
    tessel::DestroyNow(made->GetOwner());
    EXPECT_FALSE(Stage::HasInstance());
    auto* placed = (new tessel::SceneObject("placed"))->Add<Stage>();
    EXPECT_EQ(Stage::Instance(), placed);
}

class Channel : public BaseUtil::ADisposableObjectWithKey<std::string> {
public:
    Channel() : ADisposableObjectWithKey("abc") {}
};

TEST(Disposable, LosesItsIdAndKeepsItsKey)
{
    Channel channel;
    EXPECT_TRUE(channel.ToString().ends_with("Channel(abc)")) << channel.ToString();
    channel.Dispose();
    channel.Dispose();
    EXPECT_TRUE(channel.IsDisposed());
    EXPECT_EQ(channel.InstanceId(), 0);
    EXPECT_EQ(channel.Key(), "abc");
}

} // namespace
