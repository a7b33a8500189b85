/*
 * Checks the resource manager, its load queue and its handles against small packages that each
 * test installs. A test asks for assets synchronously or through the queue, steps frames or waits
 * for the handles, and then looks at the objects, the reference counts and the bundles that are
 * open. Records of bundles go as soon as their last use ends, while the bundles themselves close
 * in later frames, so many checks depend on how many frames have passed. Taking the complaints
 * also clears them: a test that provokes one must take it before it expects none.
 */
#include "src/resource/load_test_base.h"

#include "engine/assets/pack_file.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "src/resource/local_loader.h"

#include <thread>

using tessel::Bundle, tessel::Component, tessel::SceneObject;
using testing::ElementsAre, testing::HasSubstr;

namespace {

// The name inside matters: where base.prefab is used as a child, tests look for it as "View", not
// by its file name.
const std::string kView = R"({ "name": "View" })";
// top.bundle needs middle.bundle, which needs base.bundle.
const std::vector<SourceFile> kTree{
    {"bundles/base/base.prefab", kView},
    {"bundles/base/note.txt", "note"},
    {"bundles/base/big_note.txt", "big"},
    {"bundles/middle/middle.prefab", R"({ "name": "Middle", "children": [{ "template": "base.prefab" }] })"},
    {"bundles/top/top.prefab", R"({ "name": "Top", "children": [{ "template": "middle.prefab" }] })"},
    {"bundles/top/top.txt", "top"},
    {"bundles/top/other.txt", "other"},
    {"files/plain.txt", "plain"},
};

TEST_F(LoadTest, TwoHundredNamesFromATreeOfBundlesLeaveNothing)
{
    constexpr int kBundles = 20, kNames = 10;
    std::vector<SourceFile> sources;
    std::vector<std::string> names;
    for (int b = 0; b < kBundles; ++b)
        for (int n = 0; n < kNames; ++n) {
            names.push_back("ui" + std::to_string(b) + "_" + std::to_string(n) + ".prefab");
            // Only the first name of each bundle has a child, which makes the bundles a binary
            // tree: for b = 5 the parent is names[20], "ui2_0.prefab". For b = 0 the division
            // gives 0, a valid index, and the value is not used.
            const std::string parent = names[(b - 1) / 2 * kNames];
            sources.push_back({"bundles/part" + std::to_string(b) + "/" + names.back(),
                               b && !n ? R"({ "children": [{ "template": ")" + parent + R"(" }] })" : kView});
        }
    Install(sources);

    std::vector<ResRequestPtr> requests;
    for (auto& name : names)
        requests.push_back(Async(name, LoadType::SceneObject));
    auto waiting = [&] {
        return std::count_if(requests.begin(), requests.end(), [](auto& r) { return r->keepWaiting(); });
    };
    // Each frame may open one more bundle and finish three handles at most. The limit on the frame
    // number ends the loop if a handle is never answered.
    for (auto before = waiting(); before > 0; before = waiting()) {
        const size_t open = Bundle::OpenNames().size();
        Frames(1);
        ASSERT_LE(Bundle::OpenNames().size(), open + 1);
        ASSERT_LE(before - waiting(), 3) << "templates copied in a frame";
        ASSERT_LT(tessel::Time::Frame(), 1000);
    }
    for (auto& request : requests)
        EXPECT_TRUE(request->ObjAs<SceneObject>());

    for (size_t i = 0; i < requests.size(); i += 2)
        requests[i]->Dispose();
    requests.clear(); // the other half is only dropped
    Frames(1);
    // The count is read after the frame that takes in the dropped handles; from there each frame
    // must close exactly one bundle.
    for (size_t open = Bundle::OpenNames().size(); open > 0; --open) {
        EXPECT_EQ(Bundle::OpenNames().size(), open);
        Frames(1);
    }
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, DependenciesAreCountedOpenedFirstAndReleasedLast)
{
    Install(kTree);
    auto top = Async("top.prefab", LoadType::SceneObject);
    EXPECT_THAT(Manager().GetABs(), ElementsAre("base.bundle", "middle.bundle", "top.bundle"));
    // Uses run from record to record: the handle uses top, top uses middle and middle uses base.
    // The handle does not count on the lower two as well, so each has 1.
    for (const ABInfo* record : top->GetABInfo()->Needs())
        EXPECT_EQ(record->Refn(), 1) << record->m_Name;
    ASSERT_TRUE(WaitFor({top}));
    auto* view = top->ObjAs<SceneObject>();
    ASSERT_TRUE(view);
    // The copy is handed over inactive.
    EXPECT_FALSE(view->GetActive());
    EXPECT_EQ(view->GetName(), "Top");
    EXPECT_TRUE(view->GetTransform()->Find("Middle/View")) << "what lies in the other bundles is there";

    auto note = Async("note.txt", LoadType::Text);
    ASSERT_TRUE(WaitFor({note}));
    EXPECT_EQ(TextOf(note), "note");
    // The second call must change nothing. The records of top and middle go at once, base stays
    // through the note, and all three bundles are still open because no frame has passed.
    top->Dispose();
    top->Dispose();
    EXPECT_THAT(Manager().GetABs(), ElementsAre("base.bundle"));
    const auto open = Bundle::OpenNames();
    ASSERT_EQ(open.size(), 3u);
    Frames(1); // a bundle a frame, what needs others first
    EXPECT_THAT(Bundle::OpenNames(), testing::Not(testing::Contains(HasSubstr("@top.bundle"))));
    Frames(2);
    EXPECT_THAT(Bundle::OpenNames(), ElementsAre(HasSubstr("@base.bundle")));
    note->Dispose();
    // A disposed handle still gives the text it had received.
    EXPECT_EQ(TextOf(note), "note");
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, HandlesAreAnsweredInOrderAndAtOnceFromMemory)
{
    Install(kTree);
    std::vector<std::string> ready;
    Manager().m_OnLoadedResource.Add([&](const ResRequestPtr& request) { ready.push_back(request->m_Name); });
    // The file's own bytes need no load; the others must not wait for one.
    auto requests = std::vector{Async("top.txt", LoadType::Txt), Async("other.txt", LoadType::Txt),
                                Async("top.txt", LoadType::Text), Async("top.txt", LoadType::Text)};
    ASSERT_TRUE(WaitFor(requests));
    EXPECT_THAT(ready, ElementsAre("top.txt", "other.txt", "top.txt", "top.txt"));
    EXPECT_TRUE(TextOf(requests[0]).starts_with("TSPK"));
    EXPECT_THAT(TakeComplaints(), HasSubstr("take LoadType.Text"));
    // The text is in memory by now, so the handle is ready without a frame.
    requests.push_back(Async("top.txt", LoadType::Text));
    EXPECT_TRUE(requests.back()->Ready());

    const tessel::Ref<Bundle> bundle = Manager().GetLoadedAB("top.bundle");
    for (auto& request : requests)
        request->Dispose();
    // The record is gone but the bundle is still open, waiting for a frame to close it. A new load
    // must take over that same bundle instead of opening its file once more.
    EXPECT_FALSE(Manager().GetLoadedAB("top.bundle"));
    auto text = Async("top.txt", LoadType::Text);
    EXPECT_EQ(Manager().GetLoadedAB("top.bundle"), bundle.Get()) << "taken back, not opened again";
    ASSERT_TRUE(WaitFor({text}));
    EXPECT_EQ(TextOf(text), "top");
    text->Dispose();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, ASynchronousLoadFinishesWhatIsUnderWay)
{
    Install(kTree);
    // Each round lets the queued loads get one frame further before the synchronous one asks for
    // the same bundle. ExpectEmpty at the end matters for the next round, which must start from
    // closed bundles again.
    for (int frames = 0; frames < 8; ++frames) { // the bundle is queued, opening, open; the asset is loading, loaded
        auto slow = Async("top.prefab", LoadType::SceneObject), slowText = Async("top.txt", LoadType::Text);
        Frames(frames);
        auto quick = Sync("top.txt", LoadType::Text);
        EXPECT_TRUE(quick->Ready());
        EXPECT_EQ(TextOf(quick), "top") << frames;
        ASSERT_TRUE(WaitFor({slow, slowText}));
        EXPECT_TRUE(slow->ObjAs<SceneObject>());
        for (auto& request : {slow, slowText, quick})
            request->Dispose();
        ExpectEmpty();
    }
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, AHandleMayGoAtAnyTime)
{
    Install(kTree);
    for (int frames = 0; frames < 10; ++frames)
        for (bool dropped : {false, true}) {
            // The three share bundles: middle.prefab lies in a bundle that the departing handle's
            // bundle needs, and top.txt lies in the same one. Both must arrive whatever stage the
            // first load had reached.
            auto gone = Async("top.prefab", LoadType::SceneObject),
                 kept = Async("middle.prefab", LoadType::SceneObject), text = Async("top.txt", LoadType::Text);
            Frames(frames);
            if (!dropped)
                gone->Dispose();
            EXPECT_TRUE(dropped || !gone->keepWaiting()) << "nobody waits for a disposed handle for ever";
            // The reference is let go on another thread, so a handle's end must not rely on
            // running on the main one. Joining makes sure this has happened before the frames go
            // on.
            std::thread([request = std::move(gone)]() mutable { request = nullptr; }).join();
            ASSERT_TRUE(WaitFor({kept, text}));
            EXPECT_TRUE(kept->ObjAs<SceneObject>());
            EXPECT_EQ(TextOf(text), "top");
            kept->Dispose();
            text = nullptr;
            ExpectEmpty();
        }
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, ADisposedHandleCanBeArmedAgain)
{
    Install(kTree);
    auto request = Async("top.prefab", LoadType::SceneObject);
    Frames(2);
    // The routine is stepped by hand; its first step already turns the handle to the new load.
    auto loading = Manager().AsyncLoadAsset("note.txt", LoadType::Text, request); // while the first load is under way
    loading.Advance();
    ASSERT_TRUE(WaitFor({request}));
    EXPECT_EQ(TextOf(request), "note");
    // The first load used base.bundle through top and middle. Had it not been released when the
    // handle was armed again, the count would be 2.
    EXPECT_EQ(request->GetABInfo()->Refn(), 1);
    Manager().SyncLoadAsset("plain.txt", LoadType::Txt, request).Advance();
    EXPECT_EQ(TextOf(request), "plain");
    request->Dispose();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");

    // A handle brought by the caller is answered even for an unknown name, since somebody may be
    // waiting for it. Without one, the caller gets no handle at all.
    auto unknown = std::make_shared<ResRequest>();
    loading = Manager().AsyncLoadAsset("nowhere.txt", LoadType::Text, unknown);
    EXPECT_EQ(loading.Advance(), tessel::Routine::Status::Ended);
    EXPECT_TRUE(unknown->Ready());
    EXPECT_FALSE(Async("nowhere.txt", LoadType::Text));
    EXPECT_FALSE(Sync("top.txt", LoadType::Unknown));
    EXPECT_THAT(TakeComplaints(), HasSubstr("can not find asset :nowhere.txt"));
}

TEST_F(LoadTest, ABrokenBundleAnswersAndMayComeBack)
{
    Install(kTree);
    // The bad download takes the place of the packaged middle.bundle. Only what lies in it fails:
    // top.bundle needs it, yet its text still comes. After the file has been removed, the same
    // name loads from the package, even with the earlier handles still held.
    const std::string path = Download("middle.bundle", "no bundle at all");
    auto own = Async("middle.prefab", LoadType::SceneObject), above = Async("top.txt", LoadType::Text);
    ASSERT_TRUE(WaitFor({own, above}));
    EXPECT_TRUE(own->Obj().IsNone());
    EXPECT_EQ(TextOf(above), "top") << "it does not lie in the broken one";
    EXPECT_FALSE(tessel::Files::Exists(path)) << "it is fetched again";
    EXPECT_THAT(TakeComplaints(), HasSubstr("it is no pack"));

    auto again = Async("middle.prefab", LoadType::SceneObject); // now from the package
    ASSERT_TRUE(WaitFor({again}));
    EXPECT_TRUE(again->ObjAs<SceneObject>());
    for (auto& request : {own, above, again})
        request->Dispose();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");

    // A good download stays, whatever else goes wrong: here somebody else has it open.
    const std::string good = Download("base.bundle");
    // The open fails because the file is already open, not because it is damaged, so the download
    // must not be deleted. Once the other user has unloaded it, the same name loads.
    Bundle* elsewhere = Bundle::Open(good);
    auto note = Sync("note.txt", LoadType::Text);
    EXPECT_TRUE(note->Obj().IsNone());
    EXPECT_TRUE(tessel::Files::Exists(good));
    elsewhere->Unload(true);
    EXPECT_EQ(TextOf(Sync("note.txt", LoadType::Text)), "note");
}

TEST_F(LoadTest, WhatWasNotDownloadedIsAnsweredToo)
{
    auto sources = kTree;
    sources.push_back({"pack.json", R"({ "Entries": [{ "Name": "base.bundle", "Place": "Server" }] })"});
    Install(sources);
    EXPECT_FALSE(Manager().IsLoaded("note.txt"));
    // The answer is about the bundle the name lies in: top.txt counts as loaded although
    // base.bundle, needed further down, is missing.
    EXPECT_TRUE(Manager().IsLoaded("top.txt"));
    auto note = Async("note.txt", LoadType::Text);
    ASSERT_TRUE(WaitFor({note}));
    EXPECT_TRUE(note->Obj().IsNone());
    EXPECT_THAT(TakeComplaints(), HasSubstr("Resources not downloaded! base.bundle"));
}

TEST_F(LoadTest, NothingComesWithHoles)
{
    auto sources = kTree;
    sources.push_back({"pack.json", R"({ "Entries": [{ "Name": "base.bundle", "Place": "Server" }] })"});
    Install(sources);
    std::vector early{Async("middle.prefab", LoadType::SceneObject)};
    // middle.bundle is there, but the child of its template lies in the missing base.bundle. The
    // answer must be no object, not one without its child, and the same for a synchronous load
    // after the failed one.
    ASSERT_TRUE(WaitFor(early));
    early.push_back(Sync("middle.prefab", LoadType::SceneObject));
    for (auto& request : early)
        EXPECT_TRUE(request->Obj().IsNone());

    // The early handles keep the records from the failed attempt in use. A later load must notice
    // that base.bundle has arrived and not repeat the old failure.
    Download("base.bundle", tessel::PackFile::Write({{tessel::AssetKind::Template, "base.prefab", kView}}));
    auto late = Async("middle.prefab", LoadType::SceneObject); // the early ones still hold the bundle
    ASSERT_TRUE(WaitFor({late}));
    ASSERT_TRUE(late->ObjAs<SceneObject>());
    EXPECT_TRUE(late->ObjAs<SceneObject>()->GetTransform()->Find("View"));
}

TEST_F(LoadTest, AManualFileStandsInForWhatWasNotDownloaded)
{
    auto sources = kTree;
    sources.push_back({"pack.json", R"({ "Entries": [{ "Name": "base.bundle", "Place": "Server" }] })"});
    // The file is named after the bundle without its ending, and it is written before Install.
    tessel::Files::WriteAtomic(ResourceConfig::ManualPath() + "/base",
                               tessel::PackFile::Write({{tessel::AssetKind::Text, "note.txt", "by hand"}}));
    Install(sources);
    EXPECT_TRUE(Manager().IsLoaded("note.txt"));
    auto note = Async("note.txt", LoadType::Text);
    ASSERT_TRUE(WaitFor({note}));
    EXPECT_EQ(TextOf(note), "by hand");
    EXPECT_EQ(TakeComplaints(), "");
}

// Its first callback comes inside the copying, while the load still works on the handle.
struct Meddler : Component {
    void OnCreate() override
    {
        // The function is taken out before it is called. It may load the same template again, and
        // that copy would otherwise start it once more without end.
        if (s_Do)
            std::exchange(s_Do, nullptr)();
    }
    inline static std::function<void()> s_Do;
};

TEST_F(LoadTest, CallbacksMayLoadDisposeAndReleaseEverything)
{
    // Registers the type under the name by which the template below asks for it.
    tessel::Describe<Meddler, Component>("Meddler");
    auto sources = kTree;
    sources.push_back({"bundles/top/meddler.prefab", R"({ "components": [{ "type": "Meddler" }] })"});
    Install(sources);
    using Act = std::function<void(const ResRequestPtr&)>;
    const std::vector<Act> acts{
        [](const ResRequestPtr& request) { request->Dispose(); },
        [](const ResRequestPtr&) { Manager().DisposeAll(); },
        [](const ResRequestPtr& request) { Async(request->m_Name, request->m_LoadType); },
        [](const ResRequestPtr& request) { // the same handle for another load
            Manager().AsyncLoadAsset("other.txt", LoadType::Text, request).Advance();
        },
        [](const ResRequestPtr&) { EXPECT_EQ(TextOf(Sync("top.txt", LoadType::Text)), "top"); },
        [](const ResRequestPtr&) { throw std::runtime_error("a bad callback"); },
    };
    for (const Act& act : acts)
        for (bool isSync : {false, true})
            for (int where = 0; where < 3; ++where) { // armed, ready, or while its template is copied
                ResRequestPtr request;
                bool isDone = false;
                // Some acts load again and so fire the same hook; the flag lets only the first
                // call through.
                auto once = [&](const ResRequestPtr& subject) {
                    if (!std::exchange(isDone, true))
                        act(subject);
                };
                // The copying case is left out for synchronous loads: request is set only when
                // Sync returns, so the callback would act on an empty handle. An asynchronous one
                // is copied in a later frame, when request is set.
                if (where == 0)
                    Manager().m_OnLoadResource = once;
                else if (where == 1)
                    Manager().m_OnLoadedResource = once;
                else if (!isSync)
                    Meddler::s_Do = [&] { once(request); };
                auto others =
                    std::vector{Async("meddler.prefab", LoadType::SceneObject), Async("top.txt", LoadType::Text)};
                request = isSync ? Sync("meddler.prefab", LoadType::SceneObject) : others[0];
                others.push_back(request);
                // Whatever the act did, even when it threw, each handle must be answered.
                EXPECT_TRUE(WaitFor(others));
                for (auto& other : others)
                    EXPECT_TRUE(other->m_Name != "other.txt" || TextOf(other) == "other");
                // The hooks refer to variables of this round and must be gone before it ends.
                Manager().m_OnLoadResource.Clear();
                Manager().m_OnLoadedResource.Clear();
                Meddler::s_Do = nullptr;
                others.clear();
                request = nullptr;
                ExpectEmpty();
            }
}

TEST_F(LoadTest, ReleasingEverythingSparesWhatComesLater)
{
    Install(kTree);
    auto old = Sync("top.prefab", LoadType::SceneObject), waiting = Async("top.txt", LoadType::Text);
    Manager().CacheAB("base.bundle");
    // Pins go as well as handles, and a handle still waiting is answered at once.
    Manager().DisposeAll();
    EXPECT_THAT(Manager().GetABs(), testing::IsEmpty());
    EXPECT_TRUE(waiting->Ready());
    auto newer = Sync("top.txt", LoadType::Text);
    // These handles belong to records already released. New records have the same names by now,
    // and disposing the old handles must not lower their counts: newer is the one user, so
    // top.bundle stays at 1.
    old->Dispose();
    waiting->Dispose();
    EXPECT_THAT(Manager().GetABs(), ElementsAre("base.bundle", "middle.bundle", "top.bundle"));
    EXPECT_EQ(newer->GetABInfo()->Refn(), 1);
    EXPECT_TRUE(Async("top.txt", LoadType::Text)->Ready());
    newer->Dispose();
    ExpectEmpty();

    // The flag is static, so it is set back before the last checks; otherwise it would stay on for
    // later tests.
    ResourceConfig::s_Profiler = true;
    auto profiled = Async("top.txt", LoadType::Text);
    EXPECT_THAT(Manager().GetResRequests(), testing::SizeIs(1));
    Manager().DisposeAll();
    ResourceConfig::s_Profiler = false;
    EXPECT_FALSE(profiled->CheckNotNull());
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LoadTest, APinnedBundleIsOpenWithAllItNeeds)
{
    Install(kTree);
    Manager().CacheAB("top.bundle");
    Manager().CacheAB("top.bundle"); // once is enough
    // Pinning opens the bundle and the two below it at once, without a frame.
    EXPECT_EQ(Bundle::OpenNames().size(), 3u);
    tessel::Ref<tessel::Asset> asset = Manager().LoadABAsset("top.bundle", "top.prefab");
    ASSERT_TRUE(asset);
    EXPECT_EQ(TakeComplaints(), "");
    // base.bundle is open only because top.bundle needs it and was not pinned itself, so this
    // gives no asset and a complaint.
    EXPECT_FALSE(Manager().LoadABAsset("base.bundle", "note.txt"));
    EXPECT_NE(TakeComplaints(), "");
    auto text = Async("top.txt", LoadType::Text);
    Manager().DiposeAB("top.bundle"); // others use it still
    ASSERT_TRUE(WaitFor({text}));
    EXPECT_EQ(TextOf(text), "top");
    text->Dispose();
    Frames(5);
    EXPECT_TRUE(asset) << "its assets stay";
    // After unpinning, top.bundle closes once the text is let go, while the two it needed stay
    // open until everything is released.
    EXPECT_THAT(Bundle::OpenNames(),
                testing::UnorderedElementsAre(HasSubstr("@base.bundle"), HasSubstr("@middle.bundle")))
        << "and so does what they use";
    Manager().CacheAB("Top");
    EXPECT_THAT(TakeComplaints(), HasSubstr("There is no bundle \"Top\"; did you mean \"top.bundle\"?"));
    Manager().DisposeAll();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

// The launch screen holds bundles open that a hot update replaces.
TEST_F(LoadTest, AfterAnUpdateOthersGetTheNewBundles)
{
    Install(kTree);
    Download("base.bundle", tessel::PackFile::Write({{tessel::AssetKind::Template, "base.prefab", R"({"name": "New"})"},
                                                     {tessel::AssetKind::Text, "note.txt", "new"}}));
    const auto base = Manager().LocalManifest()->GeFileMetaByName("base.bundle");
    base->SetIsLoaded(false);
    const auto has = [](const ResRequestPtr& top, const char* child) {
        return top->ObjAs<SceneObject>() && top->ObjAs<SceneObject>()->GetTransform()->Find(child);
    };
    for (int frames = 0; frames < 12; ++frames) { // the waiting one is queued, opening, loading, there; and to and fro
        SCOPED_TRACE(frames);
        // The file in use changes in each round: round 0 goes from the packaged base.bundle to the
        // download, so "View" becomes "New", and round 1 goes back. Each round therefore starts
        // from what the one before left.
        const char *before = frames % 2 ? "Middle/New" : "Middle/View",
                   *after = frames % 2 ? "Middle/View" : "Middle/New";
        const auto holder = Sync("middle.prefab", LoadType::SceneObject);
        auto waiting = Async("top.prefab", LoadType::SceneObject);
        Manager().CacheAB("top.bundle");
        Frames(frames);
        base->SetIsLoaded(frames % 2 == 0);
        Manager().SetReplacedAside();
        Manager().SetReplacedAside(); // nothing is new
        // Requests made from here on, and the pinned bundle too, must give the new content, while
        // holder and waiting were asked for earlier and keep the old.
        auto next = Async("top.prefab", LoadType::SceneObject);
        EXPECT_TRUE(has(Sync("top.prefab", LoadType::SceneObject), after));
        EXPECT_EQ(TextOf(Sync("note.txt", LoadType::Text)), frames % 2 ? "note" : "new");
        auto* pinned = dynamic_cast<tessel::Template*>(Manager().LoadABAsset("top.bundle", "top.prefab"));
        ASSERT_TRUE(pinned);
        EXPECT_TRUE(pinned->Root()->GetTransform()->Find(after));
        ASSERT_TRUE(WaitFor({waiting, next}));
        EXPECT_TRUE(has(waiting, before));
        EXPECT_TRUE(has(next, after));
        // The holder is the middle object itself, so the 7 characters of "Middle/" are skipped and
        // "View" or "New" is left.
        EXPECT_TRUE(has(holder, before + std::string_view("Middle/").size()));
        for (auto& request : {holder, waiting, next})
            request->Dispose();
        Manager().DisposeAll();
        ExpectEmpty();
    }
    const auto held = Sync("note.txt", LoadType::Text);
    base->SetIsLoaded(true);
    Manager().SetReplacedAside();
    EXPECT_TRUE(Bundle::FindInOpen(tessel::AssetKind::Any, "note.txt")) << "until somebody opens the newer one";
    Manager().DisposeAll();
    EXPECT_EQ(TakeComplaints(), "");
}

// As the scripts' host, whose objects may load something while it closes.
struct LateLoad : BaseUtil::ASingleton<LateLoad> {
    void Dispose() override
    {
        // The name exists and was loaded just before the end, so getting no handle shows that the
        // manager refuses, not that the file is missing.
        EXPECT_FALSE(ResourceManager::Instance()->SyncLoadAsset("top.txt", LoadType::Text));
        EXPECT_EQ(ResourceManager::Instance()->LoadAsset("nowhere.txt", LoadType::Text, false), "");
    }

private:
    friend class BaseUtil::NonPublicCtor<LateLoad>;
    LateLoad() = default;
};

TEST_F(LoadTest, NothingIsLoadedAnyMoreWhileTheClientEnds)
{
    Install(kTree);
    // Creates the singleton, so that its Dispose, with the expectations in it, runs when the
    // client quits.
    LateLoad::Instance();
    Sync("top.txt", LoadType::Text);
    BaseUtil::SingletonManager::OnApplicationQuit();
    EXPECT_THAT(TakeComplaints(), HasSubstr("can not find asset :top.txt"));
}

TEST_F(LoadTest, AWindowComesWhileAListAsksForMoreInEachFrame)
{
    std::vector<SourceFile> sources{{"bundles/window/window.prefab", kView}};
    for (int row = 0; row < 60; ++row)
        sources.push_back({tessel::Format("bundles/row{0}/row{0}.prefab", row), kView});
    Install(sources);
    auto window = Async("window.prefab", LoadType::SceneObject);
    std::vector<ResRequestPtr> rows;
    // Each frame adds a bundle newer than the window's. If newer ones always went first, the
    // window would come only after all 60 rows; it must come before the tenth.
    while (rows.size() < 60 && window->keepWaiting()) {
        rows.push_back(Async(tessel::Format("row{0}.prefab", rows.size()), LoadType::SceneObject));
        Frames(1);
    }
    EXPECT_LT(rows.size(), 10u);
    EXPECT_TRUE(WaitFor(rows));
}

TEST_F(LoadTest, TheQueueKeepsItsBudgets)
{
    Install(kTree);
    auto* queue = LocalLoader::Instance();
    queue->m_SyncLoadNum = 5;
    auto requests = std::vector{Async("top.txt", LoadType::Text), Async("other.txt", LoadType::Text)};
    Frames(3); // three bundles open, the newest name first
    // Frames 1 to 3 open base, middle and top; frame 4 answers the first text and frame 5 the
    // second.
    EXPECT_TRUE(requests[0]->keepWaiting());
    Frames(1);
    EXPECT_FALSE(requests[0]->keepWaiting());
    EXPECT_TRUE(requests[1]->keepWaiting());
    Frames(1);
    EXPECT_FALSE(requests[1]->keepWaiting());

    requests.push_back(Async("top.prefab", LoadType::SceneObject));
    requests.push_back(Async("top.prefab", LoadType::Asset));
    Frames(1);
    EXPECT_FALSE(requests[2]->keepWaiting());
    EXPECT_TRUE(requests[3]->keepWaiting());
    // Even a budget of zero must let the remaining load through, or its handle would wait for
    // ever.
    queue->m_SyncLoadNum = 0; // in the midst of a bundle
    EXPECT_TRUE(WaitFor(requests));

    ResourceConfig::s_AssetBundleNum = 0; // still one a frame
    requests.clear();
    Frames(1);
    // The first frame only takes in the dropped handles, so three bundles are still open; the
    // second closes one. The static budget is then set back to 1 for the tests that follow.
    EXPECT_EQ(Bundle::OpenNames().size(), 3u);
    Frames(1);
    EXPECT_EQ(Bundle::OpenNames().size(), 2u);
    ResourceConfig::s_AssetBundleNum = 1;
    ExpectEmpty();
}

} // namespace
