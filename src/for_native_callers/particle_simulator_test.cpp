/*
 * Runs ParticleSimulator against one packed effect and reads back the clocks, speeds and shader
 * values of its components. The fixture packs and shows the effect; each test then calls Init, on
 * which the later calls depend. The authored speed of 0.5 on the particles and the animator makes
 * it visible whether a scale multiplies that speed or replaces it.
 */
#include "src/for_native_callers/particle_simulator.h"

#include "engine/device/application.h"
#include "src/effects/effects_test_base.h"

using namespace tessel;

namespace {

class ParticleSimulatorTest : public EffectsTest {
protected:
    ParticleSimulatorTest()
    {
        Pack({{"swirl.anim", R"({ "Length": 20 })"},
              {"swirl.controller", R"({ "Clips": [{ "asset": "swirl.anim" }] })"},
              {"fire.prefab", R"({ "name": "Fire", "components": [{ "type": "ParticleRenderer" },
                  { "type": "Particles", "Speed": 0.5, "SubEmitters": [{ "ref": "Sparks", "type": "Particles" }] },
                  { "type": "Animator", "Controller": { "asset": "swirl.controller" }, "Speed": 0.5 },
                  { "type": "ClipPlayer", "DefaultClip": { "asset": "swirl.anim" }, "PlayAutomatically": false }],
                "children": [{ "name": "Sparks", "components": [{ "type": "Particles" }] },
                             { "name": "Off", "active": false, "components": [{ "type": "Particles" }] }] })"}});
        m_Fire = Show("fire");
    }
    // Of the particles, the animator and the clip.
    Vec3 Times()
    {
        // Packed into one vector so that a single comparison covers all three clocks.
        return {m_Fire->Get<Particles>()->GetTime(), m_Fire->Get<Animator>()->GetTime(),
                m_Fire->Get<ClipPlayer>()->Find("swirl")->m_Time};
    }
    float ShaderValueOf(const char* name) { return m_Fire->Get<Renderer>()->Properties().Get(name).To<float>(); }
    float SpeedOf(const char* child) { return At(m_Fire, child)->Get<Particles>()->GetSpeed(); }

    SceneObject* m_Fire;
    ParticleSimulator m_Simulator;
};

TEST_F(ParticleSimulatorTest, ScalesPausesAndRevertsTheWholeEffect)
{
    m_Simulator.Init(m_Fire->GetTransform());
    m_Simulator.Play();
    m_Simulator.SetSimulationSpeedScale(2, 1);
    // A call replaces the scale before it, so the product is 2 × 2 = 4 and not 8. In a quarter
    // second the particles gain 0.25 × 0.5 × 4 = 0.5, the animator and the clip 0.25 × 4 = 1.
    m_Simulator.SetSimulationSpeedScale(2, 2);
    Quarters(1);
    EXPECT_EQ(Times(), Vec3(0.5f, 1, 1));
    EXPECT_EQ(SpeedOf("Sparks"), 4);
    // Inactive at Init, so it was not bound and keeps its own speed.
    EXPECT_EQ(SpeedOf("Off"), 1);

    m_Simulator.Pause();
    Quarters(2);
    EXPECT_EQ(Times(), Vec3(0.5f, 1, 1));
    EXPECT_EQ(ShaderValueOf("_TimeScale"), 0);
    m_Simulator.Resume();
    EXPECT_EQ(ShaderValueOf("_TimeScale"), 4);
    EXPECT_FLOAT_EQ(ShaderValueOf("_TimeScaleStart"), Time::SinceSceneLoad());
    Quarters(1);
    EXPECT_EQ(Times(), Vec3(1, 1, 2)); // the animator begins anew

    m_Simulator.RevertSpeed();
    Quarters(1);
    EXPECT_EQ(Times(), Vec3(1.125f, 1.25f, 2.25f)); // the animator at 1, not as authored
    m_Simulator.Stop();
    Quarters(1);
    EXPECT_EQ(Times(), Vec3(0, 1.25f, 2.25f));
    EXPECT_FALSE(m_Simulator.IsPlaying());
}

TEST_F(ParticleSimulatorTest, ScrubsWithinTheBakedSeconds)
{
    m_Simulator.Init(m_Fire->GetTransform());
    m_Simulator.SimulateParticles(2, true, false);
    m_Simulator.SimulateAni(2);
    // The animator counts at its authored 0.5 here, so two seconds bring it to 1.
    EXPECT_LT(glm::distance(Times(), Vec3(2, 1, 2)), 1e-3f);
    EXPECT_EQ(m_Fire->Get<ClipPlayer>()->Find("swirl")->m_SampledTime, 2);
    // Past the five recorded seconds the animator stays at their end, 5 × 0.5 = 2.5.
    m_Simulator.SimulateAni(9);
    EXPECT_NEAR(Times().y, 2.5f, 1e-3f);
}

TEST_F(ParticleSimulatorTest, APreviewLeavesSubEmittersToTheirParents)
{
    // Play mode is off just while Init binds, which is when sub-emitters are left out; the scaling
    // below runs in play mode again.
    Application::SetPlaying(false);
    m_Simulator.Init(m_Fire->GetTransform());
    Application::SetPlaying(true);
    m_Simulator.SetSimulationSpeedScale(3, 1);
    EXPECT_EQ(SpeedOf("Sparks"), 1);
    EXPECT_EQ(ShaderValueOf("_TimeScale"), 3);
}

TEST_F(ParticleSimulatorTest, TellsWhatItCannotBindAndPoolsNothingTwice)
{
    m_Fire->SetName("Fire");
    // A clip player without a clip, on a child: the complaint names the root all the same.
    At(m_Fire, "Sparks")->Add<ClipPlayer>();
    m_Simulator.Init(m_Fire->GetTransform());
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("Fire特效中的animation组件内容为空"));
    m_Simulator.Init(m_Fire->GetTransform());
    EXPECT_THAT(TakeComplaints(),
                testing::AllOf(testing::HasSubstr(" 重复animator Fire"), testing::HasSubstr(" 重复animation Fire")));
    DestroyNow(m_Fire);
    // The simulator was bound to components that are now destroyed; both calls have to pass over
    // them.
    m_Simulator.Resume();
    m_Simulator.SimulateAni(1);

    m_Simulator.Dispose();
    m_Simulator.Dispose();
    EXPECT_GT(ListPool<Ref<Animator>>::Pop().capacity(), 0u); // a second one would lie on top, without room
}

} // namespace
