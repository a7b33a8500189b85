// Puts objects into one state when it is enabled, and each into the other one after its delay. One without a delay is
// left alone.
#pragma once
#include "engine/scene/scene_object.h"

struct Delayer {
    tessel::Ref<tessel::SceneObject> gameObject;
    float delay = 0;    // seconds
    bool alive = false; // waits; not stored
};

class ActiveDelayCompnent : public tessel::Component {
public:
    std::vector<Delayer> m_Delayers;
    bool m_IsActive = false; // the first state

    void OnEnable() override;
    void OnFrame() override;

private:
    float m_PlayedTime = 0;
};

void DescribeActiveDelayCompnent();
