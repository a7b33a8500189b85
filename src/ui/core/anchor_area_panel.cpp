#include "src/ui/core/anchor_area_panel.h"

#include "engine/lua/lua_state.h"
#include "src/luahost/script_manager.h"

using tessel::Vec4;

void AnchorAreaPanel::OnCreate()
{
    onBangWidthChange.Add({this, &AnchorAreaPanel::ApplyAnchorArea}); // first: the script may fail
    ApplyAnchorArea(-1);
}

void AnchorAreaPanel::OnDestroy()
{
    onBangWidthChange.Remove({this, &AnchorAreaPanel::ApplyAnchorArea});
}

/// @calls ResolutionManager.GeAnchorInfo(notchWidth) -> Vector4: the least and the greatest anchor of what keeps off
/// the notch.
/// @calls ResolutionManager.GeFullScreenAnchorInfo() -> Vector4: the same of what fills the screen.
void AnchorAreaPanel::ApplyAnchorArea(int32_t uiBangWidth)
{
    const bool fullScreen = anchorType == AnchorType::AnchorTypeFullScreen;
    const auto function = ScriptManager::GetFunction(fullScreen ? "ResolutionManager.GeFullScreenAnchorInfo"
                                                                : "ResolutionManager.GeAnchorInfo");
    if (!function) // the template's anchors stay until scripts run
        return;
    // Least and greatest anchor; all zero: as before.
    const Vec4 anchors = fullScreen ? function->Invoke<Vec4>() : function->Invoke<Vec4>(uiBangWidth);
    auto* rect = dynamic_cast<tessel::UiTransform*>(GetTransform());
    if (!rect || anchors == Vec4(0))
        return;
    rect->SetAnchorMin({anchors.x, anchors.y});
    rect->SetAnchorMax({anchors.z, anchors.w});
}

void DescribeAnchorAreaPanel()
{
    using AnchorType = AnchorAreaPanel::AnchorType;
    tessel::Describe<AnchorType>("AnchorAreaPanel.AnchorType")
        .Constant("AnchorTypeFullScreen", AnchorType::AnchorTypeFullScreen)
        .Constant("AnchorTypeSafeArea", AnchorType::AnchorTypeSafeArea);
    tessel::Describe<AnchorAreaPanel, tessel::Component>("AnchorAreaPanel")
        .Data("anchorType", &AnchorAreaPanel::anchorType);
}
