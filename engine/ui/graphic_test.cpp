/*
 * Checks when a graphic's vertices are built again, which setup faults are reported, and which
 * pixels a box shows. The fixture puts one half transparent red image on a canvas, and the tests
 * change its rectangle, fill, sprite or layer. Rebuilds are counted, errors are read from a list,
 * and the rest is judged by single pixels of a captured picture, with y up and the middle at (960,
 * 540).
 */
#include "engine/assets/image_file.h"
#include "engine/testing/picture.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/image.h"

namespace tessel {

namespace {

// Moves one quad 200 to the right, twice the box's width, so that its old place is left bare.
struct Shift : Component, IMeshModifier {
    void ModifyMesh(VertexList& vertices) override { vertices.MoveQuad(m_Quad, {200, 0}); }
    int m_Quad = 0;
};

class GraphicTest : public UiTest {
protected:
    int64_t RebuildsInAFrame()
    {
        // The counter runs over all graphics and is not reset, so the difference gives the
        // rebuilds of this frame.
        const int64_t before = Graphic::GetRebuildCount();
        Engine::RunFrame();
        return Graphic::GetRebuildCount() - before;
    }
    SceneObject* m_Root =
        ShowTemplate(R"({ "name": "Root", "components": [ { "type": "UiTransform" }, { "type": "Canvas" } ],
        "children": [ { "name": "Box", "components": [ { "type": "UiTransform" }, { "type": "Image", "Tint": [1, 0, 0, 0.5] } ] } ] })");
    Image* m_Image = m_Root->GetInChildren<Image>();
};

} // namespace

TEST_F(GraphicTest, OnlyAChangeRebuilds)
{
    EXPECT_EQ(RebuildsInAFrame(), 1);
    m_Image->SetTint(m_Image->GetTint());
    // Moving leaves the local rectangle as it was, so nothing is built, whereas the new size below
    // costs one rebuild.
    m_Image->GetRect()->SetAnchoredPosition({5, 5});
    EXPECT_EQ(RebuildsInAFrame(), 0);
    m_Image->GetRect()->SetSizeDelta({10, 10});
    EXPECT_EQ(RebuildsInAFrame(), 1);
    // The black tint is written while the image is off: that frame builds nothing, and the one
    // after enabling builds once.
    m_Image->SetEnabled(false);
    m_Image->SetTint(Color::Black());
    EXPECT_EQ(RebuildsInAFrame(), 0);
    m_Image->SetEnabled(true);
    EXPECT_EQ(RebuildsInAFrame(), 1);
}

TEST_F(GraphicTest, AForgottenRectIsToldOnceWithItsObject)
{
    const std::string image = R"("components": [ { "type": "Image" } ])";
    const std::string stretched = R"("rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },)";
    const std::string canvas = R"("components": [ { "type": "Canvas" } ],)";
    struct Case {
        std::string m_Object, m_Line;
    };
    // The third message names "Group" although "Back" lies between, because "Back" has a rectangle
    // of its own. In the last case a similar gap stays silent, as the image under it does not
    // stretch.
    for (auto& [object, line] : std::vector<Case>{
             {image, ""}, // on no canvas
             {R"("rect": {},)" + canvas + R"("children": [ { "name": "Icon", )" + image + "} ]",
              "Image on \"Icon\": nothing of it is seen: its object has no \"rect\" (UiTransform) | "},
             {R"("rect": {},)" + canvas + R"("children": [ { "name": "Group", "children": [ { "name": "Back", )" +
                  stretched + R"("children": [ { "name": "Icon", )" + stretched + image + "} ] } ] } ]",
              "Image on \"Icon\": it stretches over \"Group\", which has no \"rect\" | "},
             {R"("name": "Sheet", )" + canvas + R"("children": [ { "rect": {}, )" + image + "} ]",
              "Canvas on \"Sheet\": it does not fit itself to the screen: its object has no \"rect\" | "},
             {R"("children": [ { "rect": {},)" + canvas + R"("children": [ { "children": [ { "rect": {}, )" + image +
                  "} ] }, {" + stretched + image + "} ] } ]",
              ""}}) {
        m_Errors.clear();
        SceneObject* shown = ShowTemplate(("{" + object + "}").c_str());
        Engine::RunFrame();
        // Marked again, the graphics are due a second time, and still the fault must stand in the
        // list once.
        for (Graphic* graphic : shown->AllInChildren<Graphic>())
            graphic->SetVerticesDirty();
        Engine::RunFrame();
        EXPECT_EQ(m_Errors, line.empty() ? std::vector<std::string>() : std::vector{line}) << object;
        DestroyNow(shown);
    }
}

