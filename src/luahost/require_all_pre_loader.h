// Reads and deciphers the scripts of one "requireall" ahead of the main thread, which compiles and runs them in order.
//
// The preloader lives as long as that call. Until then the searcher asks it for every module before it reads the file.
#pragma once
#include "src/luahost/lua_script_loader.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

class RequireAllPreLoader {
public:
    explicit RequireAllPreLoader(const std::vector<std::string>& files); // does nothing while another one is at work
    ~RequireAllPreLoader();                                              // stops and joins them

    // The module that is required next: the only one that GetLuaBuffer waits for.
    void Expect(const std::string& module) { m_CurrRequireLua = module; }

    // The module's chunk when a worker has it; none otherwise: the searcher reads the file itself then. Main thread.
    static std::optional<std::string> GetLuaBuffer(const std::string& module);

    inline static bool s_OpenPreLoad = true;
    inline static size_t s_Served = 0; // chunks handed out so far, for diagnostics
    static constexpr size_t c_ThreadCnt = 8;

private:
    struct MyLuaByteMeta { // filled by the main thread, then `luaBuffer` by one worker, which sets `processEnd` last
        std::string file, luaPath; // path empty: the resource system knows no place
        bool isStream = false;     // it lies in the application package
        LuaScriptLoader::Seal seal;
        std::optional<std::string> luaBuffer;
        std::atomic<bool> processEnd{false};
    };

    void Locate(MyLuaByteMeta& meta) const;
    void FillInLuaByteMap();
    static std::optional<std::string> Read(const MyLuaByteMeta& meta);
    std::optional<std::string> Take(const std::string& module);

    inline static RequireAllPreLoader* s_Current = nullptr;

    std::vector<MyLuaByteMeta> m_Metas; // in the order of the requires; its size is fixed
    std::unordered_map<std::string, size_t> m_Name2Index;
    std::string m_CurrRequireLua;
    std::atomic<size_t> m_Index{0}; // the next one that nobody reads
    std::atomic<bool> m_IsNeedToStop{false};
    std::mutex m_Lock;
    std::condition_variable m_CanSeekData; // some file is finished
    std::vector<std::jthread> m_Threads;   // last: joined before the rest is gone
};
