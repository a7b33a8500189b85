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

// The first question may wait this long; the repeat after a closed connection gets half, 15'000.
constexpr uint32_t kZoneTimeout = 30'000; // milliseconds
constexpr int32_t kUnderReview = 3;       // as the reply's `ret`: a store is examining this build
constexpr size_t kMostZones = 1000;       // each is a row on the screen; true lists have some dozens
constexpr size_t kLongestName = 300;      // bytes

std::weak_ptr<void> s_Request; // alive while one is under way

// The error box shows the numbers of these three ends, without their sign.
int32_t ErrorCodeOf(CallResultType result)
{
    // The three ends lie next to each other below zero, CallTimeout lowest and ConnectFailed
    // highest, so two comparisons pick them out. Any other result gives 0, which ReqZoneInfo takes
    // as nothing to show.
    const bool isShown = result <= CallResultType::ConnectFailed && result >= CallResultType::CallTimeout;
    return isShown ? -int32_t(result) : 0;
}

LoginManager::Zone FindZone(int32_t id)
{
    // Shares ownership of the entry, so a zone that a caller holds outlives the next clearing of
    // ZoneInfo. The search reads through each pointer, so the list must hold no null ones.
    const auto found = std::ranges::find(LoginManager::ZoneInfo, id, &bulletin_zone_info::id);
    return found == LoginManager::ZoneInfo.end() ? nullptr : *found;
}

std::string WithoutEnd(const std::string& name)
{
    // A name within the limit passes whole, since the loop needs end to lie inside it. One ASCII
    // byte and a hundred 3-byte characters make 301 bytes: bytes 300 and 299 continue the last
    // character, so end moves back to its first byte and 298 bytes stay.
    size_t end = std::min(name.size(), kLongestName);
    while (end > 0 && end < name.size() && (name[end] & 0xC0) == 0x80) // in the middle of a character
        --end;
    return name.substr(0, end);
}

void TakeZones(const CEventReplyZoneInfo& reply)
{
    // The flag changes what follows the choice: CacheZoneId then publishes the chosen zone through
    // ResourceManager, and SaveZone stores nothing.
    if (reply.ret == kUnderReview)
        ResourceManager::Instance()->IsAppleVerify = true;
    size_t repeated = 0, cut = 0;
    for (const bulletin_zone_info& zone : reply.zone_info) {
        // Counts zones taken, not entries read: a repeat uses up none of the 1000. A list of
        // exactly 1000 different zones ends without this warning.
        if (LoginManager::ZoneInfo.size() == kMostZones) {
            LogWrapper::LogWarning(
                Format("[QOVA] [ReqZoneInfo] of {0} zones the first {1} count", reply.zone_info.size(), kMostZones));
            break;
        }
        // Searches what has been taken so far, which is why the first entry of an id wins. The
        // limit above also bounds the length of this walk.
        if (FindZone(zone.id)) {
            ++repeated;
            continue;
        }
        // A copy of its own, so the list does not depend on the reply, and only the copy's name is
        // shortened.
        LoginManager::ZoneInfo.push_back(std::make_shared<bulletin_zone_info>(zone));
        LoginManager::ZoneInfo.back()->zone_name = WithoutEnd(zone.zone_name);
        cut += zone.zone_name.size() > kLongestName;
    }
    if (repeated > 0)
        LogWrapper::LogWarning(
            Format("[QOVA] [ReqZoneInfo] {0} zones are listed again; the first of each id counts", repeated));
    if (cut > 0)
        LogWrapper::LogWarning(Format("[QOVA] [ReqZoneInfo] {0} names are cut to {1} bytes", cut, kLongestName));
}

std::string ZoneKey()
{
    // The account is part of the key, so each account on a device remembers its own zone. OpenId
    // is read at the call: reading and saving meet the same entry only while the same account is
    // signed in.
    return LoginKeyName::ZoneId + LoginManager::OpenId;
}

} // namespace

