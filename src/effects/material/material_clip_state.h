// One material clip bound to the materials of one object: what it wants of them at a moment.
#pragma once
#include "src/effects/material/material_animation.h"
#include "src/render/material_wishes.h"

// What one data record of a clip does to one slot.
class MaterialAnimation::MaterialState {
public:
    explicit MaterialState(MaterialUnit driven) : unit(std::move(driven)) {}

    void Show(int propertyID, const MaterialWishes::Value& value); // in the slot's property block
    void SetState(int propertyID, float value);                    // in the material, if that has the property
    void ChangeShader(tessel::Shader* shader);
    void EnableKeyworkds(const std::string& keyword);
    void ResetState();

private:
    MaterialUnit unit;
    std::map<int, tessel::Wish> shownValues, renderStates; // by the id of the property
    tessel::Wish changedShader;
    std::vector<tessel::Wish> keywords;
};

class MaterialAnimation::ClipState {
public:
    ClipState(MaterialAnimationClip& source, const std::vector<MaterialUnit>& units);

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
