/*
 * Checks the place and size of rectangles on a canvas: by anchors, after writes, before a camera,
 * inside a stack, and as a text dump. Expected numbers are mostly pixels on a screen of 1920 by
 * 1080 with the origin at the bottom left. Rectangles are read right after a write, while layouts
 * need a frame or RebuildNow first.
 */
#include "engine/testing/ui_test_base.h"

#include "engine/data/text.h"
#include "engine/device/facts.h"
#include "engine/testing/tree_dump.h"
#include "engine/ui/stack_layout.h"
#include "engine/ui/widgets/slider.h"

namespace tessel {

class LayoutTest : public UiTest {
protected:
    static UiTransform* Rect(Transform* parent, Vec2 least, Vec2 most, Vec2 size, Vec2 position = Vec2(0))
    {
        auto* rect = (new SceneObject("Rect"))->Add<UiTransform>();
        rect->SetParent(parent, false);
        rect->SetAnchorMin(least);
        rect->SetAnchorMax(most);
        rect->SetSizeDelta(size);
        rect->SetAnchoredPosition(position);
        return rect;
    }
    static std::string Corners(const UiTransform& rect) // bottom left and top right
    {
        auto corners = rect.GetWorldCorners();
        return Format("{0:0.#} {1:0.#} {2:0.#} {3:0.#}", corners[0].x, corners[0].y, corners[2].x, corners[2].y);
    }
    UiTransform* m_Canvas = [] {
        auto* object = new SceneObject("Canvas");
        object->Add<Canvas>();
        return object->Add<UiTransform>(); // the order does not matter
    }();
};

TEST_F(LayoutTest, AnchorsPivotAndSizeAreMeasuredAgainstTheParent)
{
    // The size is added to the span between the anchors: stretched over 1920 by 1080, (-20, -40)
    // leaves 10 free on the left and right and 20 below and above. In the last row the pivot is on
    // the top edge, 10 under the screen's, so it runs from 1070 down to 1010.
    struct {
        Vec2 least, most, pivot, size, position;
        const char* corners;
    } cases[] = {
        {Vec2(0.5f), Vec2(0.5f), Vec2(0.5f), {100, 50}, {0, 0}, "910 515 1010 565"},
        {Vec2(0), Vec2(1), Vec2(0.5f), {0, 0}, {0, 0}, "0 0 1920 1080"},
        {Vec2(0), Vec2(1), Vec2(0.5f), {-20, -40}, {0, 0}, "10 20 1910 1060"},
        {Vec2(0), Vec2(0), Vec2(0), {100, 50}, {7, 8}, "7 8 107 58"},
        {{0, 1}, Vec2(1), {0.5f, 1}, {0, 60}, {0, -10}, "0 1010 1920 1070"},
    };
    for (auto& c : cases) {
        auto* rect = Rect(m_Canvas, c.least, c.most, c.size, c.position);
        // The pivot comes last and leaves the anchored position alone, so the rectangle itself
        // moves.
        rect->SetPivot(c.pivot);
        EXPECT_EQ(Corners(*rect), c.corners);
    }
}

TEST_F(LayoutTest, ATemplateMayNameAPlaceBeforeWhatItIsMeasuredFrom)
{
    const std::string anchors = R"("AnchorMin": [1, 1], "AnchorMax": [1, 1], "Pivot": [0, 0])";
    const std::string place = R"("LocalPosition": [30, 40, 5])", size = R"("rect": { "SizeDelta": [400, 200] })";
    const auto row = [](const std::string& rect) { return R"("children": [ { "rect": {)" + rect + "} } ]"; };
    // Seen from the panel's middle its top right corner is at (200, 100), so the place (30, 40)
    // lies (-170, -60) from that anchor. In the third text the panel's size comes after the child;
    // in the fourth the anchored position replaces x and y and leaves z.
    for (const std::string& panel :
         {size + "," + row(anchors + "," + place), size + "," + row(place + "," + anchors),
          row(place + "," + anchors) + "," + size,
          size + "," + row(R"("LocalPosition": [0, 0, 5], "AnchoredPosition": [-170, -60],)" + anchors)})
        EXPECT_EQ(ShowTemplate(("{" + panel + "}").c_str())->GetTransform()->Child(0)->GetLocalPosition(),
                  Vec3(30, 40, 5))
            << panel;
}

TEST_F(LayoutTest, EverythingIsRightAtOnceAfterAWrite)
{
    // No frame runs in this test: each value must be right when it is read.
    auto* outer = Rect(m_Canvas, Vec2(0), Vec2(0.5f), Vec2(0)); // the lower left quarter
    auto* inner = Rect(outer, Vec2(1), Vec2(1), Vec2(10));
    EXPECT_EQ(Corners(*inner), "955 535 965 545");
    EXPECT_EQ(inner->GetLocalPosition(), Vec3(480, 270, 0)); // from the parent's pivot
    inner->SetLocalPosition(Vec3(0));
    EXPECT_EQ(inner->GetAnchoredPosition(), Vec2(-480, -270));
    EXPECT_EQ(Corners(*inner), "475 265 485 275");
    inner->SetParent(m_Canvas); // keeps its place in the world
    EXPECT_EQ(Corners(*inner), "475 265 485 275");
    outer->SetLocalScale(Vec3(2));
    // The scale of 2 works from the pivot at (480, 270): 100 wide becomes 380 to 580, and 540 high
    // becomes -270 to 810.
    outer->SetSize(0, 100);
    EXPECT_EQ(Corners(*outer), "380 -270 580 810");
    EXPECT_THROW(outer->SetSize(2, 100), std::out_of_range);

    Facts::Now().Screen.Width = 960;
    EXPECT_EQ(Corners(*m_Canvas), "0 0 960 1080");
    // Half a pixel a unit: the narrower side counts.
    m_Canvas->GetOwner()->Get<Canvas>()->SetReferenceSize({1920, 1080});
    // The scale is the smaller of 960 / 1920 and 1080 / 1080, so 1080 pixels of height are 2160
    // units.
    EXPECT_EQ(m_Canvas->GetLocalRect().Size(), Vec2(1920, 2160));
}

TEST_F(LayoutTest, ACameraCanvasFillsTheViewWhereverItStands)
{
    auto* camera = (new SceneObject("Camera"))->Add<Camera>();
    camera->GetTransform()->SetPosition({5, 6, 7});
    camera->GetTransform()->SetLocalEuler({0, 30, 0});
    auto* parent = new SceneObject("Parent");
    // Far off to the side, to show that the camera, not the parent, decides where the canvas
    // stands.
    parent->GetTransform()->SetPosition({1000, 0, 0});
    m_Canvas->SetParent(parent->GetTransform());
    m_Canvas->GetOwner()->Get<Canvas>()->SetWorldCamera(camera);
    auto* box = Rect(m_Canvas, Vec2(0), Vec2(0), Vec2(100), {150, 250});
    for (bool orthographic : {false, true}) {
        camera->SetOrthographic(orthographic);
        const Vec3 screen = camera->WorldToScreen(box->GetPosition());
        EXPECT_NEAR(screen.x, 150, 0.01);
        EXPECT_NEAR(screen.y, 250, 0.01);
        EXPECT_NEAR(screen.z, 100, 0.01);
        auto back = ScreenToWorld(box->Place(), {150, 250}, camera);
        ASSERT_TRUE(back);
        EXPECT_LT(glm::distance(*back, box->GetPosition()), 0.01f);
    }
}

TEST_F(LayoutTest, ACanvasWhoseCameraHangsBelowItStillHasAPlace)
{
    // The canvas follows its camera and the camera hangs on the canvas, so a move of one could
    // move the other again.
    SceneObject* canvas = ShowTemplate(R"({ "rect": {},
        "components": [ { "type": "Canvas", "WorldCamera": { "ref": "Eye", "type": "Camera" } } ],
        "children": [ { "name": "Eye", "components": [ { "type": "Camera" } ] } ] })");
    const Vec3 first = canvas->GetTransform()->GetPosition();
    Engine::RunFrame();
    EXPECT_EQ(canvas->GetTransform()->GetPosition(), first); // it does not run away from its camera
    EXPECT_EQ(canvas->GetTransform()->GetRotation(), Quat(1, 0, 0, 0));
}

