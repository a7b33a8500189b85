#include "src/resource/load_test_base.h"

#include "engine/assets/texture.h"
#include "src/resource/local_loader.h"

#include <random>

using namespace tessel;

namespace {

constexpr auto kTemplate = AssetKind::Template;
constexpr auto kText = AssetKind::Text;

TEST_F(LoadTest, TwoHundredNamesFromATreeOfBundlesLeaveNothing)
{
    constexpr int kBundles = 20, kNames = 10;
    std::vector<std::string> names;
    names.reserve(kBundles * kNames); // the entries below point into it
    std::vector<BundleOfTest> bundles;
    for (int b = 0; b < kBundles; ++b) {
        BundleOfTest bundle{"part" + std::to_string(b) + ".bundle", {}, {}, ""};
        for (int n = 0; n < kNames; ++n) {
            names.push_back("ui" + std::to_string(b) + "_" + std::to_string(n) + ".prefab");
            bundle.m_Assets.push_back({kTemplate, names.back(), R"({"name": "View"})"});
        }
        if (b > 0)
            bundle.m_Depends = {"part" + std::to_string((b - 1) / 2) + ".bundle"};
        bundles.push_back(bundle);
    }
    Place(bundles);

    std::vector<ResRequestPtr> requests;
    for (auto& name : names)
        requests.push_back(Manager().AsyncLoadAsset(name, LoadType::SceneObject));
    auto waiting = [&] {
        return std::count_if(requests.begin(), requests.end(), [](auto& r) { return r->keepWaiting(); });
    };
    auto* tasks = TaskManager::Instance();
    int frames = 0;
    for (auto before = waiting(); before > 0 && frames < 1000; ++frames) {
        const int32_t started = tasks->m_seq;
        Frame();
        EXPECT_LE(tasks->m_seq - started, 1);
        EXPECT_LE(before - waiting(), 3); // templates copied
        before = waiting();
    }
    EXPECT_EQ(waiting(), 0);
    for (auto& request : requests)
        EXPECT_TRUE(request->ObjAs<SceneObject>());

    for (size_t i = 0; i < requests.size(); i += 2)
        requests[i]->Dispose();
    requests.clear(); // the other half
    for (size_t open = Bundle::OpenNames().size(); open > 0; --open, ++frames) {
        EXPECT_EQ(Bundle::OpenNames().size(), open);
        Frame(open == kBundles ? 2 : 1); // handles are released in the first
    }
    EXPECT_TRUE(IsEmpty());
    EXPECT_EQ(Scenes::Find("Hidden")->GetTransform()->ChildCount(), 0);
    EXPECT_EQ(TakeLog(), "");
    RecordProperty("frames", frames);
}

} // namespace
