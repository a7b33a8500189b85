/*
 * Checks the text functions with tables of cases and the scene functions on small trees built by
 * hand. A row of a table holds the input, the width and the expected text, so a new case is one
 * more row. The scene tests run on the SceneTest fixture, which the text tests do without.
 */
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
        // The bar behind each line makes empty lines visible: "a\n" gives "a" and an empty line,
        // hence two bars in a row.
        for (auto& line : GameTool::BreakLines(c.text, c.width))
            lines += ToUtf8(line) + "|";
        EXPECT_EQ(lines, c.lines);
    }
}

TEST(GameTool, TextsAreCutAndBrokenToAWidth)
{
    using Break = std::u16string (*)(const std::u16string&, int);
    // Joins the list of lines to one text so that BreakLinesDe fits the table. Without a capture
    // the lambda converts to the plain function pointer.
    const Break lines = [](auto& text, int width) { return GameTool::Concat(GameTool::BreakLinesDe(text, width)); };
    struct {
        Break how;
        const char16_t* text;
        int width;
        const char16_t* result;
    } cases[] = {
        {GameTool::ValidLen, u"a\nbc", 2, u"a\nb"},
        {GameTool::ValidLen, u"数据", 3, u"数"},
        {GameTool::ValidLen, u"abc", 0, u""},
        {GameTool::ValidLen, u"abc", -1, u"abc"},
        {GameTool::BreakLine, u"ab,cd", 2, u"ab,\nc\nd"},
        {GameTool::BreakLine, u"abc", -1, u"abc"},
        {GameTool::BreakLine, u"abc", 1, u""},
        {lines, u"one two three", 7, u"one two\nthree"},
        {lines, u"one \n two", 7, u"one two"}, // a feed is a blank like any other
        {lines, u"endless one", 5, u"\nendless\none"},
        {GameTool::BreakLineDe, u"one two three", 7, u"one two \nthree "},
        {GameTool::BreakLineDe, u"endless one", 5, u"\nendless \none "},
        {GameTool::BreakLineDe, u"endless", 5, u"endle\nss"}, // alone it is cut like any text
    };
    for (auto& c : cases)
        EXPECT_EQ(ToUtf8(c.how(c.text, c.width)), ToUtf8(c.result));
}

TEST_F(SceneTest, ACopyTakesNameAndPlaceOfItsSource)
{
    Describe<Tracer, Component>("Tracer");
    auto* parent = new SceneObject;
    // A parent away from the origin tells local from world placement: the copy beside the source
    // has the local x 1, but 11 in the world.
    parent->GetTransform()->SetPosition({10, 0, 0});
    auto* source = new SceneObject("coin");
    source->Add<Tracer>();
    source->GetTransform()->SetParent(parent->GetTransform());
    source->GetTransform()->SetLocalPosition({1, 2, 3});
    source->GetTransform()->SetLocalScale(Vec3(2));

    Transform* beside = GameTool::Inst(source)->GetTransform();
    EXPECT_EQ(beside->GetOwner()->GetName(), "coin");
    EXPECT_EQ(beside->GetParent(), parent->GetTransform());
    EXPECT_EQ(beside->GetLocalPosition(), Vec3(1, 2, 3));
    // Enters through the component overload, which hands the place on and answers the Tracer of
    // the copy. Position and rotation are replaced, while the scale still comes from the source.
    const auto* placed = GameTool::Inst(source->Get<Tracer>(), Vec3(5), FromEuler({0, 90, 0}), parent->GetTransform());
    EXPECT_EQ(placed->GetTransform()->GetPosition(), Vec3(5));
    EXPECT_NEAR(placed->GetTransform()->GetEuler().y, 90, 0.01f);
    EXPECT_EQ(placed->GetTransform()->GetLocalScale(), Vec3(2));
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
    // The second child still has its own flag set, so the rule ends there and the first stays off.
    GameTool::SetActive(true, parent);
    EXPECT_FALSE(children[0]->GetActive());
}
