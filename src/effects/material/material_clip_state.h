// One material clip bound to the materials of one object: what it writes at a moment, and what it has to undo.
#pragma once
#include "src/effects/material/material_animation.h"

// One material slot of a renderer. All layers write into its one block.
struct MaterialAnimation::MaterialUnit {
    void ApplyPropertyBlock() const;

    tessel::PropertyBlock propertyBlock;
    tessel::Ref<tessel::Material> material; // the renderer's own
    int materialIndex = 0;
    std::string shaderName; // when the renderers were collected
    tessel::Ref<tessel::Renderer> render;
    // The shader that a clip has put on the material, and the one that was there before any clip. Others change shaders
    // too (the looks of an actor), so this is noted at each swap.
    tessel::Ref<tessel::Shader> swappedShader = nullptr, originalShader = nullptr;
};

// What one data record of a clip has done to one unit's material.
class MaterialAnimation::MaterialState {
public:
    MaterialState(std::shared_ptr<MaterialUnit> driven, const MaterialAnimationClip::MaterialAnimationData& data);

    MaterialUnit& Unit() const { return *unit; }
    void SetState(int propertyID, float value) const; // only a property that the material has
    void ChangeShader(tessel::Shader* shader);
    void EnableKeyworkds(const std::string& keyword);
    void ResetState();

private:
    struct RenderState {
        int propertyID;
        float value;
    };

    std::shared_ptr<MaterialUnit> unit;
    bool changedShader = false;
    std::vector<std::string> keywords; // those that were off before
    std::vector<RenderState> renderStates;
};

class MaterialAnimation::ClipState {
public:
    ClipState(MaterialAnimationClip& source, const std::vector<std::shared_ptr<MaterialUnit>>& units);

    MaterialAnimationClip* clip() const { return m_Clip.Get(); }
    bool Valid() const { return m_Clip && !m_FrameUnits.empty(); }
    void Sample(float time);
    void Reset(); // materials as they were, events armed again

private:
    struct RunEvent {
        MaterialAnimationClip::Event matEvent;
        bool runState = false; // it has fired
    };
    struct FrameUnit {
        bool Fire(const MaterialAnimationClip::Event& event); // false: it lacks its shader or keyword, and waits
        void WriteBlocks(float time);

        MaterialAnimationClip::SharedData animationData;
        std::vector<MaterialState> materialStates;
        std::vector<RunEvent> runEvents;
    };

    tessel::Ref<MaterialAnimationClip> m_Clip;
    std::vector<FrameUnit> m_FrameUnits;
};
