// Players of clips, animators, particles and timelines, as templates make them.
#include "engine/animation/animator.h"
#include "engine/animation/particles.h"
#include "engine/animation/register.h"
#include "engine/animation/timeline.h"
#include "engine/assets/register.h"
#include "engine/scene/scene_test_base.h"

namespace tessel {

namespace {

// Writes what clip events and the animator call into the shared trace. Vanish destroys its own
// object in the midst of such a call.
struct Dancer : Component, IAnimatorListener {
    void Beat() { SceneTest::s_Trace += "beat "; }
    void Vanish() { DestroyNow(GetOwner()); }
    void OnAnimatorMove() override { SceneTest::s_Trace += "move "; }
    void OnAnimatorIk(int layer) override { SceneTest::s_Trace += "ik" + std::to_string(layer) + " "; }
};

// Its behaviours trace their name with a plus when they begin and a minus when they end. The one
// named "stop" stops its timeline from inside OnPlay, while the timeline is still at work on that
// frame.
struct TracingClip : TimelineClip {
    struct Behaviour : TimelineBehaviour {
        void OnPlay() override
        {
            SceneTest::s_Trace += m_Name + "+ ";
            if (m_Name == "stop")
                m_Timeline->Stop();
        }
        void OnPause() override { SceneTest::s_Trace += m_Name + "- "; }
        std::string m_Name;
        Timeline* m_Timeline = nullptr;
    };
    explicit TracingClip(const char* name) { SetName(name); }
    std::unique_ptr<TimelineBehaviour> Create(Timeline& timeline, SceneObject*) override
    {
        auto behaviour = std::make_unique<Behaviour>();
        behaviour->m_Name = GetName();
        behaviour->m_Timeline = &timeline;
        return behaviour;
    }
};

// Its mixer copies what it sees into the track, where a test can still read it after the frame.
struct WeighingTrack : TimelineTrack {
    struct Mixer : TimelineBehaviour {
        void PrepareFrame() override
        {
            // Cleared first, so that the list holds the weights of the last frame alone, one for
            // each input in order.
            m_Track->m_Weights.clear();
            for (int i = 0; i < InputCount(); ++i)
                m_Track->m_Weights.push_back(InputWeight(i));
        }
        void ProcessFrame(Object* bound) override { m_Track->m_Bound = bound; }
        WeighingTrack* m_Track = nullptr;
    };
    std::unique_ptr<TimelineBehaviour> CreateMixer(Timeline&, int) override
    {
        auto mixer = std::make_unique<Mixer>();
        mixer->m_Track = this;
        return mixer;
    }
    std::vector<float> m_Weights;
    Object* m_Bound = nullptr;
};

} // namespace

// Gives each test an object with a Dancer and a track to fill. The helpers add the component under
// test to that same object.
class MotionTest : public SceneTest {
protected:
    MotionTest()
    {
        RegisterAssets();
        RegisterAnimation();
        // Clip events look up operations by their described names, so without this neither Beat
        // nor Vanish would be found.
        Describe<Dancer, Component>("Dancer").Method("Beat", &Dancer::Beat).Method("Vanish", &Dancer::Vanish);
        m_Object->Add<Dancer>();
    }
    static Clip* MakeClip(const char* name, float length, std::vector<ClipEvent> events = {})
    {
        auto* clip = new Clip;
        clip->SetName(name);
        clip->SetLength(length);
        clip->SetEvents(events);
        return clip;
    }
    Animator* AddAnimator(Clip* clip)
    {
        auto* controller = new Controller;
        controller->SetClips({clip});
        // The reason why the traces below say "ik2".
        controller->SetIkLayers({2});
        auto* animator = m_Object->Add<Animator>();
        animator->SetController(controller);
        return animator;
    }
    Timeline* AddTimeline(std::vector<TimelineTrack::Placed> clips)
    {
        m_Track->SetClips(clips);
        auto* timeline = m_Object->Add<Timeline>();
        // Binds the track to the object, which is what the mixer gets as `bound`.
        timeline->SetTracks({{m_Track, m_Object}});
        timeline->Play();
        return timeline;
    }
    static void Quarters(int count)
    {
        // A quarter is exact in binary, so the tests can compare most times with EXPECT_EQ.
        for (int i = 0; i < count; ++i)
            Engine::RunFrame(0.25f);
    }

