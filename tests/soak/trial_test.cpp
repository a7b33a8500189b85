// Effects, looks, clips, scenes and quality levels begin and end in random order on one camera and one actor, which are
// afterwards as they were. Each round has another seed; content/soak/lua/soak_trial.lua has the steps.
#include "engine/data/text.h"
#include "engine/render/lightmaps.h"
#include "engine/render/renderer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "src/effects/scene/camera_shake.h"
#include "src/effects/screen/scene_camera_activer.h"
#include "src/render/quality/lod_manager.h"
#include "tests/soak/soak_test_base.h"

using namespace tessel;

namespace {

// Each step runs in a frame of its own.
constexpr int kSteps = 40;

// Writes a value so that two snapshots can be compared as text. An object stands as its name
// alone, so a reference does not pull the fields of another object into the facts.
std::string TextOf(const Value& value)
{
    if (const auto* object = value.As<Ref<Object>>())
        return *object ? (*object)->GetName() : "none";
    if (const auto* record = value.As<Record>(); record && record->m_Type == TypeOf<PropertyBlock>()) {
        std::string text;
        for (const auto& [name, shown] : static_cast<const PropertyBlock*>(record->m_Data.get())->Entries())
            text += name.Text() + "=" + shown.ToText() + " ";
        return text;
    }
    // Rounding to thousandths hides what adding and subtracting floats leaves over. Adding 0.0f
    // turns a negative zero into zero: -0.0002 becomes -0.2, rounds to -0 and is written like a
    // plain 0.
    if (const auto* at = value.As<Record>(); at && at->m_Type == TypeOf<Vec3>()) // shakes add to a place and subtract
        return Json::Write(Value::From(glm::round(value.To<Vec3>() * 1000.0f) + 0.0f));
    return Json::Write(value);
}

// Each stored field of an object, in a line of its own, so that a difference names itself.
void AddFields(std::string& facts, const std::string& where, Object& object)
{
    const Type* type = Type::Of(object);
    if (!type)
        return;
    type->EachData([&](const Field& field) {
        if (field.m_Name != "ForceIntoTexture") // a camera that was once forced into a texture stays so
            facts += where + type->Name() + "." + field.m_Name + " " + TextOf(field.Get(&object)) + "\n";
    });
}

// Writes an object, its components and then its children, depth first and in their order, so a
// component or child that was added, lost or moved changes the text too.
void AddTree(std::string& facts, SceneObject& root)
{
    const std::string name = root.GetName() + ": ";
    facts += name + Format("layer {0}, {1}\n", root.GetLayer(), root.GetActive() ? "on" : "off");
    for (Component* component : root.Components()) {
        AddFields(facts, name, *component);
        if (const auto* renderer = dynamic_cast<const Renderer*>(component))
            for (int slot = 0; slot < std::ssize(renderer->GetSharedMaterials()); ++slot) {
                // The shared material is written with its own values and keywords, and beside it
                // the properties that the renderer sets for this slot, since an effect can change
                // a look in either place.
                Material& material = *renderer->GetSharedMaterials()[slot];
                AddFields(facts, name, material);
                facts += name + TextOf(Value::From(material.GetValues())) +
                         testing::PrintToString(material.GetKeywords()) +
                         TextOf(Value::From(renderer->Properties(slot))) + "\n";
            }
    }
    for (int i = 0; i < root.GetTransform()->ChildCount(); ++i)
        AddTree(facts, *root.GetTransform()->Child(i)->GetOwner());
}

class SoakTrial : public Soak {
protected:
    // A snapshot as one string: both trees first, then the state that belongs to neither of them.
    // The scene with the main camera and TrialActor must be loaded.
    static std::string Facts()
    {
        std::string facts;
        AddTree(facts, *Camera::Main()->GetOwner());
        AddTree(facts, *Find("TrialActor"));
        for (const std::string& keyword : Shader::GetKeywords())
            facts += "keyword " + keyword + "\n";
        // Null and the white texture both count as unset. Only the name of a set texture is
        // written, so other global values, or one texture in place of another, make no difference
        // here.
        for (const auto& [name, value] : Shader::GetGlobals().Entries())
            if (auto* texture = value.To<Texture*>(); texture && texture != Texture::White())
                facts += "global " + name.Text() + "\n";
        return facts + Format("fog {0}, lightmaps {1}, time {2}, shakes {3}, splits {4}, hearers {5}\n",
                              int(Lightmaps::GetFog()), Lightmaps::GetAll().size(), Time::GetScale(),
                              CameraShakeManager::shakers.size(), SceneCameraActiver::ActiveCount,
                              Camera::s_BeforeCull.Count() + Camera::s_AfterRender.Count());
    }
};

TEST_F(SoakTrial, LeavesCameraAndActorAsTheyWere)
{
    Run("require('soak').load_scene('SoakStage')"); // shaders and managers that stay are made once
    Frames(3);
    // Shows each effect of the trial and the outline once before the first census, so that what
    // they make on first use is not counted as growth.
    Run(R"(local soak, trial = require "soak", require "soak_trial"
           for _, name in ipairs(trial.effects) do soak.show(name) end
           soak.show("Actor"):Get("FadeComponent").isEnableOutLine = true)");
    Frames(3);
    // Lives outside the rounds and is captured by reference. The trace is written before the
    // increment, so a failure under "seed 5" is repeated with begin(5).
    int seed = 1;
    ExpectNothingStays([&] {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Run("require('soak').load_scene('SoakStage')");
        Frames(3);
        Run("require('soak_trial').begin(" + std::to_string(seed++) + ")");
        Frames(3);
        // Taken after begin and three frames, so what begin itself sets up belongs to the expected
        // state.
        const std::string before = Facts();
        for (int step = 0; step < kSteps; ++step)
            InFrame([] { Run("require('soak_trial').step()"); });
        Run("require('soak_trial').finish()");
        // The steps can leave any quality level. A fixed one keeps the second snapshot from
        // depending on where the seed happened to stop.
        LODManager::Instance()->SetLODLevel(0);
        Frames(20);
        EXPECT_EQ(Facts(), before);
        // Only after the comparison, because Facts needs the camera and the actor of the stage.
        Run("require('soak').hide_all() require('soak').load_scene('SoakNothing')");
        Frames(3);
    });
}

} // namespace
