// LoginRoad: where the player is, and whether the account is about to be deleted.
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/time/time_helper.h"
#include "src/login/account/dsr_request.h"
#include "src/login/login_manager.h"
#include "src/login/login_road.h"
#include "src/login/ui_login_controller.h"

#include <algorithm>

using tessel::Routine;

namespace {

// Rounded up to the hour: the service's clock is not ours, and who has just asked has the whole period.
int32_t SecondsUntilDeletion(const DSRResponseInfo& info)
{
    constexpr int64_t kHour = 3600;
    const auto asked = tessel::ToNumber<int64_t>(info.created_at);
    const auto due = tessel::ToNumber<int64_t>(info.target_destroy_at);
    if (!asked || !due) {
        LogWrapper::LogError("[QOVA] ReqDSRinfo DSRStatus.SilentPeriod:", "these are no whole numbers:",
                             info.created_at, info.target_destroy_at);
        // The deletion screen still opens, with no time left on it.
        return 0;
    }
    // Counts from the later of the request and the device's clock, so a clock that lags behind the
    // service cannot lengthen the period. Raising `due` to at least 0 keeps the subtraction from
    // overflowing.
    const int64_t left = std::max<int64_t>(*due, 0) - std::max(*asked, BaseUtil::TimeHelper::NowSeconds());
    // With 6600 seconds left, (6600 + 3599) / 3600 gives 2 hours, so 7200. A date gone by gives 0.
    // The upper limit is in whole hours, so that the product still fits 32 bits.
    return int32_t(std::clamp<int64_t>((left + kHour - 1) / kHour, 0, INT32_MAX / kHour) * kHour);
}

// False: there is nothing to tell, and the player may go on.
bool TellOfDeletion(const DSRResponseInfo& info)
{
    // With a `ret` other than 0 the status is disregarded and treated as no record. NoRecord and
    // DeletSucc both reach the default, which lets the player go on.
    switch (info.ret == 0 ? DSRStatus(info.status) : DSRStatus::NoRecord) {
    case DSRStatus::SilentPeriod:
        FireLoginEvent(LoginEventArgs(LoginEventType::DSRShowUI, SecondsUntilDeletion(info)));
        return true;
    case DSRStatus::DeletIng:
        FireLoginToast("str_login_delete_acount_destroying_the_account");
        return true;
    case DSRStatus::DeletFail:
        FireLoginToast("str_login_delete_acount_failed_to_destroy_account");
        return true;
    default:
        return false;
    }
}

std::shared_ptr<StateRegionInfo> RegionOf(const std::string& code)
{
    const auto region = LoginManager::StateTable().Get(code);
    // A location that the table does not know is taken as the entry for other regions.
    return region ? region : LoginManager::StateTable().Get(LoginManager::OtherStateNum);
}

} // namespace

// Finds the player's region, then asks whether the account is being deleted. `road` is tested
// after each co_await, before anything shared is written or shown, as things may have moved on
// during the wait.
Routine LoginRoad::ReqDSRinfo(Turn road)
{
    FireLoginEvent(LoginEventType::DSRReqInfo);
    LogWrapper::LogInfo("[QOVA] RequestLBS");
    const std::string location = co_await AuthHelper::RequestLBS();
    if (!road)
        co_return;
    LogWrapper::LogInfo("[QOVA] RequestLBS :" + location);
    // Set before the skip test, because GetStateNumeric reads it even when the deletion query is
    // left out.
    LoginManager::LBSInfo = RegionOf(location);
    if (LoginManager::IsSkipAuth() || LoginManager::IsSkipStateRegion())
        co_return;

    LogWrapper::LogInfo("[QOVA] ReqDSRinfo");
    DSRRequest request(DSRRequest::kQuery, LoginManager::ChannelId, LoginManager::OpenId);
    co_await request.HttpReqDSR();
    if (!road)
        co_return;
    const auto info = request.LoadBuffer<DSRResponseInfo>();
    // The road stops only when the player has been told something; a missing record lets it run
    // on.
    if (info && TellOfDeletion(*info))
        Stop();
    if (info)
        LogWrapper::LogInfo(tessel::Format("[QOVA] ReqDSRinfo:{0} status:{1}", info->msg, info->status));
    else
        LogWrapper::LogError("[QOVA] ReqDSRinfo: error"); // a service that is down keeps nobody out
}

Routine LoginRoad::ReqDSRCancel(Turn road)
{
    FireLoginEvent(LoginEventType::DSRReqCancel);
    LogWrapper::LogInfo("[QOVA] ReqDSRCancel");
    DSRRequest request(DSRRequest::kCancel, LoginManager::ChannelId, LoginManager::OpenId);
    co_await request.HttpReqDSR();
    if (!road)
        co_return;
    const auto info = request.LoadBuffer<DSRRespCancelInfo>();
    if (info)
        LogWrapper::LogInfo("[QOVA] ReqDSRCancel:" + info->msg);
    else
        LogWrapper::LogError("[QOVA] ReqDSRCancel: error");
    // Success needs a record with `ret` 0. A missing reply counts as failure here, unlike in
    // ReqDSRinfo, because the account would still be deleted. Returning without Stop lets the road
    // go on.
    if (info && info->ret == 0) {
        FireLoginToast("str_login_delete_acount_cancel_destroy_account_success");
        FireLoginEvent(LoginEventType::CloseDeleteAcountUI);
        co_return;
    }
    Stop();
    FireLoginToast("str_login_delete_acount_cancel_destroy_account_fail"); // the player may try again
}
