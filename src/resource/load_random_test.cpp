// Random loads, disposals, failures and frames beside a simple model of who uses which bundle.
#include "src/resource/load_test_base.h"

#include "src/resource/local_loader.h"

#include <random>
#include <set>

using tessel::Bundle;

namespace {

// The model is three sets and a map: m_Held owns the handles in use, m_Pinned and m_Kept name the
// bundles held without a handle, and m_Needs tells which bundle directly needs which. Each action
// changes the model along with the manager, so that CheckCounts can work out the reference counts
// anew and compare.
class RandomLoads : public LoadTest, public testing::WithParamInterface<int> {
protected:
    static constexpr int kBundles = 8;

    RandomLoads()
    {
        // Each needs up to two of those before it.
        std::vector<SourceFile> sources{
            {"files/plain.txt", "plain"}, {"builtin/loose.prefab", "{}"}, {"builtin/loose.txt", "loose"}};
        for (int b = 0; b < kBundles; ++b) {
            const std::string number = std::to_string(b), folder = "bundles/b" + number + "/";
            std::string children;
            // The set drops a double and the test below drops the bundle itself: b0 needs nothing,
            // b3 needs only b1 (3/2 and 3/3 are both 1), b5 needs b2 and b1. Needs point only to
            // lower numbers, so there is no cycle.
            for (int needed : std::set{b / 2, b / 3})
                if (needed < b) {
                    children += (children.empty() ? "" : ", ") + ("{ \"template\": \"view" + std::to_string(needed)) +
                                ".prefab\" }";
                    m_Needs[NameOf(b)].insert(NameOf(needed));
                }
            sources.push_back({folder + "view" + number + ".prefab", "{ \"children\": [" + children + "] }"});
            sources.push_back({folder + "text" + number + ".txt", "text"});
        }
        Install(sources);
        Manager().m_OnLoadedResource.Add([this](const ResRequestPtr&) { Callback(); });
    }
    static std::string NameOf(int bundle) { return "b" + std::to_string(bundle) + ".bundle"; }
    // Gives 0 to count - 1. The count must be at least 1, which is why callers look whether m_Held
    // is empty first.
    int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(m_Random); }

    void Load()
    {
        const std::string number = std::to_string(Pick(kBundles));
        const bool isText = Pick(2), isLoose = Pick(8) == 0;
        const std::string name = Pick(10) == 0 ? "plain.txt"
                                 : isText      ? (isLoose ? "loose.txt" : "text" + number + ".txt")
                                               : (isLoose ? "loose.prefab" : "view" + number + ".prefab");
        const LoadType type = name == "plain.txt" ? LoadType::Txt : isText ? LoadType::Text : LoadType::SceneObject;
        if (!m_Held.empty() && Pick(8) == 0) { // once more into a handle that may be under way
            // A copy, not a reference into m_Held: a callback may change the vector while the
            // handle is armed again.
            const ResRequestPtr again = m_Held[Pick(int(m_Held.size()))];
            if (again)
                TaskManager::Instance()->StartTask(Pick(2) ? Manager().AsyncLoadAsset(name, type, again)
                                                           : Manager().SyncLoadAsset(name, type, again));
            return;
        }
        ResRequestPtr request = Pick(4) == 0 ? Sync(name, type) : Async(name, type);
        m_All.push_back(request);
        m_Held.push_back(std::move(request));
    }
    void LetGo()
    {
        if (m_Held.empty())
            return;
        // Moving out leaves an empty slot, which is erased before Dispose, so nested actions never
        // pick it. Without Dispose the handle is merely dropped at the end of the scope, the other
        // way to let go.
        ResRequestPtr request = std::move(m_Held[Pick(int(m_Held.size()))]);
        std::erase(m_Held, nullptr);
        if (Pick(2))
            request->Dispose();
    }
    void Unpin(const std::string& name)
    {
        // A former pin leaves what it needed in use until DisposeAll. Unpinning b5.bundle thus
        // puts b2, b1 and b0 into m_Kept, but not b5 itself.
        Keep(m_Needs[name]);
        Manager().DiposeAB(name);
    }
    void Keep(const std::set<std::string>& names)
    {
        for (auto& name : names)
            if (m_Kept.insert(name).second)
                Keep(m_Needs[name]);
    }
    void DisposeAll()
    {
        m_Pinned.clear(); // before it: callbacks may pin anew
        m_Kept.clear();
        Manager().DisposeAll();
    }
    void Act()
    {
        // Of 40 picks, 6 to 21 load and 22 to 39 let go, so the number of held handles stays
        // small. Releasing everything comes once in 160 picks.
        switch (const int pick = Pick(40)) {
        case 0:
            return Manager().CacheAB(*m_Pinned.insert(NameOf(Pick(kBundles))).first);
        case 1:
            if (!m_Pinned.empty())
                Unpin(m_Pinned.extract(m_Pinned.begin()).value());
            return;
        case 2:
            Download(NameOf(Pick(kBundles)), "broken");
            return;
        case 3:
            Download(NameOf(Pick(kBundles)));
            return;
        case 4:
            LocalLoader::Instance()->m_SyncLoadNum = Pick(3);
            return;
        case 5:
            if (Pick(4) == 0)
                DisposeAll();
            return;
        default:
            return pick < 22 ? Load() : LetGo();
        }
    }
    void Callback() // in the midst of everything else
    {
        // Actions can fire this callback again; the depth limit ends that recursion after two
        // levels.
        if (m_Depth < 2 && Pick(4) == 0) {
            ++m_Depth;
            Act();
            --m_Depth;
        }
    }

