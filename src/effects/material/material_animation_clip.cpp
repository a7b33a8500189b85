/*
 * Evaluates timed material properties and keeps them in records, each with the blocks and events
 * for one shader name. A player asks a block for its value at a time from 0 to 1, and the block
 * answers from its fixed value or its curve. The authoring methods look a record up through
 * GetAnimationData first, so adding twice for a shader reaches the same record. The function at
 * the end gives the types and fields the names that assets and scripts use.
 */
#include "src/effects/material/material_animation_clip.h"

#include <algorithm>

using tessel::Color, tessel::Describe, tessel::Vec4;
using Block = MaterialAnimationClip::PropertyBlock;
using Data = MaterialAnimationClip::MaterialAnimationData;

Block Block::defulat()
{
    Block block;
    block.blockType = BlockType::Color;
    block.propertyName = "_DefualtName";
    return block;
}

int Block::propertyID() const
{
    // The exchange returns false the first time and sets the flag, so the lookup runs once. A name
    // changed later is not seen, and a copy of the block carries the stored id along.
    if (!std::exchange(HaseGet, true))
        m_PropertyID = tessel::Shader::PropertyId(propertyName);
    return m_PropertyID;
}

float Block::GetFloatValue(float time) const
{
    // The type defaults to Curve, so a block with floatValue 7 and no curve gives 0, not 7.
    return floatValueType == ValueType::Constant ? floatValue : floatCurve.At(time);
}

Vec4 Block::GetVectorValue(float time) const
{
    if (vectorValueType == ValueType::Constant)
        return vectorValue;
    // A component without a curve gives 0: a lone key of 5 in vectorCurvey makes (0, 5, 0, 0).
    return {vectorCurvex.At(time), vectorCurvey.At(time), vectorCurvez.At(time), vectorCurvew.At(time)};
}

Color Block::GetColor(float time) const
{
    const Color base = colorValueType == ValueType::Constant ? colorValue : colorGradient.At(time);
    // Intensity 0 keeps the base colour. A base of (0.25, 0.5, 0, 1) with intensity 1 has factor 2
    // and gives (0.5, 1, 0, 2).
    const float factor =
        1 + (colorIntensityType == ValueType::Constant ? colorIntensity : colorIntensityCurve.At(time));
    return {base.r * factor, base.g * factor, base.b * factor, base.a * factor};
}

bool Data::isNeedUseMaterialInstance() const
{
    // Events switch keywords or the shader, and RenderControl blocks write to the material, so one
    // of either is enough.
    return !eventList.empty() ||
           std::ranges::find(propertyBlocks, BlockType::RenderControl, &Block::blockType) != propertyBlocks.end();
}

const std::string& MaterialAnimationClip::clipName()
{
    if (m_ClipName.empty())
        m_ClipName = GetName();
    return m_ClipName;
}

Data* MaterialAnimationClip::GetAnimationData(const std::string& shaderName)
{
    for (const SharedData& data : m_AnimationDatas)
        if (data->shaderName == shaderName)
            return &*data;
    return nullptr;
}

Data& MaterialAnimationClip::AddMaterialAnimatonData(const std::string& shaderName)
{
    if (Data* known = GetAnimationData(shaderName))
        return *known;
    return *m_AnimationDatas.emplace_back(Data{shaderName, {}, {}});
}

bool MaterialAnimationClip::AddPropertyBlock(const std::string& shaderName, Block block)
{
    // A refused block leaves no empty record behind, since a record made here has no blocks to
    // clash with.
    auto& blocks = AddMaterialAnimatonData(shaderName).propertyBlocks;
    if (std::ranges::find(blocks, block.propertyName, &Block::propertyName) != blocks.end())
        return false;
    blocks.push_back(std::move(block));
    return true;
}

void MaterialAnimationClip::AddDefualtEvent(const std::string& shaderName)
{
    // The new event has an empty keyword and does nothing when fired, yet it already makes
    // isNeedUseMaterialInstance true.
    AddMaterialAnimatonData(shaderName).eventList.emplace_back();
}

