/*
 * Supplies blur components that hold their settings but draw nothing, and registers them under the
 * class names that scripts and templates use.
 */
#include "src/ui/core/components/blur.h"

#include "engine/core/type.h"
#include "engine/device/screen.h"
#include "engine/scene/scene_object.h"

void ACameraBlur::SetSafeAreaWidth(int32_t width)
{
    m_SafeAreaWidth = width < 1 ? tessel::Screen::GetWidth() : width;
}

namespace {

// They keep their settings; nothing is blurred.
struct K4VUIBlurHelper : AUIBlurHelper {
    // Callers get no picture and must cope with null.
    tessel::Texture* RefreshBlurTexture() override { return nullptr; }
    void CleanRenderTexture() override {}
};
struct CameraBlur : ACameraBlur {};

} // namespace

ACameraBlur* AddCameraBlurStandIn(tessel::SceneObject& camera)
{
    return camera.Add<CameraBlur>();
}

void DescribeBlurStandIns()
{
    // These strings must match the names in the templates, whatever the C++ types are called.
    tessel::Describe<K4VUIBlurHelper, tessel::Component>("K4VUIBlurHelper");
    tessel::Describe<CameraBlur, tessel::Component>("CameraBlur");
}
