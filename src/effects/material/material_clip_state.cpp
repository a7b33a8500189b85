/*
 * Applies a clip to the materials that it fits and takes the changes back. The constructor pairs
 * the data for a shader with the matching material units and warns about values that would not
 * count. Sample then fires the events that are due and writes the blocks, through one
 * MaterialState per unit. That state keeps a handle for what it has changed, and Reset drops the
 * handles and makes the events ready to fire again.
 */
#include "src/effects/material/material_clip_state.h"

#include "engine/core/log.h"

using MaterialClip = MaterialAnimationClip;

namespace {

// None for the kinds that go into no property block.
std::optional<tessel::ShaderValue> BlockValue(const MaterialClip::PropertyBlock& block, float time)
{
    switch (block.blockType) {
    case MaterialClip::BlockType::Int:
        // Whole numbers, like textures, are the same at any time of the clip.
        return block.intValue;
    case MaterialClip::BlockType::Vector:
        return block.GetVectorValue(time);
    case MaterialClip::BlockType::Color:
        return block.GetColor(time);
    case MaterialClip::BlockType::Float:
        return block.GetFloatValue(time);
    case MaterialClip::BlockType::Textrue:
        return block.texture;
    default:
        return std::nullopt;
    }
}

// What a block needs so that the value which its author has given counts; else it writes 0.
const char* MissingType(const MaterialClip::PropertyBlock& block)
{
    using ValueType = MaterialClip::ValueType;
    // One filled component is enough; the others then give 0 without a warning.
    const bool hasVectorCurve = !(block.vectorCurvex.IsEmpty() && block.vectorCurvey.IsEmpty() &&
                                  block.vectorCurvez.IsEmpty() && block.vectorCurvew.IsEmpty());
    switch (block.blockType) {
    case MaterialClip::BlockType::Int:
        // Int is the default kind, so an asset with a floatValue but no blockType would write the
        // whole number 0.
        return block.intValue == 0 && block.floatValue != 0 ? "\"blockType\": 3" : nullptr;
    case MaterialClip::BlockType::Float:
    case MaterialClip::BlockType::RenderControl:
        return block.floatValueType == ValueType::Curve && block.floatCurve.IsEmpty() && block.floatValue != 0
                   ? "\"floatValueType\": 0"
                   : nullptr;
    case MaterialClip::BlockType::Vector:
        return block.vectorValueType == ValueType::Curve && !hasVectorCurve && block.vectorValue != tessel::Vec4(0)
                   ? "\"vectorValueType\": 0"
                   : nullptr;
    // Colours default to Constant, unlike floats and vectors, so gradient keys count for nothing
    // until the type is 1.
    case MaterialClip::BlockType::Color:
        return block.colorValueType == ValueType::Constant && block.colorValue == tessel::Color::Clear() &&
                       !block.colorGradient.GetKeys().empty()
                   ? "\"colorValueType\": 1"
                   : nullptr;
    default:
        return nullptr;
    }
}

} // namespace

void MaterialAnimation::MaterialState::Show(int propertyID, const MaterialWishes::Value& value)
{
    if (!unit.render || unit.materialIndex >= std::ssize(unit.render->GetSharedMaterials())) // it may have fewer now
        return;
    // The handle is taken before the first write and kept, so later samples just overwrite the
    // value; dropping it in ResetState gives the property back.
    if (tessel::Wish& lent = shownValues[propertyID]; !lent)
        lent = MaterialWishes::Borrow(*unit.render, unit.materialIndex, propertyID);
    unit.render->SetProperty(propertyID, value, unit.materialIndex);
}

void MaterialAnimation::MaterialState::SetState(int propertyID, float value)
{
    // A material that lacks the property is left alone. Renew puts the new wish in the place of
    // this state's last one.
    if (unit.render && unit.material && unit.material->Has(propertyID))
        MaterialWishes::Property(*unit.material, propertyID)
            .Renew(renderStates[propertyID], tessel::ShaderValue(value));
}

