/*
 * Turns objects a little each frame, holds others at the world rotation they began with, and
 * copies a rotation to the scene's light. The holding is done in the late frame, so it undoes what
 * turning parents did in the ordinary one. DescribeRotations registers the names that templates
 * and scripts use, so a changed spelling there breaks them.
 */
#include "src/effects/scene/rotations.h"

#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/shaders/k4v_render_setting.h"

#include <cmath>

void AutoRotate::OnFrame()
{
    // The isnormal tests turn away zero, infinity and NaN, so a frame without time changes nothing
    // and an axis of length 0 never becomes a divisor.
    const float angle = glm::radians(Speeed * tessel::Time::Delta()), length = glm::length(Axi);
    if (!std::isnormal(angle) || !std::isnormal(length))
        return;
    tessel::Transform& own = *GetTransform();
    // The new turn stands on the right of the product, which makes it a turn about the object's
    // own axis. Normalizing keeps rounding errors from adding up over the frames.
    own.SetLocalRotation(glm::normalize(own.GetLocalRotation() * glm::angleAxis(angle, Axi / length)));
}

void FixedRoatation::OnCreate()
{
    m_Transfrom = GetTransform();
    m_Rotation = m_Transfrom->GetRotation();
}

void FixedRoatation::OnLateFrame()
{
    if (m_Transfrom)
        m_Transfrom->SetRotation(m_Rotation);
}

void SyncRotation::OnStart()
{
    if (const auto* setting = tessel::Scenes::First<K4VRenderSetting>())
        targetTransform = setting->CustomLight;
}

void SyncRotation::OnFrame()
{
    if (targetTransform)
        targetTransform->SetRotation(GetTransform()->GetRotation());
}

void RigidbodyHelper::SetRigidbodyCon(tessel::RigidBody* rb, int c)
{
    if (rb)
        rb->SetConstraints(static_cast<unsigned>(c));
    else
        LogWrapper::LogError("设置刚体为空");
}

void DescribeRotations()
{
    tessel::Describe<AutoRotate, tessel::Component>("AutoRotate")
        .Data("Speeed", &AutoRotate::Speeed)
        .Data("Axi", &AutoRotate::Axi);
    tessel::Describe<FixedRoatation, tessel::Component>("FixedRoatation")
        .Data("m_Transfrom", &FixedRoatation::m_Transfrom)
        .Data("m_Rotation", &FixedRoatation::m_Rotation);
    tessel::Describe<SyncRotation, tessel::Component>("SyncRotation")
        .Data("targetTransform", &SyncRotation::targetTransform);
    tessel::Describe<RigidbodyHelper>("RigidbodyHelper").Static("SetRigidbodyCon", &RigidbodyHelper::SetRigidbodyCon);
}