    SceneObject* m_Object = new SceneObject;
    WeighingTrack* m_Track = new WeighingTrack;
};

TEST_F(MotionTest, RemovingAClipLeavesTheOthersPlayingUnderTheirNames)
{
    auto* player = m_Object->Add<ClipPlayer>();
    Clip *walk = MakeClip("walk", 2), *run = MakeClip("run", 2);
    player->AddClip(walk, "slow");
    player->AddClip(run);
    // The same clip under the same name again makes no further state: "slow" and "run" are the
    // two.
    player->AddClip(run);
    EXPECT_EQ(player->States().size(), 2u);
    player->Play("slow");
    Quarters(1);
    // The state of "slow" must keep its time through this: 0.25 before and 0.25 after make the 0.5
    // below.
    player->RemoveClip(run);
    EXPECT_FALSE(player->Play("run"));
    Quarters(1);
    ClipState* slow = player->Find("slow");
    EXPECT_EQ(slow->m_Time, 0.5f);

    slow->m_Speed = -3; // backwards, to the beginning and no further
    // At speed -3 a quarter asks for 0.75 back from 0.5, so the time is held at 0 and the state is
    // enabled no more.
    Quarters(1);
    EXPECT_EQ(slow->m_Time, 0);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(MotionTest, AnAnimatorTellsItsListenersAndSurvivesAnEventThatEndsIt)
{
    // At speed 2 each frame covers half a second of the clip. The first one passes the Beat at
    // 0.4, the second none, and the third comes to Vanish at 1.1. The object is gone then, so
    // neither the Beat at 1.2 nor a move or ik call may follow.
    AddAnimator(MakeClip("idle", 2, {{0.4f, "Beat"}, {1.1f, "Vanish"}, {1.2f, "Beat"}}))->SetSpeed(2);
    Quarters(2);
    EXPECT_EQ(TakeTrace(), "beat move ik2 move ik2 ");
    Quarters(2);
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_TRUE(m_Errors.empty());
}

TEST_F(MotionTest, AnAnimatorShowsWhatItRecordedOfItsLastSteps)
{
    Animator* animator = AddAnimator(MakeClip("idle", 10));
    animator->SetSpeed(2);
    animator->StartRecording(4);
    Quarters(6);
    // Six frames make 1.5 seconds, of which the last four are kept, from 0.5 on.
    EXPECT_EQ(animator->GetRecorderStart(), 0.5f);
    animator->StartPlayback();
    TakeTrace();
    // Moments count the recorder's seconds, while the clip ran twice as fast: 0.875 lies between
    // two frames and gives 1.75. Moments outside the record are held at its ends, so 0 gives the
    // clip time at 0.5 and 9 the one at 1.5.
    for (auto [moment, time] : {std::pair{0.875f, 1.75f}, {0.f, 1.f}, {9.f, 3.f}, {1.f, 2.f}}) {
        animator->SetPlaybackTime(moment);
        Quarters(1);
        EXPECT_EQ(animator->GetTime(), time) << moment;
    }
    // Frames shown from the record call no listeners.
    EXPECT_EQ(TakeTrace(), "");
    animator->StopPlayback();
    Quarters(1);
    // Goes on from the moment shown last, clip time 2, and not from the 3 where the recording
    // ended.
    EXPECT_EQ(animator->GetTime(), 2.5f);
}

TEST_F(MotionTest, ParticlesEndWhenTheLastOneHasLivedItsTime)
{
    auto* system = m_Object->Add<Particles>();
    system->SetLoop(false);
    system->SetDuration(1);
    system->SetLifetime(1);
    system->SetSpeed(2);
    // Half a second of its own time at speed 2. The pause then holds it there for five frames.
    Quarters(1);
    system->Pause();
    Quarters(5);
    EXPECT_EQ(system->GetTime(), 0.5f);
    system->Play();
    // The first of these frames brings the time to the duration of 1, the second takes half of the
    // last particle's life. It still plays until the third frame uses up the other half.
    Quarters(2);
    EXPECT_TRUE(system->IsPlaying());
    Quarters(1);
    EXPECT_TRUE(system->IsStopped());

    system->Simulate(0.11f);
    EXPECT_FLOAT_EQ(system->GetTime(), 0.1f); // whole steps
    // Without a restart and without whole steps, the 0.11 is added in full to the 0.1.
    system->Simulate(0.11f, false, false, false);
    EXPECT_FLOAT_EQ(system->GetTime(), 0.21f);
    EXPECT_TRUE(system->IsPaused());
    // Stopping alone leaves the particles their remaining life; only the clearing stop below ends
    // it.
    system->Stop();
    EXPECT_TRUE(system->HasParticles());
    system->Stop(false, true);
    EXPECT_FALSE(system->HasParticles());
}

TEST_F(MotionTest, TheWeightsOfCrossingClipsAddUpToOne)
{
    Timeline* timeline = AddTimeline({{new TracingClip("b"), 0.5, 2, 0, 0.5}, {new TracingClip("a"), 0, 1.5}});
    // In the order the clips were given, so b comes first. They cross from 0.5 to 1.5, and at 0.75
    // a quarter of that way is done: 0.25 and 0.75. The last row is at 2.25, half way through b's
    // fading out, where no other clip makes up the rest.
    const std::vector<std::vector<float>> expected{{0, 1}, {0, 1}, {0.25f, 0.75f}, {0.5f, 0.5f}, {0.75f, 0.25f},
                                                   {1, 0}, {1, 0}, {1, 0},         {0.5f, 0}};
    for (const auto& weights : expected) {
        Quarters(1);
        EXPECT_EQ(m_Track->m_Weights, weights) << timeline->GetTime();
    }
    EXPECT_EQ(m_Track->m_Bound, m_Object);
    // The tenth frame reaches 2.5, the end of b and so of the timeline.
    Quarters(1);
    EXPECT_EQ(TakeTrace(), "a+ b+ a- b- ");
    EXPECT_FALSE(timeline->IsPlaying());
}

TEST_F(MotionTest, AClipEndsBeforeItsSuccessorBeginsAndMayStopItsTimeline)
{
    Timeline* timeline = AddTimeline({{new TracingClip("b"), 0.5, 0.5},
                                      {new TracingClip("a"), 0, 0.5},
                                      {new TracingClip("stop"), 1, 1},
                                      {new TracingClip("never"), 1, 1}});
    // At 0.5 a ends and b begins in the same frame, and the trace must show the end first.
    Quarters(2);
    timeline->Pause();
    Quarters(4);
    EXPECT_EQ(TakeTrace(), "a+ a- b+ b- ");
    // Playing on begins b again, as the pause had ended it. At 1 b ends and "stop" begins and
    // stops the timeline, so "never", which is due at the same time but stands behind it, must not
    // begin. The third frame finds the timeline stopped at 0.
    timeline->Play();
    Quarters(3);
    EXPECT_EQ(TakeTrace(), "b+ b- stop+ stop- ");
    EXPECT_EQ(timeline->GetTime(), 0);
}

} // namespace tessel
