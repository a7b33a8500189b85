// Lets an actor darken as a whole when it walks into the sun's shadow: after every shadow map a material looks six
// points of the body up in it, and smooths the result into one pixel that the actor's materials read as "_ResultAtten".
#pragma once
#include "engine/core/shared.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/pooled_texture.h"

class ShadowmapCheckPoint : public tessel::Component {
public:
    void SetMtls();            // collects targetMtl anew; only those found at the start are given the pixel
    void AddShadowPoints();    // unless targetTrans has some
    void RemoveShadowPoints(); // ends the points that it made, and empties both lists

    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

    tessel::SharedList<tessel::Ref<tessel::Material>> targetMtl;
    tessel::SharedList<tessel::Ref<tessel::Transform>> targetTrans;
    std::string hpPath = "Root/Bone_all/"; // to the bones that hold the body

private:
    void MakePoints();
    void StartHistory();
    void ForgetShade();
    void FollowSun();

    tessel::Ref<tessel::Light> m_Light;
    bool m_HasMaps = false; // of its shadows
    tessel::PooledTexture m_HistoryAtten;
    std::optional<tessel::CommandBuffer> m_CommandBuffer;
    tessel::Ref<tessel::Material> m_previousAttenMtl;
    std::vector<tessel::Ref<tessel::Material>> m_Readers; // those that were given the pixel
    tessel::Vec3 lastPos{0};
    std::vector<tessel::Ref<tessel::SceneObject>> m_OwnPoints; // targetTrans may also hold the actor, or its bones
};

void DescribeShadowmapCheckPoint();
