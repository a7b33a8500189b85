// The login screens as a step before the hot update. Stands in: everybody passes.
#pragma once
#include "src/hotupdate/before_hot_update_abstract.h"

class UILoginController : public BeforeHotUpdateAbstract {
protected:
    void OnInit() override { Continue(); }
    void OnDispose() override {}
};
