/*
 * Lets the scripts close and reopen the login's screens, read its state and exchange simple JSON
 * with it. CloseAllUI and StartUI form a pair around LoginManager::UIState: each looks at the
 * state first, so a repeated call does nothing. The JSON readers clear and refill one shared list
 * each, while GetJsonString builds its text from scratch. DescribeLoginLuaHelper registers all
 * this under the names that the scripts use.
 */
#include "src/login/login_lua_helper.h"

#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/account/extra_json.h"
#include "src/login/login_key_name.h"
#include "src/login/login_report.h"
#include "src/login/ui_login_controller.h"
#include "src/net/message/bulletin_zone_info.h"
#include "src/sdk/adapter/json_mapper.h"

#include <set>

namespace {

// Throws for a value that is not of its type.
std::string JsonValue(const std::string& type, const std::string& value)
{
    std::string json;
    if (type == "int") {
        const auto number = tessel::ToNumber<int64_t>(value);
        if (!number)
            throw std::invalid_argument("no whole number: " + value);
        // Written anew from the parsed number, so the JSON holds plain digits and not the script's
        // own spelling.
        json = std::to_string(*number);
    } else if (type == "bool") {
        // JSON knows only lower-case true and false, so a script's "True" becomes "true".
        json = tessel::Lower(value);
        if (json != "true" && json != "false")
            throw std::invalid_argument("neither true nor false: " + value);
    } else {
        // Any type word other than "int" and "bool" ends here, a misspelt one included, and its
        // value is passed on as text.
        QOVA::mapper::Put(json, value);
    }
    return json;
}

// Items are split at '|' and then at ',', with no way to escape either, so a key or value cannot
// contain them. "int,level,12|bool,ok,True" gives {"level":12,"ok":true}. The first faulty item
// throws, and the whole text is given up.
std::string JsonObject(const std::string& items)
{
    std::string json = "{";
    std::set<std::string> keys;
    for (const std::string& item : tessel::Split(items, '|')) {
        const auto parts = tessel::Split(item, ',');
        if (parts.size() != 3)
            throw std::invalid_argument("[" + item + "]");
        if (!keys.insert(parts[1]).second)
            throw std::invalid_argument("this key comes twice: " + parts[1]);
        // Each item that gets this far has added one new key, so the size is the item's position:
        // no comma at 1, one from 2 on.
        json += keys.size() > 1 ? "," : "";
        QOVA::mapper::Put(json, parts[1]);
        json += ":" + JsonValue(parts[0], parts[2]);
    }
    return json + "}";
}

} // namespace

// Only Close returns early. From Invalid the closing runs too and leaves Close behind, the one
// state from which StartUI works. The early return also keeps "Loading" from being reported twice
// for one closing.
void LoginLuaHelper::CloseAllUI()
{
    if (LoginManager::UIState == LoginUIState::Close)
        return;
    LogWrapper::LogInfo("[QOVA] CloseAllUI");
    ReportLogin("Loading");
    UILoginController::Instance()->CloseLoginUI();
    UILoginController::Instance()->CloseLaunchUI();
    LoginManager::UIState = LoginUIState::Close;
}

// The state becomes Open even when the login switch is off and no screen is shown.
void LoginLuaHelper::StartUI()
{
    if (LoginManager::UIState != LoginUIState::Close)
        return;
    LoginManager::UIState = LoginUIState::Open;
    LogWrapper::LogInfo("[QOVA] StartUI");
    if (AppConfig::TMPLoginSwitch())
        UILoginController::Instance()->ShowUI();
}

// v goes into CanStartGame alone; the calls to the controller are the same for true and false.
void LoginLuaHelper::ResetCanStartGame(bool v)
{
    UILoginController& controller = *UILoginController::Instance();
    LoginManager::CanStartGame = v;
    controller.CloseLaunchUI();
    controller.SetLoginFailure(true);
    controller.UnLock(true);
}

bool LoginLuaHelper::IsAdult()
{
    // Either skip counts the player as an adult, whatever the field says. The field itself is true
    // after a reset, so the answer is yes until something sets it to false.
    return LoginManager::IsSkipAuth() || LoginManager::IsSkipStateRegion() || LoginManager::IsAdult;
}

