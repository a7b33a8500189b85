#include "engine/render/camera.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/device/screen.h"
#include "engine/render/camera_pass.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

namespace tessel {

namespace {
constexpr float kMostAspect = 1e5f; // beyond any picture, and short of what a projection cannot divide by

std::vector<Camera*> s_RunningCameras; // in the order of their enabling, which decides between equal depths
std::vector<Camera*> s_Cameras;        // every one, also those of templates
int s_DrawnFrames = 0;

Vec2 ScreenSize()
{
    return {std::max(1, Screen::GetWidth()), std::max(1, Screen::GetHeight())};
}
} // namespace

Camera::Camera()
{
    s_Cameras.push_back(this);
}
Camera::~Camera()
{
    std::erase(s_Cameras, this);
}

void Camera::OnEnable()
{
    s_RunningCameras.push_back(this);
}
void Camera::OnDisable()
{
    std::erase(s_RunningCameras, this);
}

std::vector<Camera*> Camera::All()
{
    auto all = s_RunningCameras;
    std::stable_sort(all.begin(), all.end(), [](Camera* a, Camera* b) { return a->m_Depth < b->m_Depth; });
    return all;
}

Camera* Camera::Main()
{
    if (auto found = std::ranges::find_if(s_RunningCameras, &Camera::HasMainTag); found != s_RunningCameras.end())
        return *found;
    const auto isToStart = [](const Camera* camera) { // later in the scene than whoever asks
        return camera->Alive() && camera->GetEnabled() && camera->GetOwner() && camera->HasMainTag() &&
               camera->GetOwner()->IsActiveInHierarchy();
    };
    auto found = std::ranges::find_if(s_Cameras, isToStart);
    return found == s_Cameras.end() ? nullptr : *found;
}

bool Camera::HasMainTag() const
{
    return GetOwner()->GetTag() == kMainTag;
}

void Camera::SetTarget(RenderTexture* target)
{
    m_Target = target;
    SetTargetBuffers(nullptr, nullptr);
    ResetAspect();
}

void Camera::SetTargetBuffers(RenderTexture* color, RenderTexture*) // no record names the depth buffer
{
    m_ColorBuffer = color;
}

Rect Camera::GetPixelRect() const
{
    const Vec2 whole = m_Target ? Vec2(m_Target->GetWidth(), m_Target->GetHeight()) : ScreenSize();
    auto pixel = [&](float x, float y) {
        const Vec2 part(std::isnan(x) ? 0 : Clamp01(x), std::isnan(y) ? 0 : Clamp01(y));
        return glm::round(part * whole);
    };
    const Vec2 from = pixel(m_ViewRect.x, m_ViewRect.y);
    const Vec2 size = glm::max(pixel(m_ViewRect.XMax(), m_ViewRect.YMax()) - from, Vec2(1));
    return {from.x, from.y, size.x, size.y};
}

float Camera::GetAspect() const
{
    const Rect pixels = GetPixelRect();
    const bool isSet = m_Aspect && *m_Aspect > 0; // templates and scripts also write the field itself
    return isSet ? std::clamp(*m_Aspect, 1 / kMostAspect, kMostAspect) : pixels.width / pixels.height;
}

void Camera::SetAspect(float aspect)
{
    m_Aspect = aspect > 0 ? std::optional(aspect) : std::nullopt;
}

Matrix Camera::GetProjection() const
{
    if (m_Projection)
        return *m_Projection;
    if (!m_Orthographic)
        return glm::perspective(glm::radians(m_FieldOfView), GetAspect(), m_Near, m_Far);
    const float height = m_OrthographicSize, width = height * GetAspect();
    return glm::ortho(-width, width, -height, height, m_Near, m_Far);
}

Matrix Camera::GetWorldToCamera() const
{
    if (m_WorldToCamera)
        return *m_WorldToCamera;
    // The view space looks along -z, the camera's object along +z. Its scale does not count.
    const Matrix place =
        glm::translate(Matrix(1), GetTransform()->GetPosition()) * glm::mat4_cast(GetTransform()->GetRotation());
    return glm::scale(Matrix(1), Vec3(1, 1, -1)) * glm::inverse(place);
}

Matrix Camera::GpuProjection(const Matrix& projection, bool intoTexture)
{
    return glm::scale(glm::translate(Matrix(1), Vec3(0, 0, 0.5f)), Vec3(1, intoTexture ? -1 : 1, 0.5f)) * projection;
}

Vec3 Camera::WorldToViewport(Vec3 point) const
{
    const Vec4 view = GetWorldToCamera() * Vec4(point, 1), clip = GetProjection() * view;
    const float w = clip.w == 0 ? 1 : clip.w;
    return Vec3(Vec2(clip) / w * 0.5f + 0.5f, -view.z);
}

Vec3 Camera::WorldToScreen(Vec3 point) const
{
    const Vec3 at = WorldToViewport(point);
    const Rect pixels = GetPixelRect();
    return Vec3(Vec2(pixels.x, pixels.y) + Vec2(at) * pixels.Size(), at.z);
}

Vec3 Camera::ViewportToWorld(Vec3 point) const
{
    const Rect pixels = GetPixelRect();
    return ScreenToWorld(Vec3(Vec2(pixels.x, pixels.y) + Vec2(point) * pixels.Size(), point.z));
}

Vec3 Camera::ScreenToWorld(Vec3 pixel) const
{
    const Ray ray = ScreenRay(Vec2(pixel));
    const Matrix view = GetWorldToCamera();
    const float before = -(view * Vec4(ray.m_Origin, 1)).z; // the ray begins at Near
    return ray.At((pixel.z - before) / -(view * Vec4(ray.m_Direction, 0)).z);
}

Ray Camera::ScreenRay(Vec2 pixel) const
{
    const Matrix back = glm::inverse(GetProjection() * GetWorldToCamera());
    const Rect pixels = GetPixelRect();
    const Vec2 at = (pixel - Vec2(pixels.x, pixels.y)) / pixels.Size() * 2.0f - 1.0f;
    const Vec4 near = back * Vec4(at, -1, 1), far = back * Vec4(at, 1, 1);
    const Vec3 from = Vec3(near) / near.w, to = Vec3(far) / far.w;
    return {from, glm::normalize(to - from)};
}

void Camera::AddCommands(CameraEvent event, CommandBuffer* list)
{
    if (event < CameraEvent::BeforeReflections || event > CameraEvent::BeforeImageEffects)
        throw std::invalid_argument(Format("A camera runs no command lists at event {0}.", static_cast<int>(event)));
    m_Lists[event].Add(list);
}

void Camera::Render()
{
    if (std::exchange(m_IsRendering, true))
        return Log::Error("Camera \"" + GetOwner()->GetName() + "\" cannot render inside its own rendering.");
    CameraPass(*this).Run();
    m_IsRendering = false;
}

int Camera::DrawnFrames()
{
    return s_DrawnFrames;
}

void Camera::RenderAll()
{
    ++s_DrawnFrames;
    for (Camera* camera : All())
        if (camera->IsRunning()) // a listener may have ended it
            camera->Render();
    Renderer::EndCulling();
}

void DescribeCamera()
{
    Describe<ClearFlags>("ClearFlags")
        .Constant("Skybox", ClearFlags::Skybox)
        .Constant("SolidColor", ClearFlags::SolidColor)
        .Constant("DepthOnly", ClearFlags::DepthOnly)
        .Constant("Nothing", ClearFlags::Nothing);
    Describe<Camera, Component>("Camera")
        .Stored("Depth", &Camera::GetDepth, &Camera::SetDepth)
        .Stored("Clear", &Camera::GetClear, &Camera::SetClear)
        .Stored("Background", &Camera::GetBackground, &Camera::SetBackground)
        .Stored("CullingMask", &Camera::GetCullingMask, &Camera::SetCullingMask)
        .Stored("Orthographic", &Camera::GetOrthographic, &Camera::SetOrthographic)
        .Stored("OrthographicSize", &Camera::GetOrthographicSize, &Camera::SetOrthographicSize)
        .Stored("FieldOfView", &Camera::GetFieldOfView, &Camera::SetFieldOfView)
        .Stored("Near", &Camera::GetNear, &Camera::SetNear)
        .Stored("Far", &Camera::GetFar, &Camera::SetFar)
        .Stored("ViewRect", &Camera::GetViewRect, &Camera::SetViewRect)
        .Stored("AllowHdr", &Camera::GetAllowHdr, &Camera::SetAllowHdr)
        .Stored("AllowMsaa", &Camera::GetAllowMsaa, &Camera::SetAllowMsaa)
        .Stored("ForceIntoTexture", &Camera::GetForceIntoTexture, &Camera::SetForceIntoTexture)
        .Stored("DepthMode", &Camera::GetDepthMode, &Camera::SetDepthMode)
        .Stored("Target", &Camera::GetTarget, &Camera::SetTarget)
        .Data("m_Aspect", &Camera::m_Aspect) // copied after the target, which resets it
        .Property("Aspect", &Camera::GetAspect, &Camera::SetAspect)
        .Property("Projection", &Camera::GetProjection, &Camera::SetProjection)
        .Property("WorldToCamera", &Camera::GetWorldToCamera, &Camera::SetWorldToCamera)
        .Property("PixelWidth", &Camera::GetPixelWidth)
        .Property("PixelHeight", &Camera::GetPixelHeight)
        .Static("Main", &Camera::Main)
        .Static("All", &Camera::All)
        .Static("GpuProjection", &Camera::GpuProjection)
        .Method("ResetAspect", &Camera::ResetAspect)
        .Method("ResetProjection", &Camera::ResetProjection)
        .Method("ResetWorldToCamera", &Camera::ResetWorldToCamera)
        .Method("SetTargetBuffers", &Camera::SetTargetBuffers)
        .Method("WorldToViewport", &Camera::WorldToViewport)
        .Method("WorldToScreen", &Camera::WorldToScreen)
        .Method("ViewportToWorld", &Camera::ViewportToWorld)
        .Method("ScreenToWorld", &Camera::ScreenToWorld)
        .Method("AddCommands", &Camera::AddCommands)
        .Method("RemoveCommands", &Camera::RemoveCommands)
        .Method("Render", &Camera::Render);
}

} // namespace tessel