tessel::Routine LoginManager::ReqZoneInfo()
{
    while (!s_Request.expired()) // of a login that the scripts have closed meanwhile; it has the caller
        co_await tessel::NextFrame{};
    LogWrapper::LogInfo("[QOVA] ReqZoneInfo ");
    m_nErrorCode = 0;
    // Emptied before the question, so after a failed request no zone of an earlier list can be
    // found.
    ZoneInfo.clear();
    AppConfig& config = *IGameMain::Instance()->appConfig();
    const auto address =
        BaseUtil::NetAddrHelper::HostToAddrInfo(config.ServerVersionHost(), config.ServerVersionPort());
    // This frame holds the only strong pointer. However the routine ends, by running out or by
    // being destroyed at an await, s_Request expires and the next request may begin.
    const auto underWay = std::make_shared<bool>();
    s_Request = underWay;

    const auto request = std::make_shared<CEventRequestZoneInfo>();
    request->client_app_version = EngineGameHelper::CurrentAppVersion();
    request->osId = int32_t(PlatformTool::GetPlatformOS());
    // The captured address and request live in the routine's frame, so the references hold across
    // the awaits and the second question sends the same request.
    const auto ask = [&](uint32_t timeout) {
        return BaseUtil::AskServer<CEventReplyZoneInfo>("ZoneInfo.Bulletin", *address, request, timeout);
    };
    auto answer = ask(kZoneTimeout);
    co_await answer;
    // The phone slept, say, before the question had left. The player has waited already, and the line may be dead.
    if (answer->m_Result == CallResultType::ConnectClosed) {
        // This is the only repeat: whatever ends it, a closed connection included, is final.
        answer = ask(kZoneTimeout / 2);
        co_await answer;
    }
    m_nErrorCode = ErrorCodeOf(answer->m_Result);
    // The reply decides whether the list is filled; the result code only decides whether a box is
    // shown.
    if (answer->m_Reply) {
        TakeZones(*answer->m_Reply);
    } else {
        LogWrapper::LogError(Format("[QOVA] [ReqZoneInfo] call failed, .ReqZoneInfo {0} {1}, {2}", request->ToString(),
                                    answer->m_Reason, address->ToString()));
        co_await tessel::RealSeconds(NetWaitTime);
    }
    // On failure this comes after the NetWaitTime pause. A failure outside the three shown ones
    // has code 0 and leaves just the log line.
    if (m_nErrorCode != 0)
        FireLoginEvent(MErrorEventArgs(LoginEventType::ErrorMessageBox, m_nErrorCode));
}

// The choice made on the screen goes before the one stored for the account. Null means either that
// there is no choice, id -1, or that its id is not in ZoneInfo; the log tells them apart, as step
// 3 without step 4 is the second case.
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

// Looks at the stored choice only and ignores UIZoneId. An id that is not in the list gives -1 but
// stays stored. The list must be filled first, or every stored id counts as invalid.
int32_t LoginManager::GetRememberedZone()
{
    const int32_t id = LocalDB::GetInt(ZoneKey(), -1);
    if (id == -1 || FindZone(id))
        return id;
    LogWrapper::LogError(Format("[QOVA] SelectZoneUI invalid id:{0}", id));
    return -1;
}

void LoginManager::CacheZoneId(int32_t zId)
{
    LogWrapper::LogInfo(Format("[QOVA] CacheZoneId id:{0}", zId));
    // Must come before GetSelectZone below, which reads it. The choice lasts in memory only, until
    // SaveZone stores it.
    UIZoneId = zId;
    ResourceManager& resources = *ResourceManager::Instance();
    if (const Zone zone = resources.IsAppleVerify ? GetSelectZone() : nullptr)
        resources.AppleVerifyBulletin =
            tessel::Value::From(BulletinInfo{zone->id, zone->zone_name, zone->domain_name, uint16_t(zone->port)});
}

void LoginManager::SaveZone()
{
    LogWrapper::LogInfo(Format("[QOVA] SaveZone key:{0}, id:{1}", std::to_string(UIZoneId) + OpenId, UIZoneId));
    // With no choice made, the zone remembered earlier is kept rather than overwritten with -1.
    if (UIZoneId != -1 && !ResourceManager::Instance()->IsAppleVerify)
        LocalDB::SetInt(ZoneKey(), UIZoneId);
}
