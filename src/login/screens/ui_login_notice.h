// What the publisher has to say before the player enters the game.
#pragma once
#include "src/login/screens/ui_login_base.h"

namespace QOVA {
struct QOVANoticeResult;
}

struct LoginNoticeFinalData {
    // The first notice that is meant for this moment, this zone and this platform. One that cannot be read is skipped.
    static std::optional<LoginNoticeFinalData> Choose(const QOVA::QOVANoticeResult& notices, int32_t zoneId);

    std::string Title, Msg;
};

class UILoginNotice : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginNotice; }
    void SetMessage(const std::string& title, const std::string& des);
};
