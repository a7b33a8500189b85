/*
 * Computes camera shakes and applies them in the physics step. Init makes a driver object for the
 * main camera, and an enabled CameraShaker enters the static list that the driver works through.
 * In each step the driver advances all listed shakers, and in every other one it adds the offset
 * of the highest rank to the camera's position. Init must come before a shaker is enabled, since
 * DoShake drops it otherwise. Scripts and data give milliseconds, the engine's step is in seconds.
 */
#include "src/effects/scene/camera_shake.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <cmath>

using tessel::Vec3;

namespace {

constexpr float kLeastRandomness = 0.00001f;

// A unit vector in the camera's own plane: 0 gives (1, 0, 0) and 90 gives (0, 1, 0). With z at 0 a
// shake never moves the camera along its line of sight.
Vec3 DirectionOf(float degrees)
{
    return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees)), 0};
}

} // namespace

void CameraShaker::OnEnable()
{
    timer = 0;
    // Keeps the last offset of an earlier run from being applied during the new delay.
    DeltaPosition = Vec3(0);
    CameraShakeManager::DoShake(this);
}

void CameraShaker::OnStart()
{
    // Only reports. The shaker stays enabled and listed until its time is over.
    if (m_DecayCurve->IsEmpty() || m_Duration < 1 || m_Period < 1)
        LogFault(*this, "shakes nothing without an m_DecayCurve, an m_Duration and an m_Period");
}

void CameraShaker::OnDisable()
{
    // One that has ended is left to the driver, which drops it in its next step, or drops the
    // empty reference if the shaker was destroyed first.
    if (!Ended())
        CameraShakeManager::SuspendShake(this);
}

void CameraShaker::DoUpdate(float deltaTime, tessel::Quat rotation)
{
    timer += deltaTime * 1000;
    // With the default delay of 800 and duration of 500, new offsets come only while the timer is
    // between 800 and 1300. Outside that span the last offset and rank stay as they are.
    if (timer < m_Delay || Ended())
        return;
    DeltaPosition = rotation * CalcShake(timer - m_Delay);
    // The squared length ranks shakes just as the length would, and the sign of the intensity does
    // not matter.
    Offset = glm::dot(DeltaPosition, DeltaPosition);
}

Vec3 CameraShaker::CalcShake(float timeElapsed) const
{
    // A zero duration or period would lead to a division by zero further on.
    if (m_Period < 1 || m_Duration < 1 || !std::isfinite(timeElapsed))
        return Vec3(0);
    Vec3 shake = DirectionOf(m_MainVibAngle) * m_MainIntensity * LinerVib(timeElapsed);
    if (std::abs(m_IntenseRandomness) > kLeastRandomness)
        shake += EmitRandomVib();
    return shake * Damp(timeElapsed);
}

float CameraShaker::Damp(float timeElapsed) const
{
    // The curve runs over the share of the duration: 60 of 200 ms reads it at 0.3. The clamp keeps
    // a curve from enlarging or reversing the shake.
    return tessel::Clamp01(m_DecayCurve->At(timeElapsed / m_Duration));
}

float CameraShaker::LinerVib(float timeElapsed) const
{
    if (m_Period < 1)
        return 0;
    // Counts quarters of the period. With a period of 160, 20 ms is quarter 0.5 and gives 0.5, 60
    // ms is 1.5 and gives 0.5, 100 ms is 2.5 and gives -0.5, 140 ms is 3.5 and gives -0.5.
    const float quarters = std::fmod(timeElapsed, float(m_Period)) * 4 / m_Period;
    return quarters < 1 ? quarters : quarters < 3 ? 2 - quarters : quarters - 4;
}

Vec3 CameraShaker::EmitRandomVib() const
{
    const float spread = tessel::Random::Range(-m_AngleRandomness, m_AngleRandomness);
    const float reach = tessel::Random::Range(-m_IntenseRandomness, m_IntenseRandomness);
    // The sign of reach picks the side and its size the length: with a main angle and spread of 0,
    // a reach of -0.3 gives (0, -0.3, 0). The spread tilts this away from the exact right angle.
    return DirectionOf(spread + m_MainVibAngle + (reach > 0 ? 90 : -90)) * std::abs(reach);
}

