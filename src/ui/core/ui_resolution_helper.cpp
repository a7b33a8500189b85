/*
 * Builds the black sides panel under the top depth and hands its four images to scripts, which
 * size them. The sides' common parent is found once and kept; each image is looked up by name at
 * every call. Hiding works on the parent, so all four go together.
 */
#include "src/ui/core/ui_resolution_helper.h"

#include "src/ui/core/depth_panel.h"
#include "src/ui/core/ui_helper.h"

UIResolutionHelper::UIResolutionHelper(UILayerManagerHelper* layer_manager)
    : m_TopPanelObj(layer_manager ? MakePanel("TopPanel.prefab", layer_manager->TopDepthUICamera, "") : nullptr)
{
    if (m_TopPanelObj)
        m_SafeAreaBlackSides = m_TopPanelObj->GetTransform()->Find("SafeAreaBlackSides");
}

void UIResolutionHelper::Dispose()
{
    UIHelper::DestroyGameObject(m_TopPanelObj.Get());
}

void UIResolutionHelper::SetBlackSideVisible(bool visible)
{
    UIHelper::SetActive(m_SafeAreaBlackSides.Get(), visible);
}

tessel::UiTransform* UIResolutionHelper::Side(const char* name) const
{
    // None if the sides were not found, if they have no child of this name, or if that child is no
    // UiTransform.
    return m_SafeAreaBlackSides ? dynamic_cast<tessel::UiTransform*>(m_SafeAreaBlackSides->Find(name)) : nullptr;
}

void DescribeUIResolutionHelper()
{
    using R = UIResolutionHelper;
    tessel::Describe<R>("UIResolutionHelper")
        .New<UILayerManagerHelper*>()
        .Method("GetRTOfLeftBlackImage", &R::GetRTOfLeftBlackImage)
        .Method("GetRTOfRightBlackImage", &R::GetRTOfRightBlackImage)
        .Method("GetRTOfTopBlackImage", &R::GetRTOfTopBlackImage)
        .Method("GetRTOfBottomBlackImage", &R::GetRTOfBottomBlackImage)
        .Method("SetBlackSideVisible", &R::SetBlackSideVisible)
        .Method("Dispose", &R::Dispose);
}