tessel::SharedList<std::string> LoginLuaHelper::GetDataByJson(const std::string& values, const std::string& keys)
{
    // The list is a shared member, so a script should take what it needs before it calls this
    // again.
    BindDataList.Clear();
    if (!ExtraJson::CollectMembers(values, keys, BindDataList.Items()))
        LogWrapper::LogInfo("[QOVA] GetDataByJson error");
    return BindDataList;
}

tessel::SharedList<int32_t> LoginLuaHelper::GetChannelByJson(const std::string& values)
{
    const auto& channels = LoginManager::BindChannelList;
    channels.Clear();
    std::vector<std::string> ids;
    const bool isWhole = ExtraJson::CollectMembers(values, "channelid", ids);
    for (const std::string& id : ids) {
        const auto channel = tessel::ToNumber<int32_t>(id);
        // Stops at the first id that is no number, so "3", "x", "5" leaves only 3. The list is
        // then shorter than ids, which the check below uses to log the fault.
        if (!channel)
            break;
        channels.Add(*channel);
    }
    if (!isWhole || channels.Items().size() < ids.size())
        LogWrapper::LogInfo("[QOVA] GetChannelByJson error");
    return channels;
}

std::string LoginLuaHelper::GetJsonString(const std::string& values)
{
    try {
        return JsonObject(values);
    } catch (const std::invalid_argument& error) {
        // Only faults in the text end here; other exceptions reach the caller. The empty result
        // cannot be mistaken for an object, as even one without members would be "{}".
        LogWrapper::LogInfo("[QOVA] GetJsonString error:", error.what());
        return "";
    }
}

void DescribeLoginLuaHelper()
{
    using tessel::Describe;
    using Z = bulletin_zone_info;
    Describe<Z>("bulletin_zone_info")
        .New<>()
        .Data("id", &Z::id)
        .Data("zone_name", &Z::zone_name)
        .Data("domain_name", &Z::domain_name)
        .Data("port", &Z::port)
        .Data("status", &Z::status)
        .Data("type", &Z::type)
        .Data("is_skip", &Z::is_skip);
    Describe<LoginUIState>("LoginUIState")
        .Constant("Invalid", LoginUIState::Invalid)
        .Constant("Open", LoginUIState::Open)
        .Constant("Close", LoginUIState::Close);
    using K = LoginKeyName;
    Describe<K>("LoginKeyName")
        .New<>()
        .Constant("FirstLogin", K::FirstLogin)
        .Constant("LoginPrivacy", K::LoginPrivacy)
        .Constant("LoginUser", K::LoginUser)
        .Constant("LoginPUTime", K::LoginPUTime)
        .Constant("ChannelId", K::ChannelId)
        .Constant("StateRegion", K::StateRegion)
        .Constant("EuAgree", K::EuAgree)
        .Constant("ZoneId", K::ZoneId)
        .Constant("Korea", K::Korea)
        .Constant("OpenIdTest", K::OpenIdTest)
        .Constant("FirstLaunchApp", K::FirstLaunchApp)
        .Constant("LastEnterGameUserId", K::LastEnterGameUserId);
    using L = LoginLuaHelper;
    // The list is kept by hand: a new static method of LoginLuaHelper has to be added here before
    // scripts can call it by name.
    Describe<L>("LoginLuaHelper")
        .New<>()
        .Static("CloseAllUI", &L::CloseAllUI)
        .Static("StartUI", &L::StartUI)
        .Static("ResetCanStartGame", &L::ResetCanStartGame)
        .Static("CancelChannel", &L::CancelChannel)
        .Static("GetDataByJson", &L::GetDataByJson)
        .Static("GetChannelByJson", &L::GetChannelByJson)
        .Static("GetJsonString", &L::GetJsonString)
        .Static("GetOpenId", &L::GetOpenId)
        .Static("GetChannelId", &L::GetChannelId)
        .Static("GetToken", &L::GetToken)
        .Static("GetZoneInfo", &L::GetZoneInfo)
        .Static("GetUIState", &L::GetUIState)
        .Static("IsAdult", &L::IsAdult)
        .Static("IsEEA", &L::IsEEA)
        .Static("GetRegChannelDis", &L::GetRegChannelDis)
        .Static("GetStateRegionInfo", &L::GetStateRegionInfo)
        .Static("GetLBSStateRegionInfo", &L::GetLBSStateRegionInfo)
        .Static("GetRegAccount", &L::GetRegAccount);
}
