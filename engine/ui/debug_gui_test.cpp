/*
 * Drives the debug controls through whole frames with a panel that counts its presses and keeps
 * its slider's value, and checks the drawn text and that input works for one frame.
 */
#include "engine/testing/tree_dump.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/debug_gui.h"

namespace tessel {

namespace {
struct Panel : Component {
    void OnGui() override
    {
        DebugGui::Label({10, 20, 100, 30}, "speed " + std::to_string(m_Pressed));
        m_Pressed += DebugGui::Button({10, 60, 100, 30}, "faster");
        m_Value = DebugGui::Slider({10, 100, 100, 30}, m_Value, 0, 2);
    }
    int m_Pressed = 0;
    float m_Value = 1.5f;
};
} // namespace

TEST_F(UiTest, DebugControlsAreReadableAndAnswerOnce)
{
    auto* panel = (new SceneObject)->Add<Panel>();
    Engine::RunFrame();
    // The dump counts y from the bottom: on a screen 1080 high the first label is at 1080 - 20 -
    // 30 = 1030.
    EXPECT_EQ(TreeDump::Canvases(), "Debug (10 1030 100 30) \"speed 0\"\n"
                                    "Debug (10 990 100 30) \"faster\"\n"
                                    "Debug (10 950 100 30) \"1.5\"\n");
    DebugGui::Press("faster");
    DebugGui::Move(0, 9);
    Engine::RunFrame();
    // The move to 9 has left 2 here; this 1 would not survive the next frame if the move still
    // counted.
    panel->m_Value = 1;
    Engine::RunFrame();
    EXPECT_EQ(panel->m_Pressed, 1);
    EXPECT_EQ(panel->m_Value, 1);

    DebugGui::Press("slower"); // nobody has it: forgotten
    DebugGui::Move(0, 9);
    Engine::RunFrame();
    EXPECT_EQ(panel->m_Value, 2); // not beyond its end
    panel->SetEnabled(false);
    Engine::RunFrame();
    EXPECT_EQ(TreeDump::Canvases(), "");
}

} // namespace tessel
