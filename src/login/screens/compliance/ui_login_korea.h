// The terms that the law of Korea asks for, item by item. Four must be agreed to, and cannot be taken back here; the
// others are the player's choice.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginKorea : public UILoginBase {
public:
    enum class ClickState : int32_t { Invalid, False, True }; // of one question; Invalid: not answered

    const char* UIName() const override { return UILoginUIName::UILoginKorea; }

protected:
    void OnInit() override;

private:
    void BindRequired(const std::string& control, const std::string& mark);
    void BindYesOrNo(const std::string& number);
    void BindOptional(const std::string& control, const std::string& mark);
    void Agree(const std::string& mark);
    void RefreshButtons();
    void ShowDetails(std::string_view panel); // empty: none
    static void Warn();
};
