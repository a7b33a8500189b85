// What the tests of loading share: a phone whose boot object steps the resource manager every frame.
#pragma once
#include "engine/assets/bundle.h"
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "src/resource/register.h"
#include "src/resource/resource_manager.h"
#include "src/resource/resource_test_base.h"

// Drives the resource manager from the engine's frames with the same fixed step. A test therefore
// moves loads on by calling Frames.
struct Stepper : tessel::Component {
    void OnFrame() override { ResourceManager::Instance()->Update(16); }
};

// Common ground of the load tests. The constructor brings up the singletons and the resource types
// before a frame runs, and the destructor quits them again, so that a test doesn't inherit the
// manager of the one before.
class LoadTest : public PhoneTest {
protected:
    LoadTest()
    {
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        tessel::RegisterAssets();
        tessel::RegisterRender();
        RegisterResource();
        // Log entries are gathered here, one per line, so that a test can check what was
        // complained of and also that nothing was. The function holds this fixture, which is why
        // the destructor clears it.
        tessel::Log::s_OnEntry = [this](const tessel::LogEntry& entry) { m_Complaints += entry.m_Text + "\n"; };
        auto* boot = tessel::Scenes::Find("Boot");
        // Opening a scene removes what isn't kept. Without this the Stepper would go with the
        // first scene a test opens, and no load would move on after that.
        boot->KeepAcrossScenes();
        boot->Add<Stepper>();
        (new tessel::SceneObject("Hidden"))->KeepAcrossScenes();
        Frames(1);
    }
    ~LoadTest() override
    {
        tessel::Log::s_OnEntry.Clear();
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
    }

    // Messages of the start are dropped, so that TakeComplaints later tells what the test itself
    // has caused.
    void Install(const std::vector<SourceFile>& sources) // once
    {
        m_Phone.Install(sources);
        ASSERT_TRUE(Manager().StartUp());
        TakeComplaints();
    }
    // As if the hot update had brought the bundle. Without bytes it brings the package's own.
    std::string Download(const std::string& abname, std::optional<std::string> bytes = {})
    {
        auto meta = Manager().LocalManifest()->GeFileMetaByName(abname);
        const std::string path = ResourceConfig::ABPath() + "/" + meta->GetBlockName() + "/" + meta->GetLongName();
        // Without bytes the package must hold the file, since the result of ReadAsset is used
        // unchecked.
        EXPECT_TRUE(tessel::Files::WriteAtomic(path, bytes ? *bytes : *Manager().ReadAsset(meta->GetLongName())));
        meta->SetIsLoaded(true);
        return path;
    }

    static ResourceManager& Manager() { return *ResourceManager::Instance(); }
    static ResRequestPtr Async(const std::string& name, LoadType loadType)
    {
        return Manager().AsyncLoadAsset(name, loadType);
    }
    static ResRequestPtr Sync(const std::string& name, LoadType loadType)
    {
        return Manager().SyncLoadAsset(name, loadType);
    }
    static std::string TextOf(const ResRequestPtr& request) { return request->Obj().To<std::string>(); }
    // Handles that are ready already cost no frame, as the condition is asked before each one.
    static bool WaitFor(const std::vector<ResRequestPtr>& requests) // false after a hundred frames
    {
        auto isWaiting = [](auto& request) { return request->keepWaiting(); };
        for (int frame = 0; frame < 100 && std::any_of(requests.begin(), requests.end(), isWaiting); ++frame)
            Frames(1);
        return std::none_of(requests.begin(), requests.end(), isWaiting);
    }
    std::string TakeComplaints() { return std::exchange(m_Complaints, ""); }

    // Nothing is left after some frames.
    static void ExpectEmpty()
    {
        // The more bundles are open, the longer it waits: with three open it runs 13 frames.
        Frames(10 + int(tessel::Bundle::OpenNames().size()));
        EXPECT_THAT(Manager().GetAssets(), testing::IsEmpty());
        EXPECT_THAT(Manager().GetABs(), testing::IsEmpty());
        EXPECT_THAT(tessel::Bundle::OpenNames(), testing::IsEmpty());
        EXPECT_EQ(tessel::Scenes::Find("Hidden")->GetTransform()->ChildCount(), 0);
    }
};
