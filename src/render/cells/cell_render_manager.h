// Tells the shaders of the ground about the cells of a battle board. So far it knows their clip rectangle only.
#pragma once
#include "engine/core/geometry.h"
#include "engine/scene/component.h"

class CellRenderManager : public tessel::Component {
public:
    // Nothing happens without a live manager.
    static void SetClipRect(tessel::Vec4 rect); // x min, x max, z min, z max
    static void DisableCellClip();

    void OnCreate() override { Instance = this; }
    void OnDestroy() override;

    inline static tessel::Ref<CellRenderManager> Instance;
};

void DescribeCellRenderManager();
