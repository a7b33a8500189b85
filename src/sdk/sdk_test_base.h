// What the SDK's tests share: a running engine, a storage folder, and the scripted adapter with its trace.
#pragma once
#include "engine/core/log.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/device/android.h"
#include "engine/native/native_library.h"
#include "engine/scene/engine.h"
#include "src/base/lifetime/singleton.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/modules/qova_message_center.h"
#include "src/sdk/modules/qova_sdk.h"
#include "src/sdk/register.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <regex>
#include <unistd.h>

class SdkTest : public testing::Test {
protected:
    SdkTest()
        : m_Folder((std::filesystem::temp_directory_path() / ("nalvora-sdk-" + std::to_string(::getpid()))).string())
    {
        EXPECT_EQ(tessel::Engine::Start({.m_Storage = m_Folder + "/storage", .m_VirtualClock = true}), "");
        tessel::Log::s_Print = false;
        tessel::Log::s_OnEntry.Add(m_OnEntry);
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
        BaseUtil::SingletonManager::OnApplicationStart();
        RegisterSdk();
        Script("{}");
    }
    ~SdkTest() override
    {
        for (auto& leave : m_Observers)
            leave();
        Open("QOVATesselAdapter", "", "");
        tessel::Engine::Stop();
        BaseUtil::SingletonManager::OnApplicationQuit();
        BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::NotStarted;
        tessel::Log::s_OnEntry.Remove(m_OnEntry); // the crash reports go on listening
        tessel::Android::Reset();
        tessel::Log::s_Print = true;
        tessel::Files::DeleteFolder(m_Folder);
    }

    static void Open(const char* library, const std::string& script, const std::string& trace)
    {
        tessel::NativeLibrary(library).Entry<void(const char*, const char*)>("scripted_open")(script.c_str(),
                                                                                              trace.c_str());
    }
    // What the library answers from now on; its trace begins anew.
    void Script(const std::string& json, const char* library = "QOVATesselAdapter")
    {
        const std::string script = m_Folder + "/script.json";
        tessel::Files::WriteAtomic(script, json);
        tessel::Files::Delete(m_Folder + "/trace.txt");
        Open(library, script, m_Folder + "/trace.txt");
    }
    // Calls since the last question, without the names of their arguments.
    std::string TakeTrace()
    {
        const std::string path = m_Folder + "/trace.txt";
        std::string text = tessel::Files::Read(path).value_or("");
        tessel::Files::Delete(path);
        static const std::regex s_Name(R"(([(]|, )[A-Za-z_0-9]+=)");
        return std::regex_replace(text, s_Name, "$1");
    }
    static void Frame() { tessel::Engine::RunFrame(); }
    // The SDK keeps its observers as long as the process lives; those of a test leave with it.
    template <class H>
    void Observe(void (*add)(H), void (*remove)(const H&), std::type_identity_t<H> handler)
    {
        add(handler);
        m_Observers.push_back([=] { remove(handler); });
    }

    std::string m_Folder, m_Log;

private:
    const tessel::Event<const tessel::LogEntry&>::Handler m_OnEntry = [this](const tessel::LogEntry& entry) {
        m_Log += entry.m_Text + "\n";
    };
    std::vector<std::function<void()>> m_Observers;
};
