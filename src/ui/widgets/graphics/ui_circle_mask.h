// A filled disc around the pivot, as wide as twice the way from the rectangle's left edge to it: the shape of a mask.
#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/layout_queue.h"

class UICircleMask : public tessel::Graphic, public tessel::IRectListener {
public:
    float thickness = 5; // kept within half the width; the shape does not use it

    int32_t segments() const { return _segments; }
    void SetSegments(int32_t slices) { ChangeLook(_segments, slices); }

    void OnRectChanged() override;

protected:
    void OnPopulate(tessel::VertexList& vertices) override;

private:
    int32_t _segments = 36;
};

void DescribeCircleMask();
