// What the tests of loading share: a client on the virtual clock whose download folder holds the bundles of a test, and
// which steps the resource manager every frame.
#pragma once
#include "engine/assets/bundle.h"
#include "engine/assets/register.h"
#include "engine/core/log.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/scene/scenes.h"
#include "src/base/task_manager.h"
#include "src/resource/register.h"
#include "src/resource/resource_manager.h"

#include <gtest/gtest.h>
#include <unistd.h>

// A bundle, or with m_Raw a plain file that the manifest lists like one.
struct BundleOfTest {
    std::string m_Name;
    std::vector<tessel::PackEntry> m_Assets;
    std::vector<std::string> m_Depends;
    std::string m_Raw;
};

struct Stepper : tessel::Component {
    void OnFrame() override { ResourceManager::Instance()->Update(16); }
};

class LoadTest : public testing::Test {
protected:
    LoadTest()
    {
        using namespace tessel;
        EXPECT_EQ(Engine::Start({.m_Storage = m_Folder, .m_VirtualClock = true}), "");
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        RegisterAssets();
        RegisterRender();
        RegisterResource();
        Log::s_Print = false;
        Log::s_OnEntry = [this](const LogEntry& entry) { m_Log += entry.m_Text + "\n"; };
        for (auto* sinks :
             {&BaseUtil::LogHelper::LogWarning, &BaseUtil::LogHelper::LogError, &BaseUtil::LogHelper::LogFatal})
            *sinks = [this](std::string_view line) { m_Log += std::string(line) + "\n"; };
        auto* boot = new SceneObject("Boot");
        boot->KeepAcrossScenes();
        boot->Add<TaskManager>();
        boot->Add<Stepper>();
        (new SceneObject("Hidden"))->KeepAcrossScenes();
        Frame();
    }
    ~LoadTest() override
    {
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
        tessel::Engine::Stop();
        for (auto* sinks :
             {&BaseUtil::LogHelper::LogWarning, &BaseUtil::LogHelper::LogError, &BaseUtil::LogHelper::LogFatal})
            sinks->Clear();
        tessel::Log::s_OnEntry.Clear();
        tessel::Log::s_Print = true;
        tessel::Files::DeleteFolder(m_Folder);
    }

    // Writes the files and makes a manifest of them.
    void Place(const std::vector<BundleOfTest>& bundles)
    {
        std::string entries, depends;
        std::map<std::string, int> places;
        int withDepends = 0, names = 0;
        for (auto& bundle : bundles)
            places.emplace(bundle.m_Name, int(places.size()));
        for (auto& bundle : bundles) {
            const std::string bytes = bundle.m_Raw.empty() ? tessel::PackFile::Write(bundle.m_Assets) : bundle.m_Raw;
            const std::string digest = tessel::Digest::Md5Hex(bytes);
            m_Paths[bundle.m_Name] =
                ResourceConfig::ABPath() + "/" + digest.substr(0, 2) + "/" + digest + "@" + bundle.m_Name;
            EXPECT_TRUE(tessel::Files::WriteAtomic(m_Paths[bundle.m_Name], bytes));
            std::string files;
            for (auto& asset : bundle.m_Assets)
                files += "*" + std::string(asset.m_Name);
            if (!bundle.m_Raw.empty())
                files = "*" + bundle.m_Name;
            const size_t count = std::max<size_t>(bundle.m_Assets.size(), 1);
            names += int(count);
            entries += bundle.m_Name + "|" + digest + "|" + std::to_string(bytes.size()) + "|" + std::to_string(count) +
                       files + "|00|" + (bundle.m_Raw.empty() ? "38" : "34") + "|00\n";
            if (bundle.m_Depends.empty())
                continue;
            ++withDepends;
            depends += std::to_string(places[bundle.m_Name]) + ":" + std::to_string(bundle.m_Depends.size());
            for (auto& depend : bundle.m_Depends)
                depends += "*" + std::to_string(places[depend]);
            depends += "\n";
        }
        const std::string count = std::to_string(bundles.size()) + "\n";
        std::string reason;
        auto manifest = ABManifest::ParseText("1.0\n1*zh*0\n1*zh\n" + count + "zh\n" + count + entries +
                                                  std::to_string(withDepends) + "\n" + depends + "0\n" +
                                                  std::to_string(names) + "\n0\n",
                                              &reason);
        ASSERT_TRUE(manifest) << reason;
        Manager().SetLocalManifest(std::move(manifest));
    }

    static ResourceManager& Manager() { return *ResourceManager::Instance(); }
    static void Frame(int count = 1)
    {
        while (count-- > 0)
            tessel::Engine::RunFrame();
    }
    // False when it takes more than a hundred frames.
    static bool WaitFor(const ResRequestPtr& request)
    {
        for (int frame = 0; request->keepWaiting() && frame < 100; ++frame)
            Frame();
        return !request->keepWaiting();
    }
    std::string TakeLog() { return std::exchange(m_Log, ""); }
    bool IsEmpty()
    {
        return Manager().GetAssets().empty() && Manager().GetABs().empty() && tessel::Bundle::OpenNames().empty();
    }

    const std::string m_Folder = testing::TempDir() + "load_" + std::to_string(::getpid());
    std::map<std::string, std::string> m_Paths; // of the bundles' files
    std::string m_Log;                          // warnings and errors, the engine's too
};
