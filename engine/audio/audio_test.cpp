/*
 * Tests cue playbacks against frames of chosen length, reading their time, volume and status after
 * each step. The tests cover when changed settings arrive, how fades and pauses count, and what
 * ends a playback from outside the player. They share a fixture with one sheet and one player.
 */
#include "engine/audio/cue_player.h"
#include "engine/audio/cue_sheet.h"
#include "engine/audio/media.h"
#include "engine/scene/scene_test_base.h"

namespace tessel {
namespace {

// The player holds the sheet weakly, so m_Sheet is what keeps the 2500 ms cue available.
class CuePlayerTest : public SceneTest {
protected:
    CuePlayerTest() { m_Player.SetCue(m_Sheet, "song"); }

    std::shared_ptr<CueSheet> m_Sheet = std::make_shared<CueSheet>(std::vector<CueInfo>{{"song", 2500, {}}});
    CuePlayer m_Player;
};

TEST_F(CuePlayerTest, ChangesReachRunningPlaybacksAtTheUpdateOnly)
{
    // Playbacks follow unscaled time, so they advance even at scale 0.
    Time::SetScale(0);
    const auto first = m_Player.Start();
    m_Player.SetVolume(0.5f);
    m_Player.SetPitchCents(1200);
    const auto second = m_Player.Start();
    Engine::RunFrame(1); // longer than a scaled frame can be
    EXPECT_EQ(std::pair(first->TimeMs(), first->Volume()), std::pair(int64_t(1000), 1.0f));
    // The second began with the new settings: 1200 cents double the speed, so one second covers
    // 2000 ms.
    EXPECT_EQ(std::pair(second->TimeMs(), second->Volume()), std::pair(int64_t(2000), 0.5f));

    m_Player.UpdateAll();
    Engine::RunFrame(0.5f);
    // Now at double speed, the first adds 1000 ms in half a second; the second would reach 3000,
    // past its end at 2500.
    EXPECT_EQ(std::pair(first->TimeMs(), first->Volume()), std::pair(int64_t(2000), 0.5f));
    EXPECT_TRUE(second->IsOver());

    m_Player.SetLoop(true); // brings nothing back
    m_Player.UpdateAll();
    Engine::RunFrame(0.5f);
    // 2000 + 1000 = 3000, which wraps at 2500 to 500.
    EXPECT_EQ(first->TimeMs(), 500);
    EXPECT_TRUE(second->IsOver());
}

TEST_F(CuePlayerTest, FadesAreLinearAndStandStillInAPause)
{
    m_Player.AttachFader();
    m_Player.SetFadeIn(1000);
    m_Player.SetFadeOut(1000);
    m_Player.SetLoop(true);
    const auto playback = m_Player.Start();
    Engine::RunFrame(0.5f);
    EXPECT_FLOAT_EQ(playback->Volume(), 0.5f);
    Engine::RunFrame(0.75f);
    m_Player.Stop(false);
    Engine::RunFrame(0.5f);
    m_Player.Pause();
    Engine::RunFrame(9);
    m_Player.Resume();
    // Only half a second of the fade-out has counted; the nine paused seconds have not.
    EXPECT_FLOAT_EQ(playback->Volume(), 0.5f);
    EXPECT_EQ(m_Player.Status(), PlayerStatus::Playing);
    EXPECT_FALSE(m_Sheet->IsUnused());
    Engine::RunFrame(0.5f);
    EXPECT_EQ(m_Player.Status(), PlayerStatus::Stopped);
    EXPECT_TRUE(m_Sheet->IsUnused());
}

TEST_F(CuePlayerTest, NothingOutlastsItsSheetOrTheShutdown)
{
    const auto first = m_Player.Start();
    Media::Shutdown();
    EXPECT_TRUE(first->IsOver());
    const auto second = m_Player.Start();
    // This drops the last strong reference, and the sheet's destructor stops the playback.
    m_Sheet.reset();
    EXPECT_TRUE(second->IsOver());
    EXPECT_FALSE(m_Player.Start());
    EXPECT_EQ(m_Player.Status(), PlayerStatus::Error);
}

} // namespace
} // namespace tessel
