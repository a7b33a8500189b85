// The player picks one of the zones; the first recommended one is offered.
#pragma once
#include "src/login/screens/ui_login_base.h"

struct bulletin_zone_info;

class UILoginSelectZone : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginSelectZone; }

protected:
    void OnInit() override;

private:
    struct UILoginZoneItem {
        int32_t Id = 0; // no zone has it
        tessel::Ref<UIView> Item;
        tessel::Ref<tessel::SceneObject> mSelectedGo;
    };
    UILoginZoneItem AddItem(const bulletin_zone_info& zone);
    void Select(const UILoginZoneItem& item);
    void Confirm();

    UILoginZoneItem mCurrentItem;
};
