#include "engine/render/camera.h"

#include "engine/core/type.h"
#include "engine/device/screen.h"
#include "engine/render/render_log.h"
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

namespace tessel {

namespace {
std::vector<Camera*> s_Running; // in the order of their enabling, which decides between equal depths

Vec2 ScreenSize()
{
    return {std::max(1, Screen::GetWidth()), std::max(1, Screen::GetHeight())};
}
} // namespace

void Camera::OnEnable()
{
    s_Running.push_back(this);
}
void Camera::OnDisable()
{
    std::erase(s_Running, this);
}

std::vector<Camera*> Camera::All()
{
    auto all = s_Running;
    std::stable_sort(all.begin(), all.end(), [](Camera* a, Camera* b) { return a->m_Depth < b->m_Depth; });
    return all;
}

void Camera::RenderAll()
{
    for (Camera* camera : All())
        if (camera->IsRunning()) { // a listener may have ended it
            s_BeforeCull(camera);
            s_BeforeRender(camera);
            if (RenderLog::s_On)
                RenderLog::s_Lines.push_back("camera " + camera->GetOwner()->GetName());
            s_AfterRender(camera);
        }
}

Matrix Camera::GetProjection() const
{
    if (m_Projection)
        return *m_Projection;
    const float aspect = ScreenSize().x / ScreenSize().y;
    if (!m_Orthographic)
        return glm::perspective(glm::radians(m_FieldOfView), aspect, m_Near, m_Far);
    const float height = m_OrthographicSize, width = height * aspect;
    return glm::ortho(-width, width, -height, height, m_Near, m_Far);
}

Matrix Camera::GetWorldToCamera() const
{
    // The view space looks along -z, the camera's object along +z. Its scale does not count.
    const Matrix place =
        glm::translate(Matrix(1), GetTransform()->GetPosition()) * glm::mat4_cast(GetTransform()->GetRotation());
    return glm::scale(Matrix(1), Vec3(1, 1, -1)) * glm::inverse(place);
}

Vec3 Camera::WorldToScreen(Vec3 point) const
{
    const Vec4 view = GetWorldToCamera() * Vec4(point, 1), clip = GetProjection() * view;
    const float w = clip.w == 0 ? 1 : clip.w;
    return Vec3((Vec2(clip) / w * 0.5f + 0.5f) * ScreenSize(), -view.z);
}

Vec3 Camera::ScreenToWorld(Vec3 pixel) const
{
    const Ray ray = ScreenRay(Vec2(pixel));
    const Vec3 forward = GetTransform()->GetForward();
    const float before = glm::dot(ray.m_Origin - GetTransform()->GetPosition(), forward); // the ray begins at Near
    return ray.At((pixel.z - before) / glm::dot(ray.m_Direction, forward));
}

Vec3 Camera::ScreenToViewport(Vec3 pixel)
{
    return {Vec2(pixel) / ScreenSize(), pixel.z};
}
Vec3 Camera::ViewportToScreen(Vec3 point)
{
    return {Vec2(point) * ScreenSize(), point.z};
}

Ray Camera::ScreenRay(Vec2 pixel) const
{
    const Matrix back = glm::inverse(GetProjection() * GetWorldToCamera());
    const Vec2 at = pixel / ScreenSize() * 2.0f - 1.0f;
    const Vec4 near = back * Vec4(at, -1, 1), far = back * Vec4(at, 1, 1);
    const Vec3 from = Vec3(near) / near.w, to = Vec3(far) / far.w;
    return {from, glm::normalize(to - from)};
}

void DescribeCamera()
{
    Describe<Camera, Component>("Camera")
        .Stored("Depth", &Camera::GetDepth, &Camera::SetDepth)
        .Stored("Clear", &Camera::GetClear, &Camera::SetClear)
        .Stored("CullingMask", &Camera::GetCullingMask, &Camera::SetCullingMask)
        .Stored("Orthographic", &Camera::GetOrthographic, &Camera::SetOrthographic)
        .Stored("OrthographicSize", &Camera::GetOrthographicSize, &Camera::SetOrthographicSize)
        .Stored("FieldOfView", &Camera::GetFieldOfView, &Camera::SetFieldOfView)
        .Stored("Near", &Camera::GetNear, &Camera::SetNear)
        .Stored("Far", &Camera::GetFar, &Camera::SetFar)
        .Method("WorldToScreen", &Camera::WorldToScreen);
}

} // namespace tessel
