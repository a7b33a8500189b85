/*
 * Checks the shake through the camera's position after single physics steps. The fixture loads a
 * camera turned by 90 degrees and a shaker with round values and no jitter, then calls Init. Each
 * test shows shakers, advances them with Step and compares the offset in the camera's space. The
 * cases cover the wave, the choice of the strongest, the ways a shake can end, and bad values.
 */
#include "src/effects/scene/camera_shake.h"

#include "src/effects/effects_test_base.h"

using namespace tessel;

namespace {

class CameraShakeTest : public EffectsTest {
protected:
    CameraShakeTest()
    {
        // The turned camera tells its own x axis from the world's, so a missing rotation would
        // show. The curve falls in a straight line from 1 to 0.
        Pack({{"eye.prefab", R"({ "tag": "MainCamera", "components": [{ "type": "Camera" }],
                  "transform": { "LocalPosition": [1, 2, 3], "LocalEuler": [0, 90, 0] } })"},
              {"quake.prefab",
               R"({ "components": [{ "type": "CameraShaker", "m_Delay": 40, "m_Duration": 200, "m_Period": 160,
                  "m_MainIntensity": 2, "m_MainVibAngle": 0, "m_IntenseRandomness": 0, "m_AngleRandomness": 0,
                  "m_DecayCurve": { "Keys": [[0, 1, 0, -1], [1, 0, -1, 0]] } }] })"}});
        // The camera has to exist before Init, which looks for its tag.
        m_Eye = Show("eye")->GetTransform();
        CameraShakeManager::Init();
    }
    // How far the camera is to its own right after one physics step.
    float Step()
    {
        Frame::Call(Component::PhysicsStep);
        return Away().x;
    }
    // Measured from the prefab's position (1, 2, 3), with the camera's rotation undone.
    Vec3 Away() const { return glm::inverse(m_Eye->GetRotation()) * (m_Eye->GetPosition() - Vec3(1, 2, 3)); }
    CameraShaker* Shake(int steps = 0)
    {
        Engine::RunFrame(0); // starts the driver
        // Showing the prefab enables the shaker, and that puts it on the driver's list.
        auto* shaker = Show("quake")->Get<CameraShaker>();
        while (steps-- > 0)
            Step();
        return shaker;
    }

    Transform* m_Eye;
};

TEST_F(CameraShakeTest, FollowsTheTriangleWaveOnEveryOtherStepAndLeavesTheCameraWhereItWas)
{
    // Turned after Init, which shows that the driver reads the rotation in each step.
    m_Eye->SetEuler({0, 30, 0}); // a script has turned it meanwhile
    Shake();
    // 2 x wave x decay at 20, 60, 100, 140 and 180 ms.
    for (float expected : {0.f, 0.f, 0.9f, 0.f, 0.7f, 0.f, -0.5f, 0.f, -0.3f, 0.f, 0.1f, 0.f, 0.f, 0.f})
        EXPECT_NEAR(Step(), expected, 1e-4f);
    EXPECT_LT(glm::length(Away()), 1e-5f);
    EXPECT_NEAR(m_Eye->GetEuler().y, 30, 1e-4f);
    EXPECT_TRUE(CameraShakeManager::shakers.empty());
}

TEST_F(CameraShakeTest, OnlyTheStrongestMovesTheCameraAndItsJitterLiesAcross)
{
    Shake();
    CameraShaker* strong = Shake();
    strong->m_MainIntensity = -4;
    Step();
    Step();
    // After three steps the timer stands at 60, 20 past the delay: -4 x 0.5 x 0.9 = -1.8. The
    // weaker shaker would give 0.9, and a sum of both -0.9.
    EXPECT_NEAR(Step(), -1.8f, 1e-4f);

    strong->m_IntenseRandomness = 0.5f;
    float least = 0, most = 0;
    // Of a hundred draws both sides should get some beyond 0.2: one draw misses a given side with
    // a chance of 0.7, all hundred practically never.
    for (int i = 0; i < 100; ++i) {
        const Vec3 jitter = strong->EmitRandomVib();
        EXPECT_NEAR(jitter.x, 0, 1e-5f);
        least = std::min(least, jitter.y);
        most = std::max(most, jitter.y);
    }
    EXPECT_THAT((std::vector{-least, most}), testing::Each(testing::AllOf(testing::Gt(0.2f), testing::Le(0.5f))));
}

TEST_F(CameraShakeTest, TheOffsetComesOffHoweverAShakeEnds)
{
    // The order matters: the bare Dispose stands last, because no shaker would be listed after it.
    const std::vector<std::function<void(CameraShaker*)>> ends{[](CameraShaker* shaker) { shaker->SetEnabled(false); },
                                                               [](CameraShaker* shaker) {
                                                                   shaker->timer = 1000; // ended, so it stays listed
                                                                   DestroyNow(shaker);
                                                               },
                                                               [](CameraShaker*) {
                                                                   CameraShakeManager::Dispose();
                                                                   // The old driver is destroyed only after this Init,
                                                                   // and must leave the new one's state alone.
                                                                   CameraShakeManager::Init(); // in the same frame
                                                               },
                                                               [](CameraShaker*) { CameraShakeManager::Init(); },
                                                               [](CameraShaker*) { CameraShakeManager::Dispose(); }};
    for (const auto& end : ends) {
        CameraShaker* shaker = Shake(3);
        ASSERT_NEAR(Away().x, 0.9f, 1e-4f);
        end(shaker);
        Engine::RunFrame(0);
        // This step gives a replaced but living driver its chance to take the offset off.
        EXPECT_NEAR(Step(), 0, 1e-5f);
    }
    EXPECT_FALSE(CameraShakeManager::Inited);
}

TEST_F(CameraShakeTest, BadValuesShakeNothing)
{
    // Each shaker gets one bad value before its OnStart looks at it.
    Shake()->m_Period = 0;
    Shake()->m_Duration = 0;
    Shake()->m_DecayCurve = {};
    Shake()->m_MainIntensity = NAN;
    // Fourteen steps of 20 ms reach 280, past the end at 240, so the whole run is covered.
    for (int i = 0; i < 14; ++i)
        EXPECT_EQ(Step(), 0);
    // Three lines for four shakers: OnStart does not check the intensity, and PutOn turns the NaN
    // offset into zero.
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("(CameraShaker on [^\n]*m_DecayCurve[^\n]*\n){3}"));
    Shake(3);
    // The camera goes while an offset lies on it, and the driver has to run on without a target.
    DestroyNow(m_Eye->GetOwner());
    Frames(30);
    CameraShakeManager::Init();
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("MainCamera"));
}

} // namespace
