// A panel over everything that covers the screen outside the safe area. Scripts make it over the layer manager and
// drive it; without its template it does nothing.
#pragma once
#include "src/ui/core/ui_layer_manager_helper.h"

class UIResolutionHelper {
public:
    explicit UIResolutionHelper(UILayerManagerHelper* layer_manager);
    void Dispose();

    tessel::UiTransform* GetRTOfLeftBlackImage() const { return Side("imgLeft"); }
    tessel::UiTransform* GetRTOfRightBlackImage() const { return Side("imgRight"); }
    tessel::UiTransform* GetRTOfTopBlackImage() const { return Side("imgTop"); }
    tessel::UiTransform* GetRTOfBottomBlackImage() const { return Side("imgBottom"); }
    void SetBlackSideVisible(bool visible);

private:
    tessel::UiTransform* Side(const char* name) const;

    tessel::Ref<tessel::SceneObject> m_TopPanelObj;
    tessel::Ref<tessel::Transform> m_SafeAreaBlackSides;
};

void DescribeUIResolutionHelper();
