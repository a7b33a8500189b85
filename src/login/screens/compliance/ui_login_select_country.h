// The player names a state or region; the one where the network address lies is offered.
#pragma once
#include "src/login/screens/ui_login_base.h"

struct StateRegionInfo;

class UILoginSelectCountry : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginSelectCountry; }

protected:
    void OnInit() override;

private:
    struct UILoginCountryItem {
        void SetSelected(bool isSelected) const;
        void Resize() const; // the frame of the selection holds the name, and the remark on either side of it

        std::string Id;
        tessel::Ref<UIView> Item;
    };
    UILoginCountryItem AddItem(const StateRegionInfo& region);
    void Select(const UILoginCountryItem& item);
    void ScrollToSelection();
    void Confirm();

    UILoginCountryItem mCurrentItem;
};
