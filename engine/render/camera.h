// A camera as a record: what it shows, in which order, and the mathematics of its view. There is no GPU behind it.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/geometry.h"
#include "engine/core/property.h"
#include "engine/scene/component.h"

#include <optional>
#include <vector>

namespace tessel {

enum class ClearFlags { Skybox = 1, SolidColor, DepthOnly, Nothing };

class Camera : public Component {
    PROPERTY(float, Depth, 0) // cameras draw in ascending order
    PROPERTY(ClearFlags, Clear, ClearFlags::Skybox)
    PROPERTY(int, CullingMask, -1) // bit n: objects of layer n
    PROPERTY(bool, Orthographic, false)
    PROPERTY(float, OrthographicSize, 5) // half the height that it sees
    PROPERTY(float, FieldOfView, 60)     // degrees, vertical
    PROPERTY(float, Near, 0.3f)
    PROPERTY(float, Far, 1000)

public:
    bool Sees(int layer) const { return IsRunning() && layer >= 0 && (m_CullingMask >> layer & 1); }

    Matrix GetProjection() const; // from the fields above, until another one is set
    void SetProjection(const Matrix& projection) { m_Projection = projection; }
    void ResetProjection() { m_Projection.reset(); }
    Matrix GetWorldToCamera() const;
    Vec3 WorldToScreen(Vec3 point) const; // pixels, z = distance along the view
    Vec3 ScreenToWorld(Vec3 pixel) const; // its inverse
    Ray ScreenRay(Vec2 pixel) const;
    static Vec3 ScreenToViewport(Vec3 pixel); // 0…1 across the picture; z stays
    static Vec3 ViewportToScreen(Vec3 point);

    static std::vector<Camera*> All(); // running ones in the order in which they draw
    static void RenderAll();           // for the frame
    inline static Event<Camera*> s_BeforeCull, s_BeforeRender, s_AfterRender;

    void OnEnable() override;
    void OnDisable() override;

private:
    std::optional<Matrix> m_Projection;
};

void DescribeCamera();

} // namespace tessel
