/*
 * Drives a rich text label in a running scene: markup goes in, and the tests look at the engine
 * markup, the recorded positions, the child images and the mesh that come out. The fixture
 * supplies an atlas with a coin of 24 by 24 and a gem of 8 by 8, whose sizes return in the
 * expected values. Letters are 10 wide at the font size used, so the x of a picture can be added
 * up by hand.
 */
#include "src/ui/text/rich/ui_rich_text.h"

#include "src/ui/text/rich/reference_patterns.h"
#include "src/ui/text/text_test_base.h"

using namespace tessel;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class RichTextTest : public UiTextTest {
protected:
    RichTextTest()
    {
        Place({{"bundles/icons/chat.spriteatlas", R"({ "Texture": { "asset": "icons.png" }, "Sprites": [
                    { "Name": "coin", "Rect": [0, 0, 24, 24] }, { "Name": "gem", "Rect": [0, 0, 8, 8] } ] })"},
               {"bundles/ui/line.prefab", R"({ "name": "Line", "rect": {}, "components": [ { "type": "UIRichText",
                    "Text": "<sprite=coin />", "m_SpriteAtlasName": "chat" } ] })"}});
        StartScripts();
        m_Text = Show<UIRichText>(R"({ "type": "UIRichText", "FontSize": 20, "m_SpriteAtlasName": "chat" })");
        Frames(1);
    }
    std::string Set(const std::string& text)
    {
        m_Text->SetText(text);
        Frames(1);
        return Shown(m_Text);
    }
    // "coin@x,y" for each picture that shows: its bottom left corner, from the top left of the text.
    static std::string Pictures(UIRichText* text)
    {
        // Local positions start at the pivot. With that in the middle, 100 and 50 shift them to
        // the top left corner.
        std::string all;
        for (Image* image : text->GetOwner()->AllInChildren<Image>())
            if (const Vec2 at = text->GetTransform()->ToLocal(image->GetRect()->GetWorldCorners()[0]);
                image->IsRunning())
                all += Format("{0}@{1:0},{2:0} ", image->GetSprite()->GetName(), at.x + 100, at.y - 50);
        return all;
    }
    std::string Pictures() { return Pictures(m_Text); }

    UIRichText* m_Text;
};

} // namespace

TEST_F(RichTextTest, ThePassesWriteTheEnginesMarkup)
{
    // The first size is rounded to seven digits, the gem has its own 8, and 50% of 24 is 12.
    EXPECT_EQ(Set("a<sprite=coin size=32.123456789 />b c<sprite=gem /><sprite=coin size=50% />"),
              "a<quad material=1 size=32.12346 width=1 />b c<quad material=2 size=8 width=1 />"
              "<quad material=3 size=12 width=1 />");
    // Before the first picture stands a, before the others a, b and c; the blank does not count.
    EXPECT_THAT(m_Text->ImageMarkIndexes(), ElementsAre(1, 3, 3));
    EXPECT_EQ(Set("abc<a href=x>defg</a>"), "abc<color=#0000FF>defg</color>");
    EXPECT_EQ(m_Text->HrefInfos().at(0).m_StartIndex, 72);
    EXPECT_EQ(m_Text->HrefInfos().at(0).m_EndIndex, 87);
    // The last type is written small and is no number: its word stays, but only two spans come of
    // it.
    EXPECT_EQ(Set("<anim type=Wave>ab</anim>c<anim type=1>de</anim><anim type=wave>f</anim>"), "abcdef");
    ASSERT_EQ(m_Text->AnimationInfos().size(), 2u);
    EXPECT_EQ(m_Text->AnimationInfos()[1].m_StartIndex, 3u);
    EXPECT_EQ(m_Text->AnimationInfos()[1].m_EndIndex, 5u);
    EXPECT_EQ(Set(""), "");
    EXPECT_TRUE(m_Text->AnimationInfos().empty());
    EXPECT_EQ(TakeComplaints(), "");

    std::string eight;
    for (int i = 0; i < 8; ++i)
        eight += "<sprite=gem />";
    EXPECT_TRUE(Set(eight + "!").ends_with("material=7 size=8 width=1 />!"));
    EXPECT_THAT(TakeComplaints(), testing::StartsWith("[UIRichText] Cannot exceed 7 images! "));
}