TEST_F(GraphicTest, AFillGrowsFromItsOrigin)
{
    struct Case {
        FillMethod m_Method;
        FillOrigin m_Origin;
        bool m_Clockwise;
        const char* m_Eighths; // that are drawn, clockwise from the top
    };
    m_Image->SetFillAmount(3 / 8.0f);
    // HalfRadial from the bottom turns about the middle of the lower edge, from left over top: 3/8
    // of 180 degrees is 67.5, which takes in the fifth to seventh samples.
    for (const Case& fill : {Case{FillMethod::Horizontal, FillOrigin::Right, true, ".##....."},
                             Case{FillMethod::Vertical, FillOrigin::Top, true, "#......#"},
                             Case{FillMethod::Radial, FillOrigin::Top, true, "###....."},
                             Case{FillMethod::Radial, FillOrigin::Left, false, "...###.."},
                             Case{FillMethod::HalfRadial, FillOrigin::Bottom, true, "....###."},
                             Case{FillMethod::HalfRadial, FillOrigin::Right, false, "##.....#"},
                             Case{FillMethod::CornerRadial, FillOrigin::Bottom, true, "#....###"},
                             Case{FillMethod::CornerRadial, FillOrigin::Left, false, "...####."}}) {
        m_Image->SetFillMethod(fill.m_Method);
        m_Image->SetFillOrigin(fill.m_Origin);
        m_Image->SetFillClockwise(fill.m_Clockwise);
        const Picture picture = Picture::OfScreen();
        std::string drawn;
        for (const auto& [x, y] :
             {std::pair{5, 45}, {45, 5}, {45, -5}, {5, -45}, {-5, -45}, {-45, -5}, {-45, 5}, {-5, 45}})
            drawn += picture.At(960 + x, 540 + y) == Color32(0, 0, 0) ? '.' : '#';
        EXPECT_EQ(drawn, fill.m_Eighths);
    }
}

TEST_F(GraphicTest, ThePictureShowsWhatTheModifiersLeft)
{
    auto* shift = m_Image->GetOwner()->Add<Shift>();
    const Picture picture = Picture::OfScreen();
    EXPECT_EQ(picture.At(960, 540), Color32(0, 0, 0));
    // Half red over black gives 128 when drawn once; a pixel drawn twice would come out near 192.
    for (int along = -50; along < 50; ++along) // where the two triangles meet, no pixel is drawn twice or left out
        EXPECT_EQ(picture.At(1160 + along, 540 + along), Color32(128, 0, 0));

    // The box has one quad, number 0. Asking for number 1 is reported as an error and does not
    // leave RebuildNow as an exception.
    shift->m_Quad = 1;
    m_Image->RebuildNow();
    EXPECT_EQ(m_Errors.size(), 1u);
}

TEST_F(GraphicTest, ThePictureShowsWhatLiesOnACanvasOfAnotherLayerInside)
{
    auto* camera = (new SceneObject("Eye"))->Add<Camera>();
    camera->SetCullingMask(1 << m_Root->GetLayer());
    m_Root->Get<Canvas>()->SetWorldCamera(camera);
    SceneObject* box = m_Image->GetOwner();
    box->Add<Canvas>();
    box->SetLayer(m_Root->GetLayer() + 1);
    // The layer of the outer canvas decides: the box shows although the mask leaves its own layer
    // out, and vanishes when the mask holds that layer alone.
    EXPECT_NE(Picture::OfScreen().At(960, 540), Color32(0, 0, 0));
    camera->SetCullingMask(1 << box->GetLayer());
    EXPECT_EQ(Picture::OfScreen().At(960, 540), Color32(0, 0, 0));
}

TEST_F(GraphicTest, BordersThatDoNotFitShrink)
{
    Pixels pixels(8, 8);
    for (size_t i = 0; i < pixels.m_Colors.size(); ++i)
        pixels.m_Colors[i] = i < 32 ? Color32(0, 255, 0) : Color32(0, 0, 255); // the top row first
    auto* texture = new Texture;
    texture->LoadImage(ImageFile::EncodePng(pixels));
    auto* sprite = new Sprite(texture);
    sprite->SetBorder({4, 4, 4, 4});
    m_Image->SetSprite(sprite);
    m_Image->SetTint(Color::White());
    // The upper and lower borders want 4 + 4 in a height of 4, so each shrinks to 2: y from 540 to
    // 542 is green and from 538 to 540 blue.
    m_Image->GetRect()->SetSizeDelta({40, 4});
    const Picture picture = Picture::OfScreen();
    EXPECT_GT(picture.At(960, 541).g, 200);
    EXPECT_GT(picture.At(960, 538).b, 200);
}

} // namespace tessel
