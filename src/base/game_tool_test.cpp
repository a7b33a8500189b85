#include "engine/data/text.h"
#include "engine/scene/scene_test_base.h"
#include "src/base/game_tool.h"

using namespace tessel;

TEST(GameTool, LinesAreBrokenByColumns)
{
    struct {
        const char16_t* text;
        int width;
        const char* lines;
    } cases[] = {
        {u"ab,cd", 2, "ab,|c|d|"}, // the comma stays, and still counts in the next line
        {u"数据传", 3, "数|据|传|"}, {u"abc", 6, "abc|"}, {u"a\n", 50, "a||"}, {u"", 50, "|"}, {u"abc", 1, "|"},
        {u"ab !", 2, "ab |!|"}, // one such unit a line
    };
    for (auto& c : cases) {
        std::string lines;
        for (auto& line : GameTool::BreakLines(c.text, c.width))
            lines += ToUtf8(line) + "|";
        EXPECT_EQ(lines, c.lines);
    }
}

TEST_F(SceneTest, ActivatingReachesChildrenThatAreAllInactive)
{
    auto* parent = new SceneObject;
    SceneObject* children[2];
    for (auto*& child : children) {
        child = new SceneObject;
        child->GetTransform()->SetParent(parent->GetTransform());
        child->SetActive(false);
    }
    parent->SetActive(false);
    GameTool::SetActive(true, parent);
    EXPECT_TRUE(children[0]->IsActiveInHierarchy() && children[1]->IsActiveInHierarchy());
    children[0]->SetActive(false);
    GameTool::SetActive(false, parent);
    EXPECT_TRUE(children[1]->GetActive()); // left alone
    GameTool::SetActive(true, parent);
    EXPECT_FALSE(children[0]->GetActive());
}
