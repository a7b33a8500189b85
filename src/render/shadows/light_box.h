// The box of a volume shadow: it lies along the light, is square across it, and reaches from the caster to the ground.
#pragma once
#include "engine/core/geometry.h"

#include <optional>

namespace K4V {

struct LightBox {
    // `light` has length 1. None when there is no shadow: the light does not shine downwards, the caster lies below the
    // ground or has no size, or a value is not a number.
    static std::optional<LightBox> Around(const tessel::Bounds& caster, tessel::Vec3 light, float groundHeight);

    tessel::Vec3 WorldCenter() const { return m_LTWMatrix * center; }
    tessel::Quat Rotation() const { return glm::quat_cast(m_LTWMatrix); }
    tessel::Matrix View() const; // from the middle of the face nearest to the light
    tessel::Matrix Projection() const;

    glm::mat3 m_LTWMatrix{1};        // light space to world; its columns are right, up and the light
    tessel::Vec3 center{0}, size{0}; // in light space
};

} // namespace K4V
