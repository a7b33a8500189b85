/*
 * Requests a notice and locks the screen for at most a second while it waits. The answer and the
 * timer both end in EndWait, and whichever comes first unlocks the screen and tells LoginManager.
 * An answer after that second can still open the notice screen, unless Close has been called. The
 * request id ties an answer to the latest request.
 */
#include "src/login/screens/main/pre_entry_notice.h"

#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/login/account/auth_helper.h"
#include "src/login/login_manager.h"
#include "src/login/screens/ui_login_notice.h"
#include "src/net/message/bulletin_zone_info.h"
#include "src/sdk/modules/qova_notice.h"

using QOVA::QOVANotice;

namespace {

std::string NoticeRegion()
{
    constexpr const char* kJapan = "392";
    const auto region = LoginManager::GetStateRegionInfo();
    return region && !region->Numeric.empty() ? region->Numeric : kJapan;
}

// The notice service names one language otherwise than the portal does.
std::string NoticeLanguage()
{
    const std::string language = AuthHelper::GetSDKLanguage();
    return language == "zh-Hant" ? "zh-TW" : language;
}

} // namespace

void PreEntryNotice::ShowNoticeDataIfExist()
{
    showNoticeOpen = true;
    // A second call during the wait keeps the first lock and timer but may send a new request,
    // whose id replaces the old one.
    if (!m_Wait) {
        UILoginBase::Lock();
        m_Wait = m_Screen.StartRoutine(QOVA_LoadLoginNotice());
    }
    // Otherwise nothing is requested, and the timer alone ends the wait.
    if (LoginManager::IsInternationalSDK()) {
        QOVANotice::AddNoticeResultObserver({this, &PreEntryNotice::OnLoginNoticeDataResult}); // it takes nobody twice
        request_seq_id_ = QOVANotice::RequestNoticeData(NoticeRegion(), NoticeLanguage(), "{}");
    }
}

void PreEntryNotice::StopListening()
{
    QOVANotice::RemoveNoticeResultObserver({this, &PreEntryNotice::OnLoginNoticeDataResult});
}

tessel::Routine PreEntryNotice::QOVA_LoadLoginNotice()
{
    co_await tessel::RealSeconds(1);
    LogWrapper::LogDebug("###[UILoginMain] 等待时间到了还没收到");
    EndWait();
}

void PreEntryNotice::EndWait()
{
    if (!m_Wait)
        return;
    // The handle is emptied here, so a later call returns above and gives back no second lock
    // level.
    tessel::Component::StopRoutine(std::exchange(m_Wait, nullptr));
    UILoginBase::UnLock(false);
    LoginManager::SetEndEnterGameUI();
}

void PreEntryNotice::OnLoginNoticeDataResult(std::shared_ptr<QOVA::QOVANoticeResult> noticeResult)
{
    // This returns without EndWait, so a wait still running is left to its timer.
    if (!showNoticeOpen)
        return LogWrapper::LogDebug("###[UILoginMain] 已经点了进入按钮，不再显示公告");
    if (!noticeResult)
        return LogWrapper::LogDebug("OnLoginNoticeDataResult ResultData NULL");
    // An empty id is tested by itself, because two empty optionals compare equal and a result
    // without SeqID would pass as the answer.
    if (!request_seq_id_ || noticeResult->SeqID != request_seq_id_)
        return LogWrapper::LogDebug("noticeResult.SeqID : " + noticeResult->SeqID.value_or("") +
                                    ", and Request_seq_id_ : " + request_seq_id_.value_or(""));
    request_seq_id_.reset(); // the SDK may answer twice
    const auto zone = LoginManager::GetSelectZone();
    const auto notice = LoginNoticeFinalData::Choose(*noticeResult, zone ? zone->id : 0);
    // The wait ends before the notice opens, with or without a notice to show. After the timer
    // this does nothing.
    EndWait();
    if (!notice)
        ProgressLine::Log("There is no login Notice!");
    else if (auto* screen = UILoginBase::CreateUI<UILoginNotice>())
        screen->SetMessage(notice->Title, notice->Msg);
}
