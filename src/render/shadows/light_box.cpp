#include "src/render/shadows/light_box.h"

#include <glm/gtc/matrix_transform.hpp>

using namespace tessel;

namespace K4V {

namespace {

// Below it a component of a direction is the rounding of a rotation: such light is level, or straight down.
constexpr float kLeastLean = 1e-5f;
constexpr float kNear = -0.1f; // the caster touches the box's first face, and must not be cut there

glm::mat3 AxesOf(Vec3 light)
{
    const Vec3 across = glm::cross(Vec3(0, 1, 0), light);
    const Vec3 right = glm::length(across) < kLeastLean ? Vec3(1, 0, 0) : glm::normalize(across);
    return {right, glm::normalize(glm::cross(light, right)), light};
}

} // namespace

std::optional<LightBox> LightBox::Around(const Bounds& caster, Vec3 light, float groundHeight)
{
    if (!(light.y < -kLeastLean))
        return std::nullopt;
    LightBox box{AxesOf(light)};
    const Bounds seen = caster.Moved(Matrix(glm::transpose(box.m_LTWMatrix)));
    const float width = std::max(seen.Size().x, seen.Size().y);
    box.center = seen.m_Center;
    box.size = {width, width, seen.Size().z};

    // The depth is measured from the top of a box of twice the size, so that slanted light has room.
    const float top = Bounds{box.center, box.size}.Moved(Matrix(box.m_LTWMatrix)).Max().y;
    const float depth = (top - groundHeight) / -light.y;
    box.center.z += (depth - box.size.z) / 2;
    box.size.z = depth;
    const bool isFinite = std::isfinite(glm::length(box.center) + glm::length(box.size));
    return isFinite && depth >= 0 && std::isnormal(width) ? std::optional(box) : std::nullopt;
}

Matrix LightBox::View() const
{
    const Vec3 eye = m_LTWMatrix * (center - Vec3(0, 0, size.z / 2));
    const glm::mat3 axes(m_LTWMatrix[0], m_LTWMatrix[1], -m_LTWMatrix[2]); // a view looks along -z
    return glm::translate(Matrix(glm::transpose(axes)), -eye);
}

Matrix LightBox::Projection() const
{
    return glm::ortho(-size.x / 2, size.x / 2, -size.y / 2, size.y / 2, kNear, size.z);
}

} // namespace K4V