TEST_F(RichTextTest, PicturesLieOnTheirPlacesWhateverStandsBefore)
{
    // Letter, blank and hand-written placeholder take 10 each, so the coin lies at 30. Its 24 and
    // the letter b put the gem at 64.
    Set("<b>a</b> <quad material=1 size=10 width=1 /><a href=x><sprite=coin /></a><anim type=9>b</anim><sprite=gem />");
    EXPECT_EQ(Pictures(), "coin@30,-24 gem@64,-16 ");
    // The pivot goes to the bottom left corner while Pictures still adds for the middle, so the
    // same places read 100 and 50 higher.
    m_Text->GetRect()->SetPivot({0, 0});
    Frames(1);
    EXPECT_EQ(Pictures(), "coin@130,26 gem@164,34 ");
    m_Text->GetRect()->SetPivot(Vec2(0.5f));

    // A picture without a sprite is not shown but keeps its given room of 10.
    Set("<sprite=unknown size=10 /><sprite=gem />");
    EXPECT_EQ(Pictures(), "gem@10,-9 ");
    // The animation's type swallows the coin's placeholder. The hand-written one with the same
    // number must not get the picture instead.
    Set("<anim type=<sprite=coin />>a</anim><quad material=1 size=10 width=1 />");
    EXPECT_EQ(Pictures(), "");
    m_Text->SetTruncate(true);
    Set("<sprite=coin />\n\n\n\n<sprite=gem />");
    EXPECT_EQ(Pictures(), "coin@0,-24 ");
}

TEST_F(RichTextTest, TheCountCutsLettersPicturesAndLinks)
{
    // Counted are a, b, the blank, c, the coin and d, but no tag units. A count of 3 gives two
    // quads, as the blank has none. The coin is the fifth, and d with its link box shows when the
    // count is off.
    Set("<b>ab</b> c<sprite=coin /><a href=x>d</a>");
    for (auto [count, quads, pictures, boxes] : {std::tuple{0, 0, "", 0u},
                                                 {3, 2, "", 0},
                                                 {4, 3, "", 0},
                                                 {5, 4, "coin@40,-24 ", 0},
                                                 {-1, 5, "coin@40,-24 ", 1}}) {
        Run("it.ShowCharCount = " + std::to_string(count));
        Frames(1);
        EXPECT_EQ(m_Text->GetVertices().QuadCount(), quads) << count;
        EXPECT_EQ(Pictures(), pictures) << count;
        EXPECT_EQ(m_Text->HrefInfos()[0].m_Boxes.size(), boxes) << count;
    }
}

TEST_F(RichTextTest, ATapOnEitherHalfOfALinkReachesTheScript)
{
    Run(R"(heard = ''
           it.Text = '<anim type=Wave>see</anim> <sprite=coin /> here <a href=map>the old map</a> now'
           it.onHrefClick = function(name) heard = heard .. name .. ' ' end)");
    // Two of the five taps may reach the link; the other three fall beside it and must stay
    // silent.
    for (Vec2 at : {Vec2(990, 580), Vec2(870, 555), Vec2(970, 580), Vec2(910, 555), Vec2(990, 555)})
        PointerPlayer::Tap(at);
    EXPECT_EQ(Run("return heard"), "map map ");
    // The new text clears the list of links while the handler runs, yet the name must still be
    // readable.
    Run("it.onHrefClick = function(name) it.Text = '' heard = name end");
    PointerPlayer::Tap({990, 580});
    EXPECT_EQ(Run("return heard"), "map");
}

TEST_F(RichTextTest, OnlyTheLettersOfASpanMoveAndOnlyTheyCostAMesh)
{
    Set("a<anim type=Wave>b</anim><anim type=Shake>c</anim>");
    // The layout keeps the resting places, while the label's own vertices carry the movement.
    const VertexList& still = m_Text->GetLayout().GetVertices();
    // The farthest that one corner of each letter gets within 60 frames: nothing for a, about 4 up
    // or down for the wave, at most 1 sideways for the shake.
    Vec3 most[3] = {Vec3(0), Vec3(0), Vec3(0)};
    for (int frame = 0; frame < 60; ++frame, Frames(1))
        for (int quad = 0; quad < 3; ++quad)
            most[quad] = glm::max(most[quad], glm::abs(m_Text->GetVertices().Get(4 * quad + 2).m_Position -
                                                       still.Get(4 * quad + 2).m_Position));
    EXPECT_EQ(most[0], Vec3(0));
    EXPECT_EQ(most[1].x, 0);
    EXPECT_NEAR(most[1].y, 4, 0.05);
    EXPECT_THAT(most[2].x, testing::AllOf(testing::Gt(0.1), testing::Le(1)));

    Set("a<sprite=coin /><a href=x>b</a>");
    const int64_t before = Graphic::GetRebuildCount();
    // The same text returns early from SetText, and without spans no frame asks for a mesh.
    Set("a<sprite=coin /><a href=x>b</a>");
    Frames(3);
    EXPECT_EQ(Graphic::GetRebuildCount(), before);
}

