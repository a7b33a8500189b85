// LoginManager: the list of zones, and the choice of one.
#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/app/platform_tool.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_events.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/net/message/ask_server.h"
#include "src/net/message/built_in_messages.h"
#include "src/net/transport/channels/net_addr_helper.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

using tessel::Format;

namespace {

constexpr uint32_t kZoneTimeout = 30'000; // milliseconds
constexpr int32_t kUnderReview = 3;       // as the reply's `ret`: a store is examining this build

std::weak_ptr<void> s_Request; // alive while one is under way

// The error box shows the numbers of these three ends, without their sign.
int32_t ErrorCodeOf(CallResultType result)
{
    const bool isShown = result <= CallResultType::ConnectFailed && result >= CallResultType::CallTimeout;
    return isShown ? -int32_t(result) : 0;
}

LoginManager::Zone FindZone(int32_t id)
{
    const auto found = std::ranges::find(LoginManager::ZoneInfo, id, &bulletin_zone_info::id);
    return found == LoginManager::ZoneInfo.end() ? nullptr : *found;
}

void TakeZones(const CEventReplyZoneInfo& reply)
{
    if (reply.ret == kUnderReview)
        ResourceManager::Instance()->IsAppleVerify = true;
    size_t twice = 0;
    for (const bulletin_zone_info& zone : reply.zone_info)
        if (FindZone(zone.id))
            ++twice;
        else
            LoginManager::ZoneInfo.push_back(std::make_shared<bulletin_zone_info>(zone));
    if (twice > 0)
        LogWrapper::LogWarning(Format("[QOVA] [ReqZoneInfo] {0} zones are listed twice; the first counts", twice));
}

std::string ZoneKey()
{
    return LoginKeyName::ZoneId + LoginManager::OpenId;
}

} // namespace

tessel::Routine LoginManager::ReqZoneInfo()
{
    while (!s_Request.expired()) // of a login that the scripts have closed meanwhile; it has the caller
        co_await tessel::NextFrame{};
    LogWrapper::LogInfo("[QOVA] ReqZoneInfo ");
    m_nErrorCode = 0;
    ZoneInfo.clear();
    AppConfig& config = *IGameMain::Instance()->appConfig();
    const auto address =
        BaseUtil::NetAddrHelper::HostToAddrInfo(config.ServerVersionHost(), config.ServerVersionPort());
    const auto underWay = std::make_shared<bool>();
    s_Request = underWay;

    const auto request = std::make_shared<CEventRequestZoneInfo>();
    request->client_app_version = EngineGameHelper::CurrentAppVersion();
    request->osId = int32_t(PlatformTool::GetPlatformOS());
    const auto answer = BaseUtil::AskServer<CEventReplyZoneInfo>("ZoneInfo.Bulletin", *address, request, kZoneTimeout);
    co_await answer;
    m_nErrorCode = ErrorCodeOf(answer->m_Result);
    if (answer->m_Reply) {
        TakeZones(*answer->m_Reply);
    } else {
        LogWrapper::LogError(Format("[QOVA] [ReqZoneInfo] call failed, .ReqZoneInfo {0} {1}, {2}", request->ToString(),
                                    answer->m_Reason, address->ToString()));
        co_await tessel::Seconds(NetWaitTime);
    }
    if (m_nErrorCode != 0)
        FireLoginEvent(MErrorEventArgs(LoginEventType::ErrorMessageBox, m_nErrorCode));
}

LoginManager::Zone LoginManager::GetSelectZone()
{
    int32_t id = UIZoneId;
    if (id == -1) {
        id = LocalDB::GetInt(ZoneKey(), -1);
        LogWrapper::LogInfo(Format("[QOVA] GetSelectZone 1 , key:{0}, id:{1}", ZoneKey(), id));
    }
    LogWrapper::LogInfo(Format("[QOVA] GetSelectZone 2 id:{0}", id));
    if (id == -1)
        return nullptr;
    LogWrapper::LogInfo(Format("[QOVA] GetSelectZone 3 id:{0}", id));
    const Zone zone = FindZone(id);
    if (zone)
        LogWrapper::LogInfo(Format("[QOVA] GetSelectZone 4 id:{0}", id));
    return zone;
}

bool LoginManager::IsSkipStateRegion()
{
    const Zone zone = GetSelectZone();
    return zone && zone->is_skip;
}

void LoginManager::OpenSelectZone()
{
    FireLoginEvent(LoginEventType::OvDialogClose);
    LogWrapper::LogInfo("[QOVA] OpenSelectZone");
    if (ZoneInfo.empty())
        return;
    if (IsSkipAuth() || IsSkipStateRegion())
        return OpenZoneUI();
    UIZoneId = LocalDB::GetInt(ZoneKey(), -1);
    if (UIZoneId != -1) {
        if (FindZone(UIZoneId))
            return CheckEndEnterGameUI();
        LogWrapper::LogError(Format("[QOVA] SelectZoneUI invalid id:{0}", UIZoneId));
        UIZoneId = -1;
    }
    OpenZoneUI();
}

void LoginManager::OpenZoneUI()
{
    LogWrapper::LogInfo("[QOVA] OpenZoneUI");
    if (ZoneInfo.size() == 1)
        CacheZoneId(ZoneInfo.front()->id);
    else
        FireLoginEvent(LoginEventType::ShowSelectZone);
}

void LoginManager::CacheZoneId(int32_t zId)
{
    LogWrapper::LogInfo(Format("[QOVA] CacheZoneId id:{0}", zId));
    UIZoneId = zId;
    if (zId == -1)
        return;
    ResourceManager& resources = *ResourceManager::Instance();
    if (const Zone zone = resources.IsAppleVerify ? GetSelectZone() : nullptr)
        resources.AppleVerifyBulletin =
            tessel::Value::From(BulletinInfo{zone->id, zone->zone_name, zone->domain_name, uint16_t(zone->port)});
    CheckEndEnterGameUI();
}

void LoginManager::CheckEndEnterGameUI()
{
    LogWrapper::LogInfo("[QOVA] CheckEndEnterGame");
    FireLoginEvent(LoginEventType::ShowStartGameUI);
    FireLoginEvent(LoginEventType::ShowNoticeDataUI);
}

void LoginManager::SaveZone()
{
    LogWrapper::LogInfo(Format("[QOVA] SaveZone key:{0}, id:{1}", std::to_string(UIZoneId) + OpenId, UIZoneId));
    if (UIZoneId != -1 && !ResourceManager::Instance()->IsAppleVerify)
        LocalDB::SetInt(ZoneKey(), UIZoneId);
}
