// What the root of all screens and the boot UI ask of the folders above them. Each may be none.
#pragma once
#include <functional>
#include <string>

class ACameraBlur;
namespace tessel {
class SceneObject;
class Text;
} // namespace tessel

struct UiCoreAbove {
    std::function<ACameraBlur*(tessel::SceneObject& camera)> m_AddCameraBlur;
    std::function<void(tessel::Text& label, std::u16string text)> m_SetLocalizedText; // one that is no key
};
inline UiCoreAbove g_UiCoreAbove;
