// Timed changes to the materials of an object, as shared data; MaterialAnimation plays them. Times inside a clip run
// from 0, its start, to 1, its end.
#pragma once
#include "engine/animation/curve.h"
#include "engine/assets/data_asset.h"
#include "engine/render/shader.h"

class MaterialAnimationClip : public tessel::DataAsset {
public:
    enum class ClipWrapMode { Once = 1, Loop = 2, ClampForever = 4 };
    enum class BlockType {
        Int,
        Vector,
        Color,
        Float,
        Textrue,
        RenderControl
    }; // the last goes into the material itself
    enum class ValueType { Constant, Curve };
    enum class EventType { EnableKeyWoard, ChangeShade };

    // One property over time.
    class PropertyBlock {
    public:
        static PropertyBlock defulat();
        int propertyID() const; // of the name as it was at the first call
        float GetFloatValue(float time) const;
        tessel::Vec4 GetVectorValue(float time) const;
        tessel::Color GetColor(float time) const; // times 1 + intensity, alpha too

        std::string propertyName; // empty: the block does nothing
        tessel::Curve floatCurve;
        float floatValue = 0;
        ValueType floatValueType = ValueType::Curve;
        tessel::Curve vectorCurvex, vectorCurvey, vectorCurvez, vectorCurvew;
        ValueType vectorValueType = ValueType::Curve;
        tessel::Vec4 vectorValue{0};
        tessel::Gradient colorGradient;
        tessel::Color colorValue = tessel::Color::Clear();
        ValueType colorValueType = ValueType::Constant;
        float colorIntensity = 0;
        tessel::Curve colorIntensityCurve;
        ValueType colorIntensityType = ValueType::Constant;
        int intValue = 0;
        tessel::Ref<tessel::Texture> texture;
        BlockType blockType = BlockType::Int;

    private:
        mutable bool HaseGet = false;
        mutable int m_PropertyID = 0;
    };

    struct Event {
        EventType eventType = EventType::EnableKeyWoard;
        std::string stringValue; // the keyword
        tessel::Ref<tessel::Shader> objectValue;
        float time = 0;
    };

    // What happens to the materials with one shader.
    struct MaterialAnimationData {
        bool isNeedUseMaterialInstance() const; // it changes more than property blocks

        std::string shaderName; // "All": to every material
        std::vector<PropertyBlock> propertyBlocks;
        std::vector<Event> eventList;
    };
    using SharedData = tessel::SharedRecord<MaterialAnimationData>; // players keep theirs when it is deleted here

    const std::string& clipName(); // the asset's name as it was at the first call
    std::vector<SharedData>& animationData() { return m_AnimationDatas; }

    // For authoring tools. Those that add make the shader's data when there is none.
    MaterialAnimationData* GetAnimationData(const std::string& shaderName); // the first; none when absent
    MaterialAnimationData& AddMaterialAnimatonData(const std::string& shaderName);
    bool AddPropertyBlock(const std::string& shaderName, PropertyBlock block); // false: the property has one already
    void AddDefualtEvent(const std::string& shaderName);
    bool DeleteAnimationData(const std::string& shaderName);

    float delayTime = 0; // seconds
    ClipWrapMode wrapMode = ClipWrapMode::Once;
    float duration = 1; // seconds, without the delay
    std::vector<SharedData> m_AnimationDatas;

private:
    std::string m_ClipName;
};

class MaterialAnimationContainer : public tessel::DataAsset {
public:
    tessel::SharedList<tessel::Ref<MaterialAnimationClip>> clips;
};

void DescribeMaterialAnimationClips();
