/*
 * Chooses the notice to show before the game is entered, and fills the screen that shows it.
 * Choose walks the SDK's list in order and returns the first notice that is marked for this
 * moment, meant for the zone and the platform, and has content; SetMessage then puts its texts on
 * screen. A notice with unreadable data is logged and passed over, so it does not hold back those
 * behind it.
 */
#include "src/login/screens/ui_login_notice.h"

#include "engine/data/json.h"
#include "engine/data/text.h"
#include "src/app/platform_tool.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_manager.h"
#include "src/sdk/modules/qova_notice.h"

#include <algorithm>

using QOVA::QOVANoticeInfo, tessel::Json;

namespace {

// Returns false so that a check can log the fault and reject the notice in one statement.
bool Skip(const QOVANoticeInfo& notice, const char* fault)
{
    LogWrapper::LogError(tessel::Format("###[UILoginMain] notice {0} is skipped: {1}", notice.NoticeId, fault));
    return false;
}

// A missing or empty list means all zones. The ids are texts, so zone 1 matches ["7","1"] but not
// ["2"].
bool IsForZone(const QOVANoticeInfo& notice, int32_t zoneId)
{
    if (notice.AreaList.value_or("").empty())
        return true;
    const auto zones = Json::Read<std::vector<std::string>>(*notice.AreaList);
    if (!zones)
        return Skip(notice, "its area list is no JSON list of texts");
    if (zones->empty() || std::ranges::count(*zones, std::to_string(zoneId)) > 0)
        return true;
    LogWrapper::LogInfo("###[UILoginMain] 匹配失败");
    return false;
}

bool IsForThisPlatform(const QOVANoticeInfo& notice)
{
    if (PlatformTool::IsTesselEditor()) {
        LogWrapper::LogInfo("###[UILoginMain] thisPlatform is nil !");
        return false;
    }
    // Reading ExtraData without a test relies on Counts, which has already found the mark in it.
    const auto extra = Json::Parse(*notice.ExtraData);
    if (!extra || !extra->As<tessel::Map>())
        return Skip(notice, "its extra data is no JSON object");
    const tessel::Value* named = extra->As<tessel::Map>()->Find("platform");
    if (!named)
        LogWrapper::LogInfo("###[UILoginMain] jsonData[platform].ToString() fail !");
    const std::string platform = named ? named->To<std::string>() : "";
    const std::string ours = PlatformTool::GetPlatformOS() == ClientRuntimeOS::CRO_PC ? "pc" : "mobile";
    // A notice that names no platform is taken as one for mobile, so a PC does not show it; "all"
    // fits both.
    return platform == "all" || (platform.empty() ? "mobile" : platform) == ours;
}

bool Counts(const QOVANoticeInfo& notice, int32_t zoneId)
{
    // A plain text search, so the mark may be a key, as in {"beforeEnter":1}, or a value.
    if (notice.ExtraData.value_or("").find("beforeEnter") != std::string::npos)
        return IsForZone(notice, zoneId) && IsForThisPlatform(notice);
    LogWrapper::LogInfo("this is not a beforeEnter noticeInfo");
    return false;
}

} // namespace

std::optional<LoginNoticeFinalData> LoginNoticeFinalData::Choose(const QOVA::QOVANoticeResult& notices, int32_t zoneId)
{
    if (!notices.NoticeInfoList)
        return std::nullopt;
    for (const auto& notice : *notices.NoticeInfoList) {
        if (!notice || !Counts(*notice, zoneId) || !notice->ContentList || notice->ContentList->empty())
            continue;
        // Only the first content is looked at; if it is null, the search goes on with the next
        // notice.
        if (const auto& content = notice->ContentList->front()) {
            LogWrapper::LogDebug("###[UILoginMain] notice", notice->NoticeId, "content", content->ContentId,
                                 content->AppContentId.value_or(""), content->ExtraData.value_or(""));
            return LoginNoticeFinalData{content->Title.value_or(""), content->Content.value_or("")};
        }
    }
    return std::nullopt;
}

void UILoginNotice::SetMessage(const std::string& title, const std::string& des)
{
    SetLabel("title", title);
    SetLabel("msg", des);
    Show("sure", true);
    OnClickClose("sure", nullptr);
    // Called as soon as the notice is filled in, not when the player closes it.
    LoginManager::SetEndEnterGameUI();
}