bool MaterialAnimationClip::DeleteAnimationData(const std::string& shaderName)
{
    // An absent name gives null, which matches no record, so the answer is false. Comparing
    // addresses removes the first record of that name and leaves a second one in place.
    const Data* found = GetAnimationData(shaderName);
    return std::erase_if(m_AnimationDatas, [found](const SharedData& data) { return &*data == found; }) > 0;
}

void DescribeMaterialAnimationClips()
{
    using Clip = MaterialAnimationClip;
    Describe<Clip::ClipWrapMode>("MaterialAnimationClip.ClipWrapMode")
        .Constant("Once", Clip::ClipWrapMode::Once)
        .Constant("Loop", Clip::ClipWrapMode::Loop)
        .Constant("ClampForever", Clip::ClipWrapMode::ClampForever);
    // Assets may give these values as numbers, such as blockType 5 for RenderControl, so
    // reordering the enumerators changes what such assets mean.
    Describe<Clip::BlockType>("MaterialAnimationClip.BlockType")
        .Constant("Int", Clip::BlockType::Int)
        .Constant("Vector", Clip::BlockType::Vector)
        .Constant("Color", Clip::BlockType::Color)
        .Constant("Float", Clip::BlockType::Float)
        .Constant("Textrue", Clip::BlockType::Textrue)
        .Constant("RenderControl", Clip::BlockType::RenderControl);
    Describe<Clip::ValueType>("MaterialAnimationClip.ValueType")
        .Constant("Constant", Clip::ValueType::Constant)
        .Constant("Curve", Clip::ValueType::Curve);
    Describe<Clip::EventType>("MaterialAnimationClip.EventType")
        .Constant("EnableKeyWoard", Clip::EventType::EnableKeyWoard)
        .Constant("ChangeShade", Clip::EventType::ChangeShade);
    Describe<Clip, tessel::DataAsset>("MaterialAnimationClip")
        .Data("delayTime", &Clip::delayTime)
        .Data("wrapMode", &Clip::wrapMode)
        .Data("duration", &Clip::duration)
        .Data("m_AnimationDatas", &Clip::m_AnimationDatas);
    Describe<Data>("MaterialAnimationClip.MaterialAnimationData")
        .Data("shaderName", &Data::shaderName)
        .Data("propertyBlocks", &Data::propertyBlocks)
        .Data("eventList", &Data::eventList);
    // A field that an asset leaves out keeps the default of its member. The cached id is not
    // described, so a loaded block looks up its own at first use.
    Describe<Block>("MaterialAnimationClip.PropertyBlock")
        .Data("propertyName", &Block::propertyName)
        .Data("floatCurve", &Block::floatCurve)
        .Data("floatValue", &Block::floatValue)
        .Data("floatValueType", &Block::floatValueType)
        .Data("vectorCurvex", &Block::vectorCurvex)
        .Data("vectorCurvey", &Block::vectorCurvey)
        .Data("vectorCurvez", &Block::vectorCurvez)
        .Data("vectorCurvew", &Block::vectorCurvew)
        .Data("vectorValueType", &Block::vectorValueType)
        .Data("vectorValue", &Block::vectorValue)
        .Data("colorGradient", &Block::colorGradient)
        .Data("colorValue", &Block::colorValue)
        .Data("colorValueType", &Block::colorValueType)
        .Data("colorIntensity", &Block::colorIntensity)
        .Data("colorIntensityCurve", &Block::colorIntensityCurve)
        .Data("colorIntensityType", &Block::colorIntensityType)
        .Data("intValue", &Block::intValue)
        .Data("texture", &Block::texture)
        .Data("blockType", &Block::blockType);
    Describe<Clip::Event>("MaterialAnimationClip.Event")
        .Data("eventType", &Clip::Event::eventType)
        .Data("stringValue", &Clip::Event::stringValue)
        .Data("objectValue", &Clip::Event::objectValue)
        .Data("time", &Clip::Event::time);
    tessel::DescribeSharedList<tessel::Ref<Clip>>("MaterialAnimationClipList");
    Describe<MaterialAnimationContainer, tessel::DataAsset>("MaterialAnimationContainer")
        .New<>()
        .Data("clips", &MaterialAnimationContainer::clips);
}