    // Every record is used by the live handles on it, by each record that needs it, and by its pin or a former one; and
    // there are no other records.
    void CheckCounts()
    {
        // For example, one live handle on b3 and a pin on b2 give b3 and b2 one use each, b1 two
        // (from b3 and b2) and b0 two (from b2 and b1).
        std::map<std::string, int> uses;
        std::map<std::string, const ABInfo*> records;
        for (auto& known : m_All)
            if (auto request = known.lock(); request && request->GetABInfo() && !request->GetABInfo()->IsDisposed()) {
                ++uses[request->GetABInfo()->m_Name];
                for (const ABInfo* record : request->GetABInfo()->Needs())
                    records[record->m_Name] = record;
            }
        for (auto& name : m_Pinned)
            ++uses[name];
        for (auto& name : m_Kept)
            ++uses[name];
        const auto names = Manager().GetABs();
        for (auto& name : names)
            for (auto& needed : m_Needs[name])
                ++uses[needed];
        // Counts are compared for records reached through live handles; for the others in use, the
        // loop below asks only that they exist.
        for (auto& [name, record] : records) {
            EXPECT_EQ(record->Refn(), uses[name]) << name;
            EXPECT_FALSE(record->IsDisposed());
        }
        for (auto& [name, count] : uses)
            EXPECT_THAT(names, testing::Contains(name));
    }

    std::mt19937 m_Random{uint32_t(GetParam())};
    std::vector<ResRequestPtr> m_Held;
    // Weak, so that the model does not itself keep alive a handle that was dropped.
    std::vector<std::weak_ptr<ResRequest>> m_All;
    std::set<std::string> m_Pinned, m_Kept;
    std::map<std::string, std::set<std::string>> m_Needs;
    int m_Depth = 0;
};

TEST_P(RandomLoads, CountsFitAfterEveryFrame)
{
    for (int frame = 0; frame < 300 && !HasFailure(); ++frame) {
        SCOPED_TRACE(frame);
        for (int acts = Pick(6); acts > 0; --acts)
            Act();
        if (Pick(100) == 0)
            DisposeAll();
        Frames(1);
        ResRequest::DisposeDropped(); // what routines let go of after the frame step
        std::erase_if(m_All, [](auto& known) { return known.expired(); });
        CheckCounts();
    }
    // Makes Callback do nothing from here on, since it could change m_Held while WaitFor goes
    // through it.
    m_Depth = 99;
    ASSERT_TRUE(WaitFor(m_Held)) << "somebody waits for ever";
    while (!m_Pinned.empty())
        Unpin(m_Pinned.extract(m_Pinned.begin()).value());
    m_Held.clear();
    Frames(50);
    // With no pins and no handles left, only what former pins needed may remain, and DisposeAll
    // must clear that too.
    EXPECT_THAT(Manager().GetABs(), testing::ElementsAreArray(m_Kept));
    DisposeAll();
    ExpectEmpty();
}
// Seeds 0 to 9; a seed repeats the same row of picks.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomLoads, testing::Range(0, 10));

} // namespace
