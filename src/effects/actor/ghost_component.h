// Afterimages: frozen copies of an actor's skinned meshes that stay behind for a moment.
#pragma once
#include "engine/render/renderer.h"
#include "src/effects/material/material_animation_clip.h"

class GhostComponent : public tessel::Component {
public:
    bool m_IsAutoControl = true;                // else only the calls below make any
    float m_RateTime = 0.2f;                    // seconds between two sets
    float m_FadeTime = 0.5f;                    // seconds that one lives
    tessel::Ref<tessel::Material> FadeMaterial; // none: the first of its source
    tessel::Ref<MaterialAnimationClip> FadeMaterialAnimatonClip;
    std::vector<tessel::Ref<tessel::SkinnedRenderer>> skinnedRenders; // the active ones below join at its creation

    void CreateGhoust(); // one of every source whose object is active
    // At the top of the scene, so that it stays where it is and outlives this component. None for none.
    tessel::SceneObject* CreateGhost(tessel::SkinnedRenderer* render);
    void UpdateLogic(float time); // seconds since the start; one set a call at most

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    float m_PlayedTime = 0, m_TriggerTime = 0;
};

// Ends its object in the first frame that begins with its age above FadeTime.
class GhostEntity : public tessel::Component {
public:
    float FadeTime = 0;

    void OnFrame() override;
    void OnDestroy() override;

private:
    friend class GhostComponent;

    float m_UsedTime = 0;
    std::vector<tessel::Ref<tessel::Asset>> m_Owned; // what was made for this afterimage alone
};

void DescribeGhostComponent();
