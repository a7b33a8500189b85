// Shakes of the main camera: components that ask for an offset while they are enabled, and the one driver that puts
// the strongest on the camera in one physics step and takes it off in the next.
#pragma once
#include "engine/animation/curve.h"
#include "engine/core/shared.h"
#include "engine/render/camera.h"

// Shakes the main camera. It needs CommonLuaHelper.New():InitCameraShake() in each scene, and a camera that no script
// places in every frame.
class CameraShaker : public tessel::Component {
public:
    void DoUpdate(float deltaTime, tessel::Quat rotation); // seconds; the rotation takes the offset into the world
    bool Ended() const { return timer > float(m_Delay) + float(m_Duration); }
    std::partial_ordering CompareTo(const CameraShaker& other) const { return Offset <=> other.Offset; }

    // In the camera's space, for the milliseconds since the delay. No shake without a curve, a duration or a period.
    tessel::Vec3 CalcShake(float timeElapsed) const;
    float Damp(float timeElapsed) const;     // 0…1
    float LinerVib(float timeElapsed) const; // a triangle wave, -1…1
    tessel::Vec3 EmitRandomVib() const;      // across the main direction

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

    int32_t m_Delay = 800, m_Duration = 500, m_Period = 5; // milliseconds
    float m_MainIntensity = 0.03f, m_MainVibAngle = -45;
    float m_IntenseRandomness = 0.03f, m_AngleRandomness = 0;
    tessel::SharedRecord<tessel::Curve> m_DecayCurve;
    float timer = 0;  // milliseconds since it was enabled
    float Offset = 0; // its rank: the square of the last offset it computed, also in an earlier run
    tessel::Vec3 DeltaPosition{0};
};

class CameraShakeManager : public tessel::Component {
public:
    static void Init();    // without a main camera an error line, and shaking stays as it is
    static void Dispose(); // takes effect at the end of the frame
    // Both are ignored while shaking is off.
    static void DoShake(CameraShaker* shaker);
    static void SuspendShake(CameraShaker* shaker);

    void Init(tessel::Camera& camera);
    void OnPhysicsStep() override;
    void OnDestroy() override;

    inline static std::vector<tessel::Ref<CameraShaker>> shakers;
    inline static bool Inited = false;
    inline static tessel::Ref<tessel::SceneObject> updater;

private:
    bool IsCurrent() const { return updater == GetOwner(); }
    void PutOn(tessel::Vec3 offset);
    void TakeOff();

    tessel::Ref<tessel::Transform> target;
    tessel::Vec3 deltaPosition{0};
    bool isReset = true; // no offset lies on the camera
};

void DescribeCameraShake();
