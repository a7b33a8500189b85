// The login for the scripts: who signed in and where, closing and reopening its screens, three helpers for JSON.
#pragma once
#include "src/login/login_manager.h"

struct LoginLuaHelper {
    static void CloseAllUI(); // the login's screens and the launch screen
    static void StartUI();    // after CloseAllUI
    // The game could not let the player in: the start button enters it again, without a hot update.
    static void ResetCanStartGame(bool v);
    static void CancelChannel() { LoginManager::LoginOut(false); }

    static std::string GetOpenId() { return LoginManager::OpenId; }
    static int32_t GetChannelId() { return LoginManager::ChannelId; }
    static std::string GetToken() { return LoginManager::Token; }
    static LoginManager::Zone GetZoneInfo() { return LoginManager::GetSelectZone(); }
    static LoginUIState GetUIState() { return LoginManager::UIState; }
    static bool IsAdult();
    static bool IsEEA() { return LoginManager::IsEEA(); }
    static std::string GetRegChannelDis() { return LoginManager::RegChannelDis; }
    static std::string GetRegAccount() { return LoginManager::RegAccount; }
    static std::shared_ptr<StateRegionInfo> GetStateRegionInfo() { return LoginManager::GetStateRegionInfo(); }
    static std::shared_ptr<StateRegionInfo> GetLBSStateRegionInfo() { return LoginManager::LBSInfo; }

    // From a JSON list of objects. Each fills its one list anew; a fault leaves what was read before it.
    static tessel::SharedList<std::string> GetDataByJson(const std::string& values, const std::string& keys);
    static tessel::SharedList<int32_t> GetChannelByJson(const std::string& values); // the account's bound channels
    // "int,level,12|bool,ok,True|str,name,Ann" as a JSON object; empty for a faulty text.
    static std::string GetJsonString(const std::string& values);

    inline static tessel::SharedList<std::string> BindDataList;
};

void DescribeLoginLuaHelper(); // with the records that it hands out, and the stored keys
