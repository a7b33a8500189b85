/*
 * Runs the quality manager on a simulated phone and checks the results where they arrive: in the
 * preferences, on the screen, in shader and shadow settings, in the SDK's trace and in scripts.
 * LODTest installs the callbacks by which a display change comes in and a resize goes out. The
 * speed and name of the GPU have to be set before the manager measures. A resize is told in a
 * later frame, so Frames stands between a change and the checks on what was told.
 */
#include "src/render/quality/lod_manager.h"

#include "engine/device/facts.h"
#include "engine/device/preferences.h"
#include "engine/device/screen.h"
#include "engine/native/native_library.h"
#include "engine/render/quality.h"
#include "engine/ui/debug_gui.h"
#include "src/app/android_platform_helper.h"
#include "src/app/app_above.h"
#include "src/render/quality/lod_controller.h"
#include "src/render/quality/mobile_graphic.h"
#include "src/render/render_above.h"
#include "src/render/render_client_test_base.h"
#include "src/render/shadows/volume_shadow_setting.h"
#include "tests/fixtures/deadline.h"

#include <thread>

using namespace tessel;
using testing::HasSubstr;

namespace {

// Writes down each level it is told as a digit, so 022 means level 0 and then level 2 twice. It
// can also destroy another controller from inside the call, while the manager is still telling the
// rest.
struct Follower : LODController {
    void SetLODState(LODSetting* setting) override
    {
        m_Heard += std::to_string(setting->CurentLODLevel());
        DestroyNow(m_Victim.Get());
    }
    std::string m_Heard;
    Ref<Follower> m_Victim;
};

class LODTest : public RenderClientTest {
protected:
    LODTest()
    {
        g_AppAbove.m_OnDefaultScreen = LODManager::OnDefaultScreen;
        g_RenderAbove.m_ReanchorPanels = [this] {
            m_Reanchored += Format("{0}x{1} ", Screen::GetWidth(), Screen::GetHeight());
        };
        // The list is static and keeps the rounds of earlier tests, so a test that counts them
        // needs it empty.
        MobileGraphic::allUsedTimes.clear();
        TraceSdk(m_Phone.Storage() + "/sdk.txt");
    }
    ~LODTest() override
    {
        g_AppAbove = {};
        g_RenderAbove = {};
        TraceSdk("");
    }
    static void TraceSdk(const std::string& path)
    {
        NativeLibrary("QOVATesselAdapter").Entry<void(const char*, const char*)>("scripted_open")("", path.c_str());
    }
    std::string SdkTrace() const { return Files::Read(m_Phone.Storage() + "/sdk.txt").value_or(""); }
    void StartWithLevels(const std::string& records)
    {
        Start({{"bundles/lodsetting_asset/lodsetting.asset", R"({"type": "LODSetting", "Setting": )" + records + "}"}});
    }
    static Follower* Follow() { return (new SceneObject)->Add<Follower>(); }