TEST_F(RichTextTest, ClonesKeepLinksAndPicturesAndTemplatesGrowNone)
{
    Set("<a href=x>a</a><sprite=coin />");
    auto* copy = Clone(*m_Text->GetOwner(), m_Canvas->GetTransform())->Get<UIRichText>();
    Frames(1);
    EXPECT_EQ(copy->HrefInfos().size(), 1u);
    EXPECT_EQ(Pictures(copy), "coin@10,-24 ");
    // One child: the clone goes on with its copied image and does not make a second.
    EXPECT_EQ(copy->GetTransform()->ChildCount(), 1);
    DestroyNow(m_Text->GetOwner());
    Frames(5);
    EXPECT_TRUE(copy->GetOwner()->GetInChildren<Image>()->GetSprite());
    copy->SetText(u"<sprite=gem />");
    ResourceManager::Instance()->DisposeAll();
    copy->SetText(u"<sprite=coin />");
    ResourceManager::Instance()->DisposeAll();
    // The same text as before: it gets past the early return of SetText only because the atlas has
    // lost its assets.
    copy->SetText(u"<sprite=coin />");
    Frames(15); // the lost sprites are gone by now
    EXPECT_TRUE(copy->GetOwner()->GetInChildren<Image>()->GetSprite());

    const ResRequestPtr request = Sync("line.prefab", LoadType::SceneObject);
    auto* line = request->ObjAs<SceneObject>();
    line->GetTransform()->SetParent(m_Canvas->GetTransform());
    line->SetActive(true);
    EXPECT_EQ(Shown(line->Get<Text>()), "the <quad material=1 size=24 width=1 />");
    // A template stands outside every scene, so its passes wait and make no child images.
    EXPECT_EQ(Sync("line.prefab", LoadType::Asset)->ObjAs<Template>()->Root()->GetTransform()->ChildCount(), 0);
}

TEST_F(RichTextTest, TheLoaderGoesFirstAndMayDoAnything)
{
    auto* star = new Sprite(nullptr, {0, 0, 6, 6});
    star->SetName("star");
    Lua().SetGlobal("star", star);
    Lua().SetGlobal("other", Clone(*m_Text->GetOwner())->Get<UIRichText>());
    // One name changes another label, one changes the label that is being set, and one throws.
    Run(R"(UIRichText.funLoadSprite = function(name)
               if name == 'coin' then other.Text = 'x<sprite=gem />' return star end
               if name == 'self' then it.Text = '<sprite=gem />' return star end
               if name == 'bad' then error('no such picture') end
           end)");
    // The outer text wins over the one that "self" sets, and the failed slot has size 0 and no
    // picture.
    EXPECT_EQ(
        Set("a<sprite=coin />b<sprite=self /><sprite=bad />"),
        "a<quad material=1 size=6 width=1 />b<quad material=2 size=6 width=1 /><quad material=3 size=0 width=1 />");
    EXPECT_EQ(Pictures(), "star@10,-15 star@26,-15 ");
    EXPECT_THAT(TakeComplaints(), HasSubstr("no such picture"));

    // Destroys the label on the first of two names; the passes must then stop without a complaint.
    UIRichText::funLoadSprite = [&](const std::string&) -> Sprite* {
        DestroyNow(m_Text->GetOwner());
        return star;
    };
    m_Text->SetText("<sprite=one /><sprite=two />");
    Frames(1);
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(RichTextTest, ASpriteThatItsAtlasDoesNotHaveIsToldOnce)
{
    TakeComplaints();
    // The set of missed names lasts as long as the process, so this needs a name that no earlier
    // test has missed.
    for (const char* text : {"a <sprite=cion />", "b <sprite=cion />"})
        Set(text);
    EXPECT_EQ(TakeComplaints(), "UIRichText on \"Label\": \"chat.spriteatlas\" has no sprite \"cion\" for its text; "
                                "did you mean \"coin\"?\n");
}

TEST_F(RichTextTest, RandomMarkupHarmsNothing)
{
    std::mt19937 random(2);
    m_Text->SetTruncate(true);
    for (int round = 0; round < 3000; ++round) {
        const std::u16string text = RandomMarkup(random);
        m_Text->SetText(text);
        // About half of the rounds show everything, the others 0 to 39 units. The sizes below
        // start at 0 as well.
        m_Text->SetShowCharCount(random() % 2 ? -1 : int(random() % 40));
        m_Text->GetRect()->SetSizeDelta({random() % 300, random() % 100});
        m_Text->RebuildNow();
        for (int i = 0; i < m_Text->GetVertices().Count(); ++i)
            ASSERT_TRUE(std::isfinite(m_Text->GetVertices().Get(i).m_Position.x)) << ToUtf8(text);
    }
    // The pool is reused from text to text and stops at MAX_IMAGE_COUNT.
    EXPECT_LE(m_Text->GetTransform()->ChildCount(), 7);
    for (const std::string& line : Split(TakeComplaints(), '\n'))
        EXPECT_TRUE(line.empty() || line.starts_with("[UIRichText] Cannot exceed") ||
                    line.find("has no sprite") != std::string::npos)
            << line;
}