void CameraShakeManager::Init()
{
    tessel::Camera* camera = tessel::Camera::Main();
    if (!camera)
        return LogWrapper::LogError("CameraShakeManager.Init: no running camera has the tag \"MainCamera\"");
    // Replacing updater is what retires an earlier driver: IsCurrent turns false for it, and it
    // takes its offset off in its next step.
    updater = new tessel::SceneObject("ShakeCamera");
    updater->Add<CameraShakeManager>()->Init(*camera);
    // Shakers that are running now are dropped, and come back only when they are enabled again.
    shakers.clear();
    Inited = true;
}

void CameraShakeManager::Init(tessel::Camera& camera)
{
    target = camera.GetTransform();
    isReset = true;
    deltaPosition = Vec3(0);
}

void CameraShakeManager::Dispose()
{
    // The list and Inited stay as they are until OnDestroy runs.
    if (Inited)
        tessel::Destroy(updater.Get());
}

void CameraShakeManager::DoShake(CameraShaker* shaker)
{
    if (Inited)
        shakers.emplace_back(shaker);
}

void CameraShakeManager::SuspendShake(CameraShaker* shaker)
{
    if (auto listed = std::find(shakers.begin(), shakers.end(), shaker); listed != shakers.end())
        shakers.erase(listed);
}

void CameraShakeManager::OnPhysicsStep()
{
    if (!IsCurrent()) // a later Init has taken over
        return TakeOff();
    // References to destroyed shakers have become null and must go before the loop below uses
    // them.
    std::erase(shakers, nullptr);
    if (!shakers.empty()) {
        // Without a camera the timers still advance, so shakers end and leave the list.
        const tessel::Quat rotation = target ? target->GetRotation() : tessel::Quat(1, 0, 0, 0);
        for (const auto& shaker : shakers)
            shaker->DoUpdate(tessel::Time::FixedStep(), rotation);
        // Among equals max_element keeps the one listed first. A rank of NaN is unordered, hence
        // never weaker nor stronger than another.
        auto isWeaker = [](const auto& a, const auto& b) { return std::is_lt(a->CompareTo(*b)); };
        if (isReset)
            PutOn((*std::ranges::max_element(shakers, isWeaker))->DeltaPosition);
        else
            TakeOff();
        // Removed after the choice, so a shaker that ends in this step has still taken part.
        std::erase_if(shakers, [](const auto& shaker) { return shaker->Ended(); });
    }
    if (shakers.empty()) // the last one has ended, or was disabled between two steps
        TakeOff();
}

void CameraShakeManager::PutOn(Vec3 offset)
{
    // One sum tests all three parts, since NaN or infinity in one of them carries through.
    deltaPosition = std::isfinite(offset.x + offset.y + offset.z) ? offset : Vec3(0); // else it never comes off again
    isReset = false;
    if (target)
        target->SetPosition(target->GetPosition() + deltaPosition);
}

void CameraShakeManager::TakeOff()
{
    // The exchange makes a second call do nothing. Subtracting the stored offset, rather than
    // restoring an old position, keeps what others moved in between.
    if (!std::exchange(isReset, true) && target)
        target->SetPosition(target->GetPosition() - deltaPosition);
}

void CameraShakeManager::OnDestroy()
{
    TakeOff();
    // A replaced driver may be destroyed after a new Init, and must not clear the list and flag
    // that now belong to its successor.
    if (IsCurrent()) {
        shakers.clear();
        Inited = false;
    }
}

void DescribeCameraShake()
{
    using S = CameraShaker;
    tessel::Describe<S, tessel::Component>("CameraShaker")
        .Data("m_Delay", &S::m_Delay)
        .Data("m_Duration", &S::m_Duration)
        .Data("m_Period", &S::m_Period)
        .Data("m_MainIntensity", &S::m_MainIntensity)
        .Data("m_MainVibAngle", &S::m_MainVibAngle)
        .Data("m_IntenseRandomness", &S::m_IntenseRandomness)
        .Data("m_AngleRandomness", &S::m_AngleRandomness)
        .Data("m_DecayCurve", &S::m_DecayCurve)
        .Data("timer", &S::timer);
    tessel::Describe<CameraShakeManager, tessel::Component>("CameraShakeManager");
}
