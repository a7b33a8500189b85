// A camera: what it shows, into what, and the mathematics of its view. camera_pass.h tells what happens when it
// renders.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/geometry.h"
#include "engine/core/property.h"
#include "engine/render/command_buffer.h"
#include "engine/render/frustum.h"
#include "engine/render/render_log.h"
#include "engine/scene/component.h"

#include <map>
#include <optional>
#include <vector>

namespace tessel {

enum class ClearFlags { Skybox = 1, SolidColor, DepthOnly, Nothing };

struct DepthMode { // bits: the textures that a camera makes beside its image
    static constexpr unsigned None = 0, Depth = 1, DepthNormals = 2, MotionVectors = 4;
};

// For components on a camera's object, while they are running.
struct ICameraListener {
    virtual ~ICameraListener() = default;
    virtual void OnBeforeCull() {}
    virtual void OnBeforeRender() {}
    virtual void OnAfterRender() {}
};
struct IImageEffect {
    virtual ~IImageEffect() = default;
    virtual void OnImage(RenderTexture* from, RenderTexture* to) = 0; // `to` none: the screen
};

class Camera : public Component {
    PROPERTY(float, Depth, 0) // cameras draw in ascending order
    PROPERTY(ClearFlags, Clear, ClearFlags::Skybox)
    PROPERTY(Color, Background, 0, 0, 0, 0)
    PROPERTY(int, CullingMask, -1) // bit n: objects of layer n
    PROPERTY(bool, Orthographic, false)
    PROPERTY(float, OrthographicSize, 5) // half the height that it sees
    PROPERTY(float, FieldOfView, 60)     // degrees, vertical
    PROPERTY(float, Near, 0.3f)
    PROPERTY(float, Far, 1000)
    PROPERTY(Rect, ViewRect, 0, 0, 1, 1) // its part of the target, 0…1
    PROPERTY(bool, AllowHdr, true)
    PROPERTY(bool, AllowMsaa, true)
    PROPERTY(bool, ForceIntoTexture, false) // it draws into a texture of its own first, as it does for image effects
    PROPERTY(unsigned, DepthMode, DepthMode::None)

public:
    Camera();
    ~Camera() override;

    static constexpr const char* kMainTag = "MainCamera";

    static std::vector<Camera*> All(); // running ones in the order in which they draw
    static Camera* Main();             // the first running one with the tag "MainCamera", or one that is about to run
    bool HasMainTag() const;
    bool Sees(int layer) const { return IsRunning() && HasLayer(m_CullingMask, layer); }

    RenderTexture* GetTarget() const { return m_Target.Get(); } // none: the screen
    void SetTarget(RenderTexture* target);                      // resets the aspect and the buffers
    // It draws into these in place of its target, whose size still counts.
    void SetTargetBuffers(RenderTexture* color, RenderTexture* depth);
    RenderTexture* GetColorBuffer() const { return m_ColorBuffer.Get(); }
    Rect GetPixelRect() const; // the view rect in whole pixels of the target, at least one a side
    int GetPixelWidth() const { return static_cast<int>(GetPixelRect().width); }
    int GetPixelHeight() const { return static_cast<int>(GetPixelRect().height); }

    // Aspect, Projection and WorldToCamera follow the fields and the object until they are set.
    float GetAspect() const;
    void SetAspect(float aspect);                               // not above 0: resets it
    float GetOwnAspect() const { return m_Aspect.value_or(0); } // as it was set; 0: it follows
    void ResetAspect() { m_Aspect.reset(); }
    Matrix GetProjection() const;
    void SetProjection(const Matrix& projection) { m_Projection = projection; }
    const std::optional<Matrix>& GetOwnProjection() const { return m_Projection; } // none: it follows
    void ResetProjection() { m_Projection.reset(); }
    Matrix GetWorldToCamera() const;
    void SetWorldToCamera(const Matrix& view) { m_WorldToCamera = view; }
    void ResetWorldToCamera() { m_WorldToCamera.reset(); }
    Frustum GetFrustum() const { return FrustumOf(GetProjection() * GetWorldToCamera()); }
    static Matrix GpuProjection(const Matrix& projection, bool intoTexture); // depth 0…1; y flipped for a texture

    Vec3 WorldToViewport(Vec3 point) const; // 0…1 across its view, z = distance along it
    Vec3 WorldToScreen(Vec3 point) const;   // the same in pixels of its target
    Vec3 ViewportToWorld(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 pixel) const;
    Ray ScreenRay(Vec2 pixel) const;

    void AddCommands(CameraEvent event, CommandBuffer* list); // throws for an event that takes none
    void RemoveCommands(CameraEvent event, CommandBuffer* list) { m_Lists[event].Remove(list); }
    std::vector<CommandBuffer*> Commands(CameraEvent event) { return m_Lists[event].All(); }

    // While anybody reads its image it draws as with ForceIntoTexture.
    void AddImageReader() { ++m_ImageReaders; }
    void RemoveImageReader() { --m_ImageReaders; }

    void Render();            // now, also when it is disabled
    static void RenderAll();  // for the frame
    static int DrawnFrames(); // also the one that is being drawn
    inline static Event<Camera*> s_BeforeCull, s_BeforeRender, s_AfterRender;

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class CameraPass;
    friend void DescribeCamera();

    Ref<RenderTexture> m_Target, m_ColorBuffer;
    std::optional<float> m_Aspect;
    std::optional<Matrix> m_Projection, m_WorldToCamera;
    std::map<CameraEvent, CommandLists> m_Lists;
    bool m_IsRendering = false;
    int m_ImageReaders = 0;
};

void DescribeCamera();

} // namespace tessel
