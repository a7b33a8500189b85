// Place of an object in space and in the tree. Everything is right at once after any write: nothing is cached.
#pragma once
#include "engine/core/geometry.h"
#include "engine/scene/component.h"

#include <string>

namespace tessel {

// A coordinate system on the way from the root, with the rectangle that UI transforms measure their anchors in.
struct Placement {
    Vec3 m_Origin{0}, m_X{1, 0, 0}, m_Y{0, 1, 0}, m_Z{0, 0, 1};
    Vec2 m_Size{0}, m_Pivot{0.5f};

    Vec3 At(Vec3 local) const { return m_Origin + m_X * local.x + m_Y * local.y + m_Z * local.z; }
    Vec3 Along(Vec3 local) const { return m_X * local.x + m_Y * local.y + m_Z * local.z; }
    void SetAxes(const Placement& parent, Quat rotation, Vec3 scale);
    Matrix ToMatrix() const;
};

class Transform : public Component {
public:
    virtual Vec3 GetLocalPosition() const { return m_LocalPosition; }
    virtual void SetLocalPosition(Vec3 position) { m_LocalPosition = position; }
    Quat GetLocalRotation() const { return m_LocalRotation; }
    void SetLocalRotation(Quat rotation) { m_LocalRotation = rotation; }
    Vec3 GetLocalEuler() const { return ToEuler(m_LocalRotation); }
    void SetLocalEuler(Vec3 degrees) { m_LocalRotation = FromEuler(degrees); }
    Vec3 GetLocalScale() const { return m_LocalScale; }
    void SetLocalScale(Vec3 scale) { m_LocalScale = scale; }

    Vec3 GetPosition() const { return Place().m_Origin; }
    void SetPosition(Vec3 position);
    virtual Quat GetRotation() const;
    void SetRotation(Quat rotation);
    Vec3 GetEuler() const { return ToEuler(GetRotation()); }
    void SetEuler(Vec3 degrees) { SetRotation(FromEuler(degrees)); }
    Vec3 GetForward() const { return GetRotation() * Vec3(0, 0, 1); }
    void SetForward(Vec3 forward) { SetRotation(LookRotation(forward)); }
    Vec3 GetUp() const { return GetRotation() * Vec3(0, 1, 0); }
    void LookAt(Vec3 point, Vec3 up = {0, 1, 0}) { SetRotation(LookRotation(point - GetPosition(), up)); }
    Vec3 GetWorldScale() const;
    Matrix GetLocalToWorld() const { return Place().ToMatrix(); }
    Vec3 ToWorld(Vec3 point) const { return Place().At(point); }
    Vec3 ToLocal(Vec3 point) const; // 0 along an axis that is scaled to 0
    Placement Place() const { return PlaceIn(m_Parent ? m_Parent->Place() : Placement()); } // one walk to the root
    virtual Placement PlaceIn(const Placement& parent) const; // for those that walk down a tree
    virtual Vec2 GetSize() const { return Vec2(0); }          // of its rectangle: Place().m_Size, for less

    Transform* GetParent() const { return m_Parent; }
    Transform* GetRoot();
    void SetParent(Transform* parent, bool keepWorld = true); // none: the root of the scene
    static uint32_t Moves() { return s_Moves; } // of all: what was found among parents holds while it stays
    int ChildCount() const { return static_cast<int>(m_Children.size()); }
    Transform* Child(int index) const { return index >= 0 && index < ChildCount() ? m_Children[index] : nullptr; }
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    void MoveToFront() { SetSiblingIndex(INT32_MAX); } // the last child, drawn last
    void MoveToBack() { SetSiblingIndex(0); }
    bool IsChildOf(const Transform* other) const;   // itself too
    Transform* Find(const std::string& path) const; // "A/B c": direct children by name, inactive ones too

protected:
    void TakePlaceOf(Transform& other); // parent, children and values
    virtual bool IgnoresParents() const { return false; }

    Transform* m_Parent = nullptr;
    std::vector<Transform*> m_Children;
    Vec3 m_LocalPosition{0}, m_LocalScale{1};
    Quat m_LocalRotation{1, 0, 0, 0};

private:
    friend class SceneObject;
    void Detach();                      // from its parent's list, or the scene's
    Placement Enter(Vec3& point) const; // from the world

    inline static uint32_t s_Moves = 0;
};

} // namespace tessel
