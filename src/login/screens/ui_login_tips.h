// The login's dialog: a message with one or two buttons. It closes before a button's action runs.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginTips : public UILoginBase {
public:
    static constexpr int kMiddleLeft = 3, kMiddleCentre = 4; // alignments of a text

    struct Button {
        std::string m_Key; // of its label
        Action m_Action;
    };
    // Opens one without a title. False when it cannot be shown.
    static bool Ask(const std::string& text, const Button& left, const Button& right);
    static bool Tell(const std::string& text, const Button& button) { return Ask(text, {}, button); }

    const char* UIName() const override { return UILoginUIName::UILoginTips; }
    void SetMessage(const std::string& title, const std::string& des, bool isShowLeftBtn,
                    const std::string& leftBtnName, Action leftBtnCallback, const std::string& rightBtnName,
                    Action rightBtnCallback, int contentAnchor);
};
