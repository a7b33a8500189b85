#include "src/effects/material/material_clip_state.h"

using Clip = MaterialAnimationClip;

namespace {

// None for the kinds that go into no property block.
std::optional<tessel::ShaderValue> BlockValue(const Clip::PropertyBlock& block, float time)
{
    switch (block.blockType) {
    case Clip::BlockType::Int:
        return block.intValue;
    case Clip::BlockType::Vector:
        return block.GetVectorValue(time);
    case Clip::BlockType::Color:
        return block.GetColor(time);
    case Clip::BlockType::Float:
        return block.GetFloatValue(time);
    case Clip::BlockType::Textrue:
        return block.texture;
    default:
        return std::nullopt;
    }
}

} // namespace

void MaterialAnimation::MaterialUnit::ApplyPropertyBlock() const
{
    if (render && materialIndex < std::ssize(render->GetSharedMaterials())) // it may have been given fewer since
        render->SetProperties(propertyBlock, materialIndex);
}

MaterialAnimation::MaterialState::MaterialState(std::shared_ptr<MaterialUnit> driven,
                                                const Clip::MaterialAnimationData& data)
    : unit(std::move(driven))
{
    for (const Clip::PropertyBlock& block : data.propertyBlocks)
        if (block.blockType == Clip::BlockType::RenderControl && unit->material->Has(block.propertyID()))
            renderStates.push_back({block.propertyID(), unit->material->Get(block.propertyID()).To<float>()});
}

void MaterialAnimation::MaterialState::SetState(int propertyID, float value) const
{
    if (unit->render && unit->material && unit->material->Has(propertyID))
        unit->material->Set(propertyID, value);
}

void MaterialAnimation::MaterialState::ChangeShader(tessel::Shader* shader)
{
    if (!unit->material || !shader || shader == unit->material->GetShader())
        return;
    if (unit->swappedShader != unit->material->GetShader())
        unit->originalShader = unit->material->GetShader();
    unit->material->SetShader(shader);
    unit->swappedShader = shader;
    changedShader = true;
}

void MaterialAnimation::MaterialState::EnableKeyworkds(const std::string& keyword)
{
    if (unit->material && !unit->material->HasKeyword(keyword)) {
        unit->material->SetKeyword(keyword, true);
        keywords.push_back(keyword);
    }
}

void MaterialAnimation::MaterialState::ResetState()
{
    tessel::Material* material = unit->material.Get();
    if (!material)
        return;
    if (std::exchange(changedShader, false) && std::exchange(unit->swappedShader, nullptr) == material->GetShader() &&
        unit->originalShader)
        material->SetShader(unit->originalShader.Get());
    for (const std::string& keyword : std::exchange(keywords, {}))
        material->SetKeyword(keyword, false);
    for (const RenderState& state : renderStates)
        material->Set(state.propertyID, state.value);
}

MaterialAnimation::ClipState::ClipState(Clip& source, const std::vector<std::shared_ptr<MaterialUnit>>& units)
    : m_Clip(&source)
{
    for (const Clip::SharedData& data : source.animationData()) {
        FrameUnit& frame = m_FrameUnits.emplace_back(FrameUnit{data, {}, {}});
        for (const Clip::Event& event : data->eventList)
            frame.runEvents.push_back({event});
        for (const auto& unit : units)
            if (unit->render && unit->material && unit->material->GetShader() &&
                (data->shaderName == "All" || data->shaderName == unit->shaderName))
                frame.materialStates.emplace_back(unit, *data);
    }
}

void MaterialAnimation::ClipState::Sample(float time)
{
    for (FrameUnit& frame : m_FrameUnits) {
        for (RunEvent& event : frame.runEvents)
            if (!event.runState && event.matEvent.time <= time)
                event.runState = frame.Fire(event.matEvent);
        frame.WriteBlocks(time);
    }
}

bool MaterialAnimation::ClipState::FrameUnit::Fire(const Clip::Event& event)
{
    if (event.eventType == Clip::EventType::ChangeShade) {
        if (!event.objectValue)
            return false;
        for (MaterialState& state : materialStates)
            state.ChangeShader(event.objectValue.Get());
    } else if (event.eventType == Clip::EventType::EnableKeyWoard) {
        if (event.stringValue.empty())
            return false;
        for (MaterialState& state : materialStates)
            state.EnableKeyworkds(event.stringValue);
    }
    return true;
}

void MaterialAnimation::ClipState::FrameUnit::WriteBlocks(float time)
{
    bool written = false;
    for (const Clip::PropertyBlock& block : animationData->propertyBlocks) {
        if (block.propertyName.empty())
            continue;
        if (block.blockType == Clip::BlockType::RenderControl) {
            const float value = block.GetFloatValue(time);
            for (const MaterialState& state : materialStates)
                state.SetState(block.propertyID(), value);
        } else if (const auto value = BlockValue(block, time)) {
            const tessel::PropertyName name = block.propertyID();
            for (const MaterialState& state : materialStates)
                state.Unit().propertyBlock.Set(name, *value);
            written = true;
        }
    }
    if (written) // once for all values: nobody can look in between
        for (const MaterialState& state : materialStates)
            state.Unit().ApplyPropertyBlock();
}

void MaterialAnimation::ClipState::Reset()
{
    for (FrameUnit& frame : m_FrameUnits) {
        for (MaterialState& state : frame.materialStates)
            state.ResetState();
        for (RunEvent& event : frame.runEvents)
            event.runState = false;
    }
}
