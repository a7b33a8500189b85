/*
 * Works out world values on each call by walking the parents, and turns world values back into
 * local ones when they are set. Axes carry rotation and scale together, while rotations are
 * followed separately, since a negative scale turns them the other way. The tree methods keep
 * m_Parent and the parent's m_Children in agreement; an object without a parent is listed by
 * Scenes if it is a root.
 */
#include "engine/scene/transform.h"

#include "engine/core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"

#include <algorithm>

namespace tessel {

namespace {

// How a rotation inside an object of this scale looks from outside, and the other way round.
Quat Mirrored(Quat rotation, Vec3 scale)
{
    // A flipped axis reverses the turns about the other two: scale (-1, 1, 1) negates y and z and
    // keeps x. Doing it twice gives the first rotation back, so one function serves both
    // directions.
    const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
    return {rotation.w, y != z ? -rotation.x : rotation.x, x != z ? -rotation.y : rotation.y,
            x != y ? -rotation.z : rotation.z};
}

} // namespace

// Scale acts first, then the rotation, then the parent's axes. The lengths of the results hold the
// scale, so they are not unit vectors.
void Placement::SetAxes(const Placement& parent, Quat rotation, Vec3 scale)
{
    if (rotation == Quat(1, 0, 0, 0)) { // most objects
        m_X = parent.m_X * scale.x;
        m_Y = parent.m_Y * scale.y;
        m_Z = parent.m_Z * scale.z;
        return;
    }
    m_X = parent.Along(rotation * Vec3(scale.x, 0, 0));
    m_Y = parent.Along(rotation * Vec3(0, scale.y, 0));
    m_Z = parent.Along(rotation * Vec3(0, 0, scale.z));
}

Matrix Placement::ToMatrix() const
{
    return {Vec4(m_X, 0), Vec4(m_Y, 0), Vec4(m_Z, 0), Vec4(m_Origin, 1)};
}

Placement Transform::PlaceIn(const Placement& parent) const
{
    // Size and pivot keep their defaults, an empty rectangle with its pivot in the middle.
    Placement own;
    own.m_Origin = parent.At(m_LocalPosition);
    own.SetAxes(parent, m_LocalRotation, m_LocalScale);
    return own;
}

void Transform::SetPosition(Vec3 position)
{
    // Goes through the virtual setter, so a derived transform can store the position in its own
    // way.
    SetLocalPosition(m_Parent ? m_Parent->ToLocal(position) : position);
}

Vec3 Transform::ToLocal(Vec3 point) const
{
    const Placement own = Place();
    const Vec3 way = point - own.m_Origin, side = glm::cross(own.m_Y, own.m_Z);
    const float volume = glm::dot(own.m_X, side);
    const float box = glm::dot(own.m_X, own.m_X) * glm::dot(own.m_Y, own.m_Y) * glm::dot(own.m_Z, own.m_Z);
    // The test is relative: a scale of 0.001 on all axes still passes, because volume squared and
    // box shrink alike. With an axis of 0 both sides are 0 and it fails, which avoids the
    // division.
    if (volume * volume > 1e-10f * box) // nothing on the way is flat
        return Vec3(glm::dot(way, side), glm::dot(way, glm::cross(own.m_Z, own.m_X)),
                    glm::dot(way, glm::cross(own.m_X, own.m_Y))) /
               volume;
    Enter(point);
    return point;
}

// Makes a point of the world one of our own, level by level: where one is flat, the whole way has no inverse. Answers
// our rectangle, in which the next level has its anchors.
Placement Transform::Enter(Vec3& point) const
{
    // The parent's call has already brought the point into the parent's coordinates, so our place
    // is taken against plain axes and not the world's.
    const Placement own = PlaceIn(m_Parent && !IgnoresParents() ? m_Parent->Enter(point) : Placement());
    const Vec3 way = point - own.m_Origin;
    const auto along = [way](Vec3 axis) {
        // Divided by the squared length, since the axis holds the scale: 6 along an axis of length
        // 2 gives 12 / 4 = 3.
        const float square = glm::dot(axis, axis);
        return square > 0 ? glm::dot(way, axis) / square : 0;
    };
    point = {along(own.m_X), along(own.m_Y), along(own.m_Z)};
    return {.m_Size = own.m_Size, .m_Pivot = own.m_Pivot};
}

Quat Transform::GetRotation() const
{
    Quat rotation = m_LocalRotation;
    for (const Transform* at = m_Parent; at; at = at->m_Parent) {
        // Such a parent answers for everything above it, so the walk ends there.
        if (at->IgnoresParents())
            return at->GetRotation() * rotation;
        rotation = at->m_LocalRotation * Mirrored(rotation, at->m_LocalScale);
    }
    return rotation;
}

void Transform::SetRotation(Quat rotation)
{
    // GetRotation amounts to the parent's rotation times our own, mirrored by each scale above. So
    // the parent's part is taken off first, then the mirrorings, whose order does not matter. The
    // loop stops where GetRotation stops.
    m_LocalRotation = m_Parent ? glm::inverse(m_Parent->GetRotation()) * rotation : rotation;
    for (const Transform* at = m_Parent; at && !at->IgnoresParents(); at = at->m_Parent)
        m_LocalRotation = Mirrored(m_LocalRotation, at->m_LocalScale);
}

Vec3 Transform::GetWorldScale() const
{
    // Along the object's own axes; exact without sheared parents.
    Placement own = Place();
    // Turned back, each axis lies along its own direction again, and its component keeps the sign
    // of a mirrored scale.
    Quat back = glm::inverse(GetRotation());
    return {(back * own.m_X).x, (back * own.m_Y).y, (back * own.m_Z).z};
}

Transform* Transform::GetRoot()
{
    Transform* root = this;
    while (root->m_Parent)
        root = root->m_Parent;
    return root;
}

bool Transform::IsChildOf(const Transform* other) const
{
    for (const Transform* at = this; at; at = at->m_Parent)
        if (at == other)
            return true;
    return false;
}

void Transform::Detach()
{
    // Leaves the object in neither list; SetParent enters it in one again.
    if (m_Parent)
        std::erase(std::exchange(m_Parent, nullptr)->m_Children, this);
    else
        Scenes::RemoveRoot(GetOwner());
}

void Transform::SetParent(Transform* parent, bool keepWorld)
{
    // No parent may also mean an object outside the scene, which must still become a root.
    if (parent == m_Parent && (parent || Scenes::IsRoot(GetOwner())))
        return;
    if (!Alive() || (parent && !parent->Alive())) { // a script may end it while others are at work
        Log::Error("\"" + GetOwner()->GetName() + "\" does not get another parent: one of the two is destroyed.");
        return;
    }
    // Covers the object itself too. A ring would keep every walk to the root from ending.
    if (parent && parent->IsChildOf(this)) {
        Log::Error("\"" + GetOwner()->GetName() + "\" cannot become a child of its own child.");
        return;
    }
    // Read before Detach, while the old parents still count.
    const Vec3 position = keepWorld ? GetPosition() : Vec3(0), scale = keepWorld ? GetWorldScale() : Vec3(1);
    const Quat rotation = keepWorld ? GetRotation() : Quat(1, 0, 0, 0);
    Detach();
    ++s_Moves;
    m_Parent = parent;
    if (parent)
        parent->m_Children.push_back(this);
    else
        Scenes::AddRoot(GetOwner());
    if (keepWorld) {
        SetPosition(position);
        SetRotation(rotation);
        Vec3 outer = parent ? parent->GetWorldScale() : Vec3(1);
        // A world scale of 6 below an outer 3 becomes 2. Below a 0 nothing can restore it, so the
        // world value is stored as it is.
        for (int i = 0; i < 3; ++i)
            m_LocalScale[i] = outer[i] != 0 ? scale[i] / outer[i] : scale[i];
    }
    GetOwner()->ApplyStateToTree();
}

int Transform::GetSiblingIndex() const
{
    if (!m_Parent)
        return Scenes::RootIndex(GetOwner());
    auto& siblings = m_Parent->m_Children;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int index)
{
    if (!m_Parent)
        return;
    auto& siblings = m_Parent->m_Children;
    std::erase(siblings, this);
    // Clamped after the removal: among three children the places are 0 to 2, and INT32_MAX means
    // the last.
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
}

Transform* Transform::Find(const std::string& path) const
{
    const size_t slash = path.find('/');
    const std::string name = path.substr(0, slash);
    // Names may repeat: if the first "A" has no "B", "A/B" is sought in the next "A".
    for (Transform* child : m_Children)
        if (child->GetOwner()->GetName() == name) {
            Transform* found = slash == std::string::npos ? child : child->Find(path.substr(slash + 1));
            if (found)
                return found;
        }
    return nullptr;
}

void Transform::TakePlaceOf(Transform& other)
{
    // Our own links are overwritten, not undone, so this transform must have no parent or children
    // yet. The replacement keeps the sibling index, and the other one is left without links.
    m_Parent = std::exchange(other.m_Parent, nullptr);
    if (m_Parent)
        std::replace(m_Parent->m_Children.begin(), m_Parent->m_Children.end(), &other, this);
    m_Children = std::exchange(other.m_Children, {});
    for (Transform* child : m_Children)
        child->m_Parent = this;
    m_LocalPosition = other.m_LocalPosition;
    m_LocalScale = other.m_LocalScale;
    m_LocalRotation = other.m_LocalRotation;
}

} // namespace tessel