void MaterialAnimation::MaterialState::ChangeShader(tessel::Shader* shader)
{
    if (unit.material && shader)
        MaterialWishes::Shader(*unit.material).Renew(changedShader, shader);
}

void MaterialAnimation::MaterialState::EnableKeyworkds(const std::string& keyword)
{
    // Each call adds a handle; the event's runState keeps that to one per run.
    if (unit.material)
        keywords.push_back(MaterialWishes::Keyword(*unit.material, keyword).Want(true));
}

void MaterialAnimation::MaterialState::ResetState()
{
    // Dropping the handles is the whole undo, so a second call in a row finds nothing left to do.
    shownValues.clear();
    renderStates.clear();
    changedShader.reset();
    keywords.clear();
}

MaterialAnimation::ClipState::ClipState(MaterialClip& source, const std::vector<MaterialUnit>& units) : m_Clip(&source)
{
    for (const MaterialClip::SharedData& data : source.animationData()) {
        FrameUnit& frame = m_FrameUnits.emplace_back(FrameUnit{data, {}, {}});
        for (const MaterialClip::PropertyBlock& block : data->propertyBlocks)
            if (const char* missing = MissingType(block))
                tessel::Log::Once(tessel::LogKind::Warning, "The clip \"" + source.GetName() + "\" writes 0 to \"" +
                                                                block.propertyName + "\": it lacks " + missing);
        for (const MaterialClip::Event& event : data->eventList)
            frame.runEvents.push_back({event});
        // The name compared is the one stored in the unit, not that of the material's current
        // shader, which an event may have swapped.
        for (const MaterialUnit& unit : units)
            if (unit.render && unit.material && unit.material->GetShader() &&
                (data->shaderName == "All" || data->shaderName == unit.shaderName))
                frame.materialStates.emplace_back(unit);
    }
}

void MaterialAnimation::ClipState::Sample(float time)
{
    for (FrameUnit& frame : m_FrameUnits) {
        // An event fires at the first sample at or past its time: one at 0.5 is not missed when
        // samples fall on 0.4 and 0.6. Events go before the blocks, so the values of the same
        // sample meet the new shader.
        for (RunEvent& event : frame.runEvents)
            if (!event.runState && event.matEvent.time <= time)
                event.runState = frame.Fire(event.matEvent);
        frame.WriteBlocks(time);
    }
}

bool MaterialAnimation::ClipState::FrameUnit::Fire(const MaterialClip::Event& event)
{
    if (event.eventType == MaterialClip::EventType::ChangeShade) {
        if (!event.objectValue)
            return false;
        for (MaterialState& state : materialStates)
            state.ChangeShader(event.objectValue.Get());
    } else if (event.eventType == MaterialClip::EventType::EnableKeyWoard) {
        if (event.stringValue.empty())
            return false;
        for (MaterialState& state : materialStates)
            state.EnableKeyworkds(event.stringValue);
    }
    return true;
}

void MaterialAnimation::ClipState::FrameUnit::WriteBlocks(float time)
{
    for (const MaterialClip::PropertyBlock& block : animationData->propertyBlocks) {
        if (block.propertyName.empty())
            continue;
        // These values go into the material through SetState, the others into the renderer's
        // property block; a kind that has no value is passed over.
        if (block.blockType == MaterialClip::BlockType::RenderControl) {
            const float value = block.GetFloatValue(time);
            for (MaterialState& state : materialStates)
                state.SetState(block.propertyID(), value);
        } else if (const auto value = BlockValue(block, time)) {
            for (MaterialState& state : materialStates)
                state.Show(block.propertyID(), value);
        }
    }
}

void MaterialAnimation::ClipState::Reset()
{
    for (FrameUnit& frame : m_FrameUnits) {
        for (MaterialState& state : frame.materialStates)
            state.ResetState();
        // Without this a replay would take its events for done and not set the keyword or shader
        // again.
        for (RunEvent& event : frame.runEvents)
            event.runState = false;
    }
}
