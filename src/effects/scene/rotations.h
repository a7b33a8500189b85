// Components that turn an object, keep it from turning, or pass its rotation on.
#pragma once
#include "engine/scene/collider.h"
#include "engine/scene/transform.h"

class AutoRotate : public tessel::Component {
public:
    void OnFrame() override;

    float Speeed = 0;          // degrees a second
    tessel::Vec3 Axi{0, 1, 0}; // in the object's own space
};

// Keeps the world rotation that its object had when it was created, whatever the parents do.
class FixedRoatation : public tessel::Component {
public:
    void OnCreate() override;
    void OnLateFrame() override;

    tessel::Ref<tessel::Transform> m_Transfrom;
    tessel::Quat m_Rotation{1, 0, 0, 0};
};

// The scene's custom light turns with this object.
class SyncRotation : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;

    tessel::Ref<tessel::Transform> targetTransform;
};

struct RigidbodyHelper {
    static void SetRigidbodyCon(tessel::RigidBody* rb, int c); // the bits of the frozen axes
};

void DescribeRotations();
