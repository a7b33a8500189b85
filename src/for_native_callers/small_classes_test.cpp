#include "engine/device/facts.h"
#include "src/for_native_callers/async_request_res.h"
#include "src/for_native_callers/extension_methods.h"
#include "src/for_native_callers/lua_const.h"
#include "src/for_native_callers/tovrel_profiler.h"
#include "src/for_native_callers/type_register.h"
#include "src/for_native_callers/ui_before_launch.h"
#include "src/hotupdate/hot_update_test_base.h"
#include "src/render/render_client_test_base.h"

namespace {

TEST(ExtensionMethods, LinesEndAlikeOnEveryPlatform)
{
    std::string text = "old";
    ExtensionMethods::Clear(text);
    ExtensionMethods::AppendLineEx(text, "one");
    ExtensionMethods::AppendLineEx(text, "");
    EXPECT_EQ(text, "one\r\n\r\n");
}

TEST(LuaConst, TheLastTargetOnTheCommandLineCounts)
{
    auto& arguments = tessel::Facts::Now().Application.Arguments;
    arguments = {"-targetConfig"};
    EXPECT_EQ(LuaConst::GetPlatTargetConfig(), "default");
    arguments = {"-targetConfig", "north", "-v", "-targetConfig", "south", "-targetConfig"};
    EXPECT_EQ(LuaConst::GetPlatTargetConfig(), "south");
}

TEST(TypeRegister, AnIdStaysWithItsFirstClass)
{
    static const tessel::Type first{}, second{}; // the table lasts as long as the process
    static int32_t s_Id = 0;
    BaseUtil::TypeRegister::RegisterType(++s_Id, &first);
    EXPECT_THROW(BaseUtil::TypeRegister::RegisterType(s_Id, &second), std::invalid_argument);
    EXPECT_EQ(BaseUtil::TypeRegister::FindType(s_Id), &first);
    EXPECT_EQ(BaseUtil::TypeRegister::FindType(s_Id + 1), nullptr);
}

TEST(AsyncRequestRes, AFailureKeepsItsReason)
{
    AsyncRequestRes result;
    EXPECT_FALSE(result.Succ());
    result.SetSucc(true);
    EXPECT_TRUE(result.Succ());
    result.SetResult(5);
    result.SetSucc(false);
    EXPECT_EQ(result.Result(), 5);
    EXPECT_EQ(result.NetErr(), CallResultType::OtherErr);
}

class TovrelProfilerTest : public RenderClientTest {};

TEST_F(TovrelProfilerTest, TheBakersProfilerPrintsWhatTookLongEnoughOnce)
{
    auto spend = [](const char* name, int64_t milliseconds) {
        GPUBaking::TovrelProfiler::BeginSample(name);
        tessel::Clock::Advance(milliseconds * 1'000'000);
        GPUBaking::TovrelProfiler::EndSample();
    };
    spend("unseen", 500);
    GPUBaking::TovrelProfiler::Enable = true;
    auto whole = GPUBaking::TovrelProfiler::BeginSampleAnyThread("whole");
    spend("rays", 250);
    spend("rays", 750);
    spend("short", 5);
    GPUBaking::TovrelProfiler::EndSample(); // one too many
    GPUBaking::TovrelProfiler::EndSampleAnyThread(whole);
    GPUBaking::TovrelProfiler::Print();
    GPUBaking::TovrelProfiler::Print();
    GPUBaking::TovrelProfiler::Enable = false;
    GPUBaking::TovrelDebug::Print("below the level");
    EXPECT_EQ(TakeComplaints(), "TovrelProfiler rays: cost(1),count(2),avg(0.5)\nTovrelProfiler whole: cost(1.005))\n");
}

class UIBeforeLaunchTest : public HotUpdateTest {
protected:
    UIBeforeLaunchTest() : HotUpdateTest({}) {}
};

TEST_F(UIBeforeLaunchTest, APanelOfTheBootSceneTellsThatNothingStarts)
{
    auto* panel = new tessel::SceneObject("UIBeforeLaunch");
    auto* button = new tessel::SceneObject("Image");
    button->GetTransform()->SetParent(panel->GetTransform());
    UIBeforeLaunch before;
    EXPECT_FALSE(panel->GetActive());
    before.ShowFatalError();
    EXPECT_TRUE(panel->GetActive());
    UIEventTriggerListener::Get(button)->onClick(button);
    EXPECT_TRUE(tessel::Application::WantsToQuit());
}

} // namespace
