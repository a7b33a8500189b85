// Every component of src/render and src/effects, in scenes and templates on which it really works.
#include "tests/soak/soak_test_base.h"

#include <set>

using namespace tessel;

namespace {

struct Show {
    std::string m_Name;               // of its function in content/soak/lua/soak_effects.lua
    std::string m_Scene;              // that it stands in; each round loads it anew
    std::vector<std::string> m_Drawn; // patterns for the records of one frame
};

// GoogleTest finds this by its name and prints a failing parameter with it.
void PrintTo(const Show& show, std::ostream* out)
{
    *out << show.m_Name;
}

// Each pattern is a regular expression that some record of the frame has to contain. A show
// without patterns is tested only for what it leaves behind. NoComponentIsLeftOut opens all of
// these too.
const Show kShows[] = {
    {"meadow", "meadow", {"DrawGrass_", "Bloom", "Draw Tile"}},
    {"yard",
     "ShadowYard",
     {"_K4V_ShadowmapTex", "WaterDepth", "HistoryAtten", "PlaneShadowCast", "CopyDepth", "ShaodwRender"}},
    {"post_processing",
     "SoakStage",
     {"Ambient Occlusion", "Motion Blur", "TAA History", "Depth Of Field", "Bloom", "Grain", "Uber", "TiltShift"}},
    {"actor", "SoakStage", {"OutLine-EF pass 3", "Draw ghostEntity", "Draw Body.*Matcap-Ghost.*GLOW"}},
    {"blurs", "SoakStage", {"CameraBlur pass 2", "_BlurTex", "BlitLerp"}},
    {"screen_effects",
     "SoakStage",
     {"Dispersion-EF", "RadialBlur", "Tyndall", "_SceneCamera_.*Blit", "Lens.*Uber", "Focus.*_Factor", "LensFlare",
      "K4VLightRangeMask"}},
    {"scene_parts", "SoakStage", {}},
};

class SoakEffects : public Soak {
protected:
    // The scene has to be active before the script puts its templates into it; the extra frame
    // lets them run once before anything is checked.
    void Open(const Show& show)
    {
        LoadScene(show.m_Scene);
        InFrame([&] { Run("require('soak_effects')." + show.m_Name + "()"); });
        Frames(1);
    }
    // Ends in the same bare scene each time, so every census is taken with that one active and not
    // the show's own.
    void Close()
    {
        Run(R"(require("soak").hide_all())");
        LoadScene("SoakNothing");
    }

private:
    void LoadScene(const std::string& name)
    {
        Run("require('soak').load_scene('" + name + "')");
        // The script call need not finish the load at once, so it gets up to 20 frames.
        for (int frame = 0; frame < 20 && Scenes::GetActiveName() != name; ++frame)
            Frames(1);
        ASSERT_EQ(Scenes::GetActiveName(), name);
    }
};

class SoakShow : public SoakEffects, public testing::WithParamInterface<Show> {};

TEST_P(SoakShow, LeavesNothing)
{
    // The pause and the changes of quality in Interrupt come while the effects are still up, so
    // what they build anew has to go with Close as well.
    ExpectNothingStays([this] {
        ASSERT_NO_FATAL_FAILURE(Open(GetParam()));
        ExpectDrawn(GetParam().m_Drawn);
        Interrupt();
        Close();
    });
}
INSTANTIATE_TEST_SUITE_P(, SoakShow, testing::ValuesIn(kShows), [](const auto& c) { return c.param.m_Name; });

// A new component belongs into one of the templates of content/soak.
TEST_F(SoakEffects, NoComponentIsLeftOut)
{
    std::string sources;
    for (const char* folder : {"../src/render", "../src/effects"})
        for (const SourceFile& file : Content::ReadFolder(ContentPath(folder)))
            sources += file.m_Bytes;
    // Names of components that the sources mention as >("Name"), the text searched for below. Each
    // show strikes out those that it has running, and what remains is in no show.
    std::set<std::string> missing;
    for (const auto* type : tessel::Type::All())
        if (type->IsA(TypeOf<Component>()) && sources.find(">(\"" + type->Name() + "\")") != sources.npos)
            missing.insert(type->Name());
    // Were the search to find nothing, the set would be empty and the test would pass without
    // checking a thing; two known names guard against that.
    ASSERT_THAT(missing, testing::IsSupersetOf({"PostProcessing", "FadeComponent"}));

    for (const Show& show : kShows) {
        ASSERT_NO_FATAL_FAILURE(Open(show));
        for (const SceneObject* object : Scenes::All())
            for (const Component* component : object->Components())
                for (const auto* type = tessel::Type::Of(*component); type && component->IsRunning();
                     type = type->Base())
                    missing.erase(type->Name());
        Close();
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

} // namespace
