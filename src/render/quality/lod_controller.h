// Base of the components that follow the quality level. One that is created before the manager never hears of it.
#pragma once
#include "engine/scene/component.h"

class LODSetting;

class LODController : public tessel::Component {
public:
    void OnCreate() override;
    void OnDestroy() override;
    virtual void SetLODState(LODSetting*) {} // when it registers, and whenever a level is applied
};

void DescribeLODController();
