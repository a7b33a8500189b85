// Lets the graphic on its object take only the hits inside the polygon collider beside it.
#pragma once
#include "engine/scene/collider.h"
#include "engine/ui/canvas.h"

class PolygonImageCollider : public tessel::Component, public tessel::IHitFilter {
public:
    tessel::PolygonCollider* polygon() const;
    bool IsHitValid(tessel::Vec2 screen, tessel::Camera* camera) override; // without a polygon: the whole rectangle

    void OnStart() override;
};

void DescribePolygonImageCollider();
