// The login screens as a step before the hot update.
#pragma once
#include "src/hotupdate/before_hot_update_abstract.h"

class UILoginController : public BeforeHotUpdateAbstract {
public:
    UILoginController();

protected:
    void OnInit() override { Continue(); }
    void OnDispose() override {}
};
