// Turns its object to each camera that is about to draw the renderer on it.
#pragma once
#include "engine/render/renderer.h"

enum class BillBoardType {
    Screen, // parallel to the camera's image
    World,  // to where the camera stands
    YAxial  // the same, but upright
};

class BillBoardComponent : public tessel::Component, public tessel::IRenderListener {
public:
    BillBoardType Type = BillBoardType::Screen;

    void OnWillRender(tessel::Camera& camera) override;
};

void DescribeBillBoardComponent();