TEST_F(LayoutTest, AStackCentresItsActiveChildren)
{
    auto* row = Rect(m_Canvas, Vec2(0.5f), Vec2(0.5f), {600, 100});
    row->GetOwner()->Add<StackLayout>()->SetSpacing(20);
    UiTransform* boxes[3];
    for (auto& box : boxes)
        box = Rect(row, Vec2(0), Vec2(0), {100, 50});
    LayoutQueue::RebuildNow(row);
    // Three boxes and two gaps make 340 around 960, from 790 on, which puts the first centre at
    // 840. With two boxes it is 220, from 850 on.
    EXPECT_EQ(boxes[0]->GetPosition().x, 840);
    EXPECT_EQ(boxes[2]->GetPosition().x, 1080);
    boxes[1]->GetOwner()->SetActive(false);
    Engine::RunFrame();
    EXPECT_EQ(boxes[0]->GetPosition().x, 900);
    EXPECT_EQ(boxes[2]->GetPosition().x, 1020);
    row->GetOwner()->Get<StackLayout>()->SetVertical(true);
    Engine::RunFrame();
    // Two boxes of 50 and a gap make 120 around 540, from 600 down. With alignment 0 they begin at
    // the row's top edge, 590.
    EXPECT_EQ(boxes[0]->GetPosition().y, 575);
    EXPECT_EQ(boxes[2]->GetPosition().y, 505);
    row->GetOwner()->Get<StackLayout>()->SetAlignment(0);
    Engine::RunFrame();
    EXPECT_EQ(boxes[0]->GetPosition().y, 565);
    EXPECT_EQ(row->GetOwner()->Get<StackLayout>()->GetPreferredSize(), Vec2(100, 120));
}

