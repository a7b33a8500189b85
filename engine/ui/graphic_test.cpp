#include "engine/testing/picture.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/image.h"

namespace tessel {

namespace {

struct Shift : Component, IMeshModifier {
    void ModifyMesh(VertexList& vertices) override { vertices.MoveQuad(m_Quad, {200, 0}); }
    int m_Quad = 0;
};

class GraphicTest : public UiTest {
protected:
    int64_t RebuildsInAFrame()
    {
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
    m_Image->GetRect()->SetAnchoredPosition({5, 5});
    EXPECT_EQ(RebuildsInAFrame(), 0);
    m_Image->GetRect()->SetSizeDelta({10, 10});
    EXPECT_EQ(RebuildsInAFrame(), 1);
    m_Image->SetEnabled(false);
    m_Image->SetTint(Color::Black());
    EXPECT_EQ(RebuildsInAFrame(), 0);
    m_Image->SetEnabled(true);
    EXPECT_EQ(RebuildsInAFrame(), 1);
}

TEST_F(GraphicTest, ThePictureShowsWhatTheModifiersLeft)
{
    auto* shift = m_Image->GetOwner()->Add<Shift>();
    const Picture picture = Picture::OfScreen();
    EXPECT_EQ(picture.At(960, 540), Color32(0, 0, 0));
    for (int along = -50; along < 50; ++along) // where the two triangles meet, no pixel is drawn twice or left out
        EXPECT_EQ(picture.At(1160 + along, 540 + along), Color32(128, 0, 0));

    shift->m_Quad = 1;
    m_Image->RebuildNow();
    EXPECT_EQ(m_Errors.size(), 1u);
}

} // namespace tessel
