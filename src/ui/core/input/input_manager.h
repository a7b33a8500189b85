// Touch input that no widget owns: two fingers that pinch.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/geometry.h"
#include "src/base/lifetime/singleton.h"

namespace tessel {
class SceneObject;
}

class InputManager : public BaseUtil::ASingleton<InputManager> {
public:
    using PinchListener = tessel::Delegate<void(float)>; // takes the pixels that the fingers moved, above 0

    void BindPinchInListener(PinchListener pinchIn) { m_OnPinchIn = std::move(pinchIn); } // in place of the one before
    void BindPinchOutListener(PinchListener pinchOut) { m_OnPinchOut = std::move(pinchOut); }
    void Update(); // once a frame while scripts run

private:
    friend class BaseUtil::NonPublicCtor<InputManager>;
    InputManager() = default;

    PinchListener m_OnPinchIn, m_OnPinchOut;
};

// Pointer questions of scripts.
struct InputHelper {
    static std::vector<tessel::Vec3> LastFramePositionArray(); // one element: where the pointer is
    static bool IsPointerOverGameObject();                     // of a single finger
    static void RaycastUI(tessel::Vec2 screenPoint, std::vector<tessel::SceneObject*>& hits); // adds, front to back
};

void DescribeInput();
