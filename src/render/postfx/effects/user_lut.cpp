/*
 * Applies a strip-shaped lookup table through the uber material and can draw the strip on screen
 * for debugging. HasWork holds the checks; Prepare and OnGui use the texture without testing it
 * again.
 */
#include "src/render/postfx/effects/user_lut.h"

#include "engine/device/screen.h"
#include "engine/ui/debug_gui.h"

using namespace tessel;

// A strip of 256 by 16 gives (1/256, 1/16, 15).
Vec3 LutParams(const Texture& strip)
{
    return {1.0f / strip.GetWidth(), 1.0f / strip.GetHeight(), strip.GetHeight() - 1};
}

void DrawLutOverlay(const PostProcessingContext& context, const Texture& strip)
{
    constexpr float kMargin = 8;
    const Rect view = context.viewport();
    // The viewport counts from the bottom and the GUI from the top: a view over the lower half has
    // a YMax of 0.5, so the picture starts halfway down.
    DebugGui::Picture({view.x * Screen::GetWidth() + kMargin, (1 - view.YMax()) * Screen::GetHeight() + kMargin,
                       static_cast<float>(strip.GetWidth()), static_cast<float>(strip.GetHeight())},
                      strip);
}

bool UserLutComponent::HasWork() const
{
    const Texture* lut = settings().lut.Get();
    // A cube of n colours a side makes a strip n² wide and n high, such as 256 by 16.
    return lut && settings().contribution > 0 && lut->GetHeight() > 0 &&
           lut->GetHeight() * lut->GetHeight() == lut->GetWidth();
}

void UserLutComponent::Prepare(Material& uber)
{
    uber.SetKeyword("USER_LUT", true);
    uber.Set("_UserLut", settings().lut);
    uber.Set("_UserLut_Params", Vec4(LutParams(*settings().lut), Within(settings().contribution, 0, 1)));
}

void UserLutComponent::OnGui() const
{
    DrawLutOverlay(*context, *settings().lut);
}

void DescribeUserLutModel()
{
    using S = UserLutModel::Settings;
    DescribeModel<UserLutModel>("UserLutModel").Data("lut", &S::lut).Data("contribution", &S::contribution);
}
