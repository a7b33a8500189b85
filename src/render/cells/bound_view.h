// Tells an actor's materials every frame where on the screen it stands, so that they can shade across its height.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

class BoundView : public tessel::Component {
public:
    static BoundView* Get(tessel::SceneObject* object); // adds one when it has none; none for none

    void OnEnable() override;
    void OnLateFrame() override;

    float LeftOffest = -200, UpOffset = 200, DownOffset = -200; // pixels, added to these edges
    float RightOffset = 200;                                    // the rectangle has no right edge

private:
    void CalculateBounds();

    std::vector<tessel::Ref<tessel::SkinnedRenderer>> m_Renders;
    tessel::Ref<tessel::Camera> m_Camera;
    tessel::Vec4 m_ScaleParam{0}; // left, bottom, height, 0
    bool m_HasWarned = false;
};

void DescribeBoundView();
