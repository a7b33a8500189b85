// What the root of all screens and the boot UI ask of the folders above them. Each may be none.
#pragma once
#include <functional>

class ACameraBlur;
namespace tessel {
class SceneObject;
}

struct UiCoreAbove {
    std::function<ACameraBlur*(tessel::SceneObject& camera)> m_AddCameraBlur;
};
inline UiCoreAbove g_UiCoreAbove;