// Writes a call as the object's name with the stage's number or "sized", so that a trace shows the
// order.
struct LayoutTracer : Component, ILayoutElement, IRectListener {
    void Rebuild(LayoutStage stage) override { Write(std::to_string(int(stage))); }
    void OnRectChanged() override
    {
        Write("sized");
        // Registered from here it still gets into the pass of the same frame, as sizes are told
        // first.
        LayoutQueue::Register(this);
        Canvas::UpdateAll(); // from inside: nothing
    }
    void Write(const std::string& what) const { SceneTest::s_Trace += GetOwner()->GetName() + "." + what + " "; }
};

TEST_F(LayoutTest, ANewSizeLeadsToOnePassThatFitsOutwardsAndPlacesInwards)
{
    auto* outer = Rect(m_Canvas, Vec2(0), Vec2(0), Vec2(100));
    auto* inner = Rect(outer, Vec2(0), Vec2(1), Vec2(0));
    for (auto [rect, name] : {std::pair(outer, "outer"), {inner, "inner"}}) {
        rect->GetOwner()->SetName(name);
        rect->GetOwner()->Add<LayoutTracer>();
    }
    // The first frame tells both of a size they have not seen yet; that trace is thrown away.
    Engine::RunFrame();
    TakeTrace();
    outer->SetAnchoredPosition({5, 5});
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "");
    // The inner one is stretched, so it changes along. Both are asked for twice, by themselves and
    // by Mark, and still run once a stage.
    outer->SetSizeDelta(Vec2(200));
    LayoutQueue::Mark(outer);
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "outer.sized inner.sized inner.0 outer.0 outer.1 inner.1 outer.2 inner.2 ");
    LayoutQueue::Mark(outer);
    // Its entry is already in the queue and must drop out of the pass.
    DestroyNow(inner->GetOwner());
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "outer.0 outer.1 outer.2 ");
}

TEST_F(LayoutTest, AScreenCanBeReadAsText)
{
    ShowTemplate(
        R"({ "name": "Bar", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster", "Enabled": false } ], "children": [
        { "name": "Progress", "rect": { "SizeDelta": [400, 20] },
          "components": [ { "type": "Slider", "Value": 0.25, "Fill": { "ref": "Progress/Fill", "type": "UiTransform" } } ],
          "children": [ { "name": "Fill", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "components": [ { "type": "Image" } ] } ] },
        { "name": "Hidden", "active": false },
        { "name": "Status", "rect": { "AnchoredPosition": [0, -50] }, "components": [ { "type": "Text", "Text": "Lädt 25 %" } ] } ] })");
    // The fixture's own canvas would be listed too.
    DestroyNow(m_Canvas->GetOwner());
    // Fill is a quarter of 400, so 100 wide. Status is 100 square and 50 below the middle: 960 -
    // 50 and 540 - 50 - 50. Hidden is inactive and left out.
    EXPECT_EQ(TreeDump::Canvases(), "Bar (0 0 1920 1080) takes no hits\n"
                                    "  Progress (760 530 400 20)\n"
                                    "    Fill (760 530 100 20)\n"
                                    "  Status (910 440 100 100) \"Lädt 25 %\"\n");
}

} // namespace tessel