    std::string m_Reanchored;
};

// One phone and what it must get. The rounds include the warm-up. The graphics tier and the SDK's
// level follow from level, as 2 - level and level + 1.
struct PhoneCase {
    const char* name;
    float readBackMs;
    const char* gpu;
    size_t rounds;
    int level, width, shaderLod, bones, shadowTile;
};
class LODPhones : public LODTest, public testing::WithParamInterface<PhoneCase> {};

TEST_P(LODPhones, AreMeasuredOnceAndKeepTheirLevel)
{
    const PhoneCase& phone = GetParam();
    Facts::Now().SystemInfo.ReadPixelsMs = phone.readBackMs;
    Facts::Now().SystemInfo.GraphicsName = phone.gpu;
    Start();
    Run("ResolutionManager = { CalculateBlack = function() end }");
    for (int run = 0; run < 2; ++run) {
        // A new manager with the old preferences acts as the next start of the app. In the second
        // pass the rounds must not grow, yet the score has to be there again.
        DestroyNow(LODManager::Instance()->GetOwner());
        LODManager::Instance()->SetGraphicLevel();
        Frames(1);
        EXPECT_EQ(MobileGraphic::allUsedTimes.size(), phone.rounds);
        EXPECT_NEAR(LODManager::Instance()->performanceScore(), 4000 / phone.readBackMs, 0.01);
        EXPECT_EQ(Preferences::GetInt("LODLEVEL_KEY", -1), phone.level);
        EXPECT_EQ(Screen::GetWidth(), phone.width);
        EXPECT_EQ(Shader::GetGlobalMaxLod(), phone.shaderLod);
        EXPECT_EQ(Quality::GetGraphicsTier(), 2 - phone.level);
        EXPECT_EQ(Quality::GetSkinWeights(), phone.bones);
        EXPECT_EQ(VolumeShadowSetting::Load()->itemRTSize, phone.shadowTile);
    }
    EXPECT_THAT(SdkTrace(), HasSubstr(Format("set_device_level(level={0})", phone.level + 1)));
    EXPECT_EQ(TakeComplaints(), "");
}
// By time alone the scores are 400, 200, 100 and 25. A listed name overrules them: 40 ms scores
// 100, which is level 2 for Slow, yet ListedAsHigh gets level 0. Slow's name in lower case must
// not match.
INSTANTIATE_TEST_SUITE_P(All, LODPhones,
                         testing::Values(PhoneCase{"Fast", 10, "Test GPU", 4, 0, 1920, 400, 4, 512},
                                         PhoneCase{"Middling", 20, "", 4, 1, 1280, 350, 2, 256},
                                         PhoneCase{"Slow", 40, "test gpu ultra", 4, 2, 960, 300, 2, 128},
                                         PhoneCase{"SoSlowThatTheWarmUpUsesTheTime", 160, "Test GPU", 2, 2, 960, 300, 2,
                                                   128},
                                         PhoneCase{"ListedAsHigh", 40, "A Test GPU Ultra 2", 4, 0, 1920, 400, 4, 512},
                                         PhoneCase{"ListedAsLow", 10, "Test GPU Lite", 4, 2, 960, 300, 2, 128}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(LODTest, ADisplayChangeIsCappedAndThenToldOnce)
{
    Start();
    LODManager::Instance()->SetLODLevel(1);
    Frames(2);
    EXPECT_THAT(TakeComplaints(), HasSubstr("ResolutionManager.CalculateBlack"));
    m_Reanchored.clear();
    // The script fails on purpose: the panels must still hear of the new size, and the failed call
    // must not be repeated in later frames.
    Run("calls = 0 ResolutionManager = { CalculateBlack = function() calls = calls + 1 error('oops') end }");

    // The report comes from another thread, so it can land before or after a given frame; hence
    // the loop with a deadline instead of a fixed number of frames.
    std::jthread platform([] { AndroidPlatformHelper::SetDefaultScreen(2400, 1080); });
    for (const Deadline deadline; m_Reanchored.empty(); deadline.Check())
        Frames(1);
    Frames(3);
    // Level 1 caps the width at 1280, and the height shrinks with it: 1080 * 1280 / 2400 = 576.
    EXPECT_EQ(m_Reanchored, "1280x576 ");
    EXPECT_EQ(Run("return calls"), "1");
    EXPECT_THAT(TakeComplaints(), HasSubstr("oops"));
}

TEST_F(LODTest, APhoneThatIsTurnedRoundHasItsNotchOnTheOtherSide)
{
    Facts::Now().Screen.SafeArea = {80, 0, 1840, 1080};
    Start();
    Run("calls = 0 ResolutionManager = { CalculateBlack = function() calls = calls + 1 end }");
    LODManager::Instance();
    Frames(2);
    EXPECT_EQ(m_Reanchored, "");
    // The size stays 1920x1080 and just the safe area moves, which has to count as a change too.
    Facts::Now().Screen.SafeArea = {0, 0, 1840, 1080};
    Frames(3);
    EXPECT_EQ(m_Reanchored, "1920x1080 ");
    EXPECT_EQ(Run("return calls"), "1");
}

TEST_F(LODTest, ControllersHearOfEveryLevelOnceThereIsAManager)
{
    Start();
    Follower* early = Follow();
    EXPECT_FALSE(LODManager::HasInstance());
    LODManager::Instance();
    // Adding a controller tells it the stored level, 0 here. Level 2 reaches first, which destroys
    // doomed before its turn, and then last. Level 3 is out of range, so 2 is applied again, but
    // last has left by then. Registering first a second time must not make it hear twice.
    Follower *first = Follow(), *doomed = Follow(), *last = Follow();
    LODManager::Regist(first);
    first->m_Victim = doomed;
    LODManager::Instance()->SetLODLevel(2);
    LODManager::UnRegist(last);
    LODManager::Instance()->SetLODLevel(3);
    EXPECT_EQ(early->m_Heard + "|" + first->m_Heard + "|" + doomed->m_Heard + "|" + last->m_Heard, "|022|0|02");
}

TEST_F(LODTest, AnAssetWithoutLevelsIsAMissingOne)
{
    StartWithLevels("[]");
    LODManager::Instance()->SetGraphicLevel();
    EXPECT_THAT(TakeComplaints(), HasSubstr("Load LODSetting Asset Failed"));
    EXPECT_THAT(SdkTrace(), HasSubstr("set_device_level(level=1)"));
    // Nothing was measured, so the mark must not be set: a later start with a good asset can still
    // measure.
    EXPECT_FALSE(Preferences::Has(LODManager::RUN_PERFORMANCE));
    EXPECT_EQ(Follow()->m_Heard, "");
    EXPECT_THAT(Run("return select(2, pcall(function() return LODSetting.New().isOpenFog end))"),
                HasSubstr("has no levels"));
    AndroidPlatformHelper::SetDefaultScreen(2400, 1080);
    Frames(2);
    EXPECT_EQ(m_Reanchored, "2400x1080 ");
}

TEST_F(LODTest, AStoredLevelWithoutARecordIsTheNearestAndNoCapIsNone)
{
    StartWithLevels("[{}, {}]");
    // Marks the phone as measured, so the stored level counts: -4 reads as 0, and 7 as 1, the last
    // of two records.
    Preferences::Set(LODManager::RUN_PERFORMANCE, 1.0f);
    Preferences::Set("LODLEVEL_KEY", -4);
    EXPECT_EQ(LODManager::Instance()->GetLODLevel(), 0);
    Preferences::Set("LODLEVEL_KEY", 7);
    LODManager::Instance()->SetGraphicLevel();
    EXPECT_EQ(LODManager::Instance()->GetLODLevel(), 1);
    AndroidPlatformHelper::SetDefaultScreen(2400, 1080);
    Frames(2);
    EXPECT_EQ(Screen::GetWidth(), 2400);
}

TEST_F(LODTest, ScriptsReachTheManagerAndTheRealAsset)
{
    Facts::Now().SystemInfo.ReadPixelsMs = 20;
    Facts::Now().Application.DevelopmentBuild = true;
    Start();
    // A score of 150 does not beat level 1's threshold of 150 and gives 2; 151 gives 1 and stores
    // it. A score of 0 returns 2 but leaves 1 stored, and -1 is dropped, so the level then reads
    // 1. The loops write to level 1's record, which is why ShadowDistance is 20 at level 2 and not
    // the 4 just written.
    Run(R"(
        assert(not LODManager.HasInstance)
        local manager = LODManager.Instance
        manager:SetGraphicLevel()
        assert(manager:GetLODLevel() == 1 and manager.performanceScore > 199 and manager.performaceTestTime > 0.07)
        local controller = SceneObject.New():Add('LODController')
        LODManager.UnRegist(controller) LODManager.Regist(controller) LODManager.Regist(nil)

        local s = manager.setting
        assert(s:GetLODLevelUsePerformanceScore(150) == 2 and s.CurentLODLevel == 2)
        assert(s:GetLODLevelUsePerformanceScore(151) == 1 and s:GetLODLevelUsePerformanceScore(0) == 2)
        s.CurentLODLevel = -1
        assert(s.CurentLODLevel == 1 and s.PerformanceScore == 150)
        for name in ([[isActorShowOutline isActorShowShadow isOpenImageProcess isOpenBloomImageProcess isOpenHDR isOpenFog
            IsOpenToneMappingImageProcess isOpenDistortionImageProcess IsOpenAntialiasing IsOpenVignette]]):gmatch('%w+') do
            local before = s[name]
            s[name] = not before
            assert(s[name] ~= before, name)
        end
        for name in ('shadowItemRTSize ShadowDistance meshSkinLODDistance lowSkinQuality highSkinQuality MaxResolution'):gmatch('%w+') do
            s[name] = 4
            assert(s[name] == 4, name)
        end
        s.m_AndroidDeviceNamesLOD1:Add('Mine')
        s.m_IOSDeviceNamesLOD0 = {'Mine'}
        assert(s:GetLODLevelUseDeviceName('Mine 2') == 1 and s:GetLODLevelUseDeviceName('mine') == -1)

        manager:SetLODLevel(2)
        assert(s.ShadowDistance == 20)
        manager:SetResolution()
        manager.defualtScreenWidth, manager.defualtScreenHeight, manager.ResolutionChanged = 1920, 1001, true
    )");
    // Level 2 caps the width at 960, so the exact height would be 1001 * 960 / 1920 = 500.5.
    Frames(2);
    EXPECT_EQ(Screen::GetHeight(), 500); // halves go to the even side
    ASSERT_EQ(DebugGui::Drawn().size(), 1u);
    // The text keeps the level that the measurement chose, though level 2 is in force by now. The
    // last number is four rounds of 20 ms.
    EXPECT_EQ(DebugGui::Drawn()[0].m_Text, "[Graphic:Test GPU][200.0][Lod:1][80.0]");
    Facts::Now().Application.Platform = int(Platform::IPhone);
    EXPECT_EQ(Run("return LODManager.Instance.setting:GetLODLevelUseDeviceName('Mine')"), "0");
}

} // namespace
