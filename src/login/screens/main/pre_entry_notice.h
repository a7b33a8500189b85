// Of the main screen: the notice before the game. The start button waits a second for it; one that comes later is still
// shown, unless the button was pressed.
#pragma once
#include "src/login/screens/ui_login_base.h"

namespace QOVA {
struct QOVANoticeResult;
}

class PreEntryNotice {
public:
    explicit PreEntryNotice(UILoginBase& screen) : m_Screen(screen) {}
    void ShowNoticeDataIfExist();
    void Close() { showNoticeOpen = false; } // none is shown any more
    void StopListening();                    // before the screen goes

private:
    tessel::Routine QOVA_LoadLoginNotice();
    void EndWait();
    void OnLoginNoticeDataResult(std::shared_ptr<QOVA::QOVANoticeResult> noticeResult);

    UILoginBase& m_Screen;
    std::optional<std::string> request_seq_id_; // of the request that has no answer yet
    tessel::RoutineHandle m_Wait;               // while the screen is locked for it
    bool showNoticeOpen = false;
};
