// The global functions that the launch script defines for the client to call.
#pragma once
#include "engine/lua/lua_state.h"

#include <string>

class CallLuaWrapper {
public:
    static tessel::Script Find(tessel::LuaState& lua, const std::string& name); // none, with a debug line: no function

    explicit CallLuaWrapper(tessel::LuaState& lua); // looks them up; a missing one is logged

    void ShowException(const std::string& msg);
    void StartLuaProfiler();
    void StopLuaProfiler();
    std::string GetNoticeData(const std::string& noticeGroup, const std::string& language, int32_t region,
                              const std::string& partition, const std::string& extraJson); // empty without the function

private:
    tessel::Script m_showExceptionFunc, m_StartLuaProfilerFunc, m_StopLuaProfilerFunc, m_GetNoticeDataFunc;
};
