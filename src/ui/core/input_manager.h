// Touch input that no widget owns.
#pragma once
#include "src/base/singleton.h"

class InputManager : public BaseUtil::ASingleton<InputManager> {
public:
    void Update(); // once a frame while scripts run

private:
    friend class BaseUtil::NonPublicCtor<InputManager>;
    InputManager() = default;
};
