// LoginManager: where the player is, and whether the account is about to be deleted.
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/account/auth_helper.h"
#include "src/login/account/dsr_request.h"
#include "src/login/login_events.h"
#include "src/login/login_manager.h"
#include "src/login/ui_login_controller.h"
#include "src/sdk/modules/qova_services.h"

using tessel::Routine;

namespace {

int32_t SecondsUntilDeletion(const DSRResponseInfo& info)
{
    const auto asked = tessel::ToNumber<int64_t>(info.created_at);
    const auto due = tessel::ToNumber<int64_t>(info.target_destroy_at);
    if (asked && due)
        return int32_t(uint64_t(*due) - uint64_t(*asked));
    LogWrapper::LogError("[QOVA] ReqDSRinfo DSRStatus.SilentPeriod:", "these are no whole numbers:", info.created_at,
                         info.target_destroy_at);
    return 0;
}

// False: there is nothing to tell, and the player may go on.
bool TellOfDeletion(const DSRResponseInfo& info)
{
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

} // namespace

Routine LoginManager::RequestLBS()
{
    LogWrapper::LogInfo("[QOVA] RequestLBS");
    co_await AuthHelper::RequestLBS();
    LBSInfo = nullptr;
    if (const auto location = GetLBS()) {
        LogWrapper::LogInfo("[QOVA] RequestLBS :" + location->Region.value_or(""));
        LBSInfo = StateTable().Get(location->Region.value_or(""));
    }
    if (!LBSInfo)
        LBSInfo = StateTable().Get(OtherStateNum);
}

std::shared_ptr<QOVA::QOVALBSIPInfoResult> LoginManager::GetLBS()
{
    return AuthHelper::GetLBS();
}

std::string LoginManager::GetStateNumeric()
{
    return LBSInfo ? LBSInfo->Numeric : "";
}

Routine LoginManager::ReqDSRinfo()
{
    if (IsSkipAuth() || IsSkipStateRegion()) {
        OpenSelectZone();
        co_return;
    }
    LogWrapper::LogInfo("[QOVA] ReqDSRinfo");
    DSRRequest request(DSRRequest::kQuery, ChannelId, OpenId);
    co_await request.HttpReqDSR();
    const auto info = request.LoadBuffer<DSRResponseInfo>();
    const bool stops = info && TellOfDeletion(*info);
    if (info)
        LogWrapper::LogInfo(tessel::Format("[QOVA] ReqDSRinfo:{0} status:{1}", info->msg, info->status));
    else
        LogWrapper::LogError("[QOVA] ReqDSRinfo: error"); // a service that is down keeps nobody out
    if (!stops)
        OpenSelectZone();
}

Routine LoginManager::ReqDSRCancel()
{
    LogWrapper::LogInfo("[QOVA] ReqDSRCancel");
    DSRRequest request(DSRRequest::kCancel, ChannelId, OpenId);
    co_await request.HttpReqDSR();
    const auto info = request.LoadBuffer<DSRRespCancelInfo>();
    if (!info) {
        FireLoginEvent(LoginEventType::CloseDeleteAcountUI);
        LogWrapper::LogError("[QOVA] ReqDSRCancel: error");
        co_return;
    }
    if (info->ret == 0) {
        FireLoginToast("str_login_delete_acount_cancel_destroy_account_success");
        FireLoginEvent(LoginEventType::CloseDeleteAcountUI);
        OpenSelectZone();
    } else {
        FireLoginToast("str_login_delete_acount_cancel_destroy_account_fail");
    }
    LogWrapper::LogInfo("[QOVA] ReqDSRCancel:" + info->msg);
}
