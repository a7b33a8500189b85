#include "src/ui/widgets/input/polygon_image_collider.h"

#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"

tessel::PolygonCollider* PolygonImageCollider::polygon() const
{
    return GetOwner()->Get<tessel::PolygonCollider>();
}

bool PolygonImageCollider::IsHitValid(tessel::Vec2 screen, tessel::Camera* camera)
{
    // The point on the graphic's own plane, which overlays and cameras with perspective have too.
    const auto point = tessel::ScreenToWorld(GetTransform()->Place(), screen, camera);
    return !polygon() || (point && polygon()->OverlapPoint(tessel::Vec2(*point)));
}

void PolygonImageCollider::OnStart()
{
    if (!polygon())
        LogWrapper::LogError("PolygonImageCollider: \"" + GetOwner()->GetName() + "\" has no PolygonCollider");
}

void DescribePolygonImageCollider()
{
    tessel::Describe<PolygonImageCollider, tessel::Component>("PolygonImageCollider")
        .Property("polygon", &PolygonImageCollider::polygon);
}
