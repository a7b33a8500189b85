// Keeps a panel inside the safe area, or on the full screen: whenever the notch changes, scripts say where it is
// anchored.
#pragma once
#include "engine/core/delegate.h"
#include "engine/ui/ui_transform.h"

class AnchorAreaPanel : public tessel::Component {
public:
    enum class AnchorType { AnchorTypeFullScreen, AnchorTypeSafeArea };
    AnchorType anchorType = AnchorType::AnchorTypeSafeArea;

    // The notch's width in UI units, -1 when no new one is known. Lists of the screens listen too.
    inline static tessel::Event<int32_t> onBangWidthChange;

    void OnCreate() override;
    void OnDestroy() override;

private:
    void ApplyAnchorArea(int32_t uiBangWidth);
};

void DescribeAnchorAreaPanel();
