/*
 * Narrows the pointer hits on a graphic to the shape of a PolygonCollider on the same object, by
 * carrying the screen point onto the graphic's plane and asking the collider about it.
 */
#include "src/ui/widgets/input/polygon_image_collider.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"

tessel::PolygonCollider* PolygonImageCollider::polygon() const
{
    return GetOwner()->Get<tessel::PolygonCollider>();
}

bool PolygonImageCollider::IsHitValid(tessel::Vec2 screen, tessel::Camera* camera)
{
    // The point on the graphic's own plane, which overlays and cameras with perspective have too.
    const auto point = tessel::ScreenToWorld(GetTransform()->Place(), screen, camera);
    // A screen point that finds no place on the plane is a miss, unless the polygon is absent.
    return !polygon() || (point && polygon()->OverlapPoint(tessel::Vec2(*point)));
}

void PolygonImageCollider::OnStart()
{
    if (!polygon())
        LogFault(*this, "needs a PolygonCollider");
}

void DescribePolygonImageCollider()
{
    tessel::Describe<PolygonImageCollider, tessel::Component>("PolygonImageCollider")
        .Property("polygon", &PolygonImageCollider::polygon);
}
