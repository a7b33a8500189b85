/*
 * Runs the text and image effects on a canvas and checks what they leave in vertices, positions,
 * materials and strings. Components are described in JSON and shown, scripts change them through
 * `it`, the component shown last, and Frames lets time pass before the results are read. The
 * expected numbers rest on a few measures: a frame moves a speed of 60 by one unit, and a Latin
 * letter at font size 20 is 10 units wide.
 */
#include "engine/testing/screen_rect.h"
#include "engine/ui/content_fitter.h"
#include "engine/ui/image.h"
#include "src/ui/text/effects/art_font.h"
#include "src/ui/text/effects/extend_text.h"
#include "src/ui/text/effects/revolving_text.h"
#include "src/ui/text/effects/rolling_text.h"
#include "src/ui/text/effects/scroll_fade_image.h"
#include "src/ui/text/effects/spacing_text.h"
#include "src/ui/text/effects/typewriter_text.h"
#include "src/ui/text/effects/ui_no_break_space.h"
#include "src/ui/text/effects/ui_text_width_limit.h"
#include "src/ui/text/rich/ui_rich_text.h"
#include "src/ui/text/text_test_base.h"
#include "src/ui/text/ui_localization_text.h"

using namespace tessel;
using testing::ElementsAre, testing::FloatNear, testing::HasSubstr;

namespace {

class TextEffectsTest : public UiTextTest {
protected:
    TextEffectsTest()
    {
        Place();
        StartScripts();
    }
    // A centred label, and the effect beside it.
    template <class Effect>
    Text* Label(const std::string& effect, const std::string& text = "")
    {
        // ReadFromStringTable is off here, so the text is shown as the test writes it and its
        // width can be counted from its letters.
        const std::string label = R"({ "type": "UILocalizationText", "ReadFromStringTable": false, "FontSize": 20,
                                       "Alignment": 4, "Text": ")" +
                                  text + "\" }, ";
        return Show<Effect>(label + effect)->GetOwner()->template Get<Text>();
    }
    // A blank has no quad and so no entry: "ab c" gives three edges.
    static std::vector<float> LeftEdges(const Graphic* text)
    {
        std::vector<float> edges;
        for (int quad = 0; quad < text->GetVertices().QuadCount(); ++quad)
            edges.push_back(text->GetVertices().Get(4 * quad).m_Position.x);
        return edges;
    }
    // The frame refers to its child by name. The text goes through the string table, so "summit"
    // is shown as "the summit", ten letters and 100 units wide.
    template <class Frame>
    SceneObject* Revolver(const std::string& fields, const std::string& text)
    {
        return Show<Frame>(R"({ "RevolvingTarget": { "ref": "Line", "type": "Text" }, )" + fields + " }",
                           R"({ "name": "Line", "rect": {}, "components": [ { "type": "UILocalizationText",
                                "FontSize": 20, "Text": ")" +
                               text + "\" } ] }")
            ->GetOwner();
    }
    // Child 0 is the target and child 1 the copy, which is cloned into the frame after it.
    static float XOf(SceneObject* frame, int child)
    {
        return frame->GetTransform()->Child(child)->GetLocalPosition().x;
    }
};

} // namespace

TEST_F(TextEffectsTest, AnImageFadesAcrossTheBand)
{
    auto* image = Show<ScrollFadeImage>(R"({ "type": "Image", "Tint": [1, 0, 0, 0.8] }, { "type": "ScrollFadeImage" })")
                      ->GetOwner()
                      ->Get<Image>();
    // The cases build on each other, as a field keeps its value until a later case sets it. An
    // opacity of 0.8 is an alpha of 204, and 0.6 of that is 122.
    const std::pair<const char*, const char*> cases[] = {
        // height:alpha, up the left edge and down the right one
        {"", "0:122 30:0 100:0 100:0 30:0 0:122 "},
        {"it.Value = 1", "0:204 100:204 100:204 100:204 100:204 0:204 "},
        {"it.Value = 0.8 it.UpToDown = false", "0:0 70:0 100:122 100:122 70:0 0:0 "},
        {"it.Value = 0.5 it.FadeWidth = 0.2", "0:0 40:0 60:204 100:204 100:204 60:204 40:0 0:0 "},
        {"it.Value = 7 it.FadeWidth = 0", "0:0 100:0 100:204 100:204 100:204 100:204 100:0 0:0 "},
        {"it.FadeWidth = 1", "0:204 100:204 100:204 0:204 "}};
    for (auto [code, expected] : cases) {
        Run(code);
        image->RebuildNow();
        std::string outline;
        // The image is 100 high around its middle, so adding 50 makes the heights run from 0 to
        // 100.
        for (int i = 0; i < image->GetVertices().Count(); ++i)
            outline += Format("{0:0}:{1} ", image->GetVertices().Get(i).m_Position.y + 50,
                              image->GetVertices().Get(i).m_Color.a);
        EXPECT_EQ(outline, expected) << code;
    }
    // The missing list and the empty one must not stop the script. The rectangle then gets four
    // rows of two vertices.
    EXPECT_EQ(Run(R"(local list = VertexList.New()
                     it.FadeWidth, it.Value = 0.2, 0.5
                     it:ModifyMesh(nil) it:ModifyMesh(list)
                     list:AddRect(Rect.New(0, 0, 9, 9), Color.New(1, 1, 1, 1))
                     it:ModifyMesh(list)
                     return tostring(list.Count))"),
              "8");
    // Three vertices are less than a quad, so the mesh has to stay as it is.
    VertexList triangle;
    for (int i = 0; i < 3; ++i)
        triangle.Add({});
    image->GetOwner()->Get<ScrollFadeImage>()->ModifyMesh(triangle);
    EXPECT_EQ(triangle.Count(), 3);
}

TEST_F(TextEffectsTest, ALineRollsOnlyWhileItIsTooWide)
{
    Text* text = Label<RollingText>(R"({ "type": "RollingText", "Speed": 60 })");
    Frames(1);
    // These 21 units are 210 wide in a rectangle of 200, so the line rolls, and with the default
    // Space a round is 250.
    Run("it:RefreshText('a' .. string.rep(' ', 19) .. 'b')");
    Frames(5);
    EXPECT_THAT(LeftEdges(text), ElementsAre(FloatNear(-105, 0.01f), FloatNear(95, 0.01f)));
    // At an offset of 15 the first letter's right edge is at -105, past the border at -100, so it
    // is drawn a round further on, at 135.
    Frames(10); // the first has left, and follows the last after the gap
    EXPECT_THAT(LeftEdges(text), ElementsAre(FloatNear(135, 0.01f), FloatNear(85, 0.01f)));
    // That makes 253 frames. The offset goes back to 0 at the 250th or the 251st, depending on
    // rounding, which puts the letter at -103 or -102.
    Frames(238);
    EXPECT_NEAR(LeftEdges(text)[0], -102.5, 1);

    // Cloned while the original rolls: the clone has to come to rest with the label's own
    // alignment and wrapping, not with those for rolling.
    const auto* clone = Clone(*text->GetOwner(), m_Canvas->GetTransform())->Get<Text>();
    clone->GetOwner()->Get<RollingText>()->RefreshText(u"a");
    EXPECT_EQ(clone->GetAlignment(), 4);
    EXPECT_TRUE(clone->GetWrap());

    text->GetRect()->SetSizeDelta({210, 100}); // exactly as wide
    Frames(1);
    EXPECT_EQ(text->GetAlignment(), 4);
    EXPECT_TRUE(text->GetWrap());
    // A line at rest must not mark its vertices, so the count of rebuilds stands still.
    const int64_t before = Graphic::GetRebuildCount();
    Frames(3);
    EXPECT_EQ(Graphic::GetRebuildCount(), before);
}

TEST_F(TextEffectsTest, ATypewriterShowsAtMostALetterAFrame)
{
    Text* text = Label<TypewriterText>(R"({ "type": "TypewriterText" })", "hidden");
    auto shownAfter = [&](int frames) {
        Frames(frames);
        return text->GetVertices().QuadCount();
    };
    // The label's own text stays hidden until RefreshText is called.
    EXPECT_EQ(shownAfter(30), 0);
    // The duration is shared out among the four characters, the blank included: 0.96 / 4 = 0.24.
    EXPECT_EQ(Run("it.FixedTime, it.Duration = true, 0.96 it:RefreshText('ab 数') return ('%.2f'):format(it.stepTime)"),
              "0.24");
    // 31 frames are about 0.52 seconds, enough for two steps of 0.24.
    EXPECT_EQ(shownAfter(31), 2);
    // All four characters are out by now, but the blank has no quad.
    EXPECT_EQ(shownAfter(60), 3);
    // Without a step time two frames still show only two letters.
    Run("it.Duration, it.stepTime = 0, 0 it:RefreshText('ab 数')");
    EXPECT_EQ(shownAfter(2), 2);
    Run("it:RefreshText(nil)");
    EXPECT_EQ(shownAfter(2), 0);
}

TEST_F(TextEffectsTest, TwoCopiesRevolveOneBehindTheOther)
{
    SceneObject* frame = Revolver<RevolvingText>(R"("type": "RevolvingText", "Speed": 600)", "summit"); // 100 wide
    // The text starts at -50 and the copy at 100; one frame at this speed takes both 10 units to
    // the left.
    Frames(1);
    EXPECT_NEAR(XOf(frame, 0), -60, 0.01);
    EXPECT_NEAR(XOf(frame, 1), 90, 0.01);
    // A hundred frames cover 1000 units and a round is 300, so both texts jump back several times,
    // from their first tweens and from the endless ones.
    for (int frames = 0; frames < 100; ++frames, Frames(1)) {
        EXPECT_NEAR(std::abs(XOf(frame, 0) - XOf(frame, 1)), 150, 10.01); // a frame's way
        EXPECT_GE(std::min(XOf(frame, 0), XOf(frame, 1)), -150.01);
    }
    EXPECT_EQ(Shown(frame->GetTransform()->Child(1)->GetOwner()->Get<Text>()), "the summit");

    // The clone brings along a copy that says "the summit"; OnStart must replace it with one of
    // the changed target.
    SceneObject* clone = Clone(*frame, m_Canvas->GetTransform());
    clone->GetInChildren<Text>()->SetText(u"valley");
    Frames(1);
    EXPECT_EQ(Shown(clone->GetTransform()->Child(1)->GetOwner()->Get<Text>()), "valley");
}

TEST_F(TextEffectsTest, TheCopyHandsItsLinksOn)
{
    Place();
    StartScripts();
    const std::pair<const char*, const char*> cases[] = {{"UILocalizedTMP", "<link=a>wwwwwwwwww</link>"},
                                                         {"UIRichText", "<a href=a>wwwwwwwwww</a>"}};
    for (const auto& [type, text] : cases) {
        // Without a Speed the copy stands still at its start and can be tapped at a known place.
        SceneObject* frame =
            Show<RevolvingText>(R"({ "type": "RevolvingText", "RevolvingTarget": { "ref": "Text", "type": "Text" } })",
                                R"({ "name": "Text", "rect": {}, "components": [ { "type": ")" + std::string(type) +
                                    R"(", "FontSize": 20, "m_HasBeenLocalized": true, "Text": ")" + text +
                                    R"(" }, { "type": "UILinkSelectorTMP" } ] })")
                ->GetOwner();
        Frames(2);
        ASSERT_EQ(frame->GetTransform()->ChildCount(), 2);
        // The handlers are set only after the copy was made, so the copy must look for them at the
        // tap. For UILocalizedTMP the same function is also given to the selector.
        Run(R"(heard = ''
               it.RevolvingTarget.onHrefClick = function(id) heard = heard .. id end
               if it.RevolvingTarget.Owner:Get('UILocalizedTMP') then
                   it.RevolvingTarget.Owner:Get('UILinkSelectorTMP'):SetLinkSelectCallback(it.RevolvingTarget.onHrefClick)
               end)");
        const Rect copy = ScreenRect(frame->GetTransform()->Child(1)->Place(), nullptr);
        PointerPlayer::Tap({copy.x + copy.width / 2, copy.YMax() - 10});
        // The tap is heard once through onHrefClick and, for UILocalizedTMP, a second time through
        // the selector.
        EXPECT_EQ(Run("return heard"), type == std::string("UIRichText") ? "a" : "aa");
        DestroyNow(frame);
    }
    // Both frames lack a Speed, which OnStart reports; that is not what this test is about.
    TakeComplaints();
}

TEST_F(TextEffectsTest, OnlyATextThatDoesNotFitRevolves)
{
    SceneObject* frame = Revolver<RevolvingTextWithDynamicScroll>(
        R"("type": "RevolvingTextWithDynamicScroll", "Speed": 60, "Spacing": 40, "useMaxWidth": true)", "summit");
    Frames(2);
    // The text is 100 wide and below the maxWidth of 200, so the frame asks for 100, the text fits
    // exactly, and no copy is made.
    EXPECT_EQ(frame->Get<LayoutElement>()->GetPreferredSize().x, 100);
    EXPECT_EQ(frame->GetTransform()->ChildCount(), 1);
    // The second round has to start from the same places, although an endless tween is running by
    // then: the refresh must stop it.
    for (int round = 0; round < 2; ++round) {
        Run("it.RevolvingTarget:SetText(string.rep('w', 30)) it:OnRefreshRevolving()");
        Frames(10);
        EXPECT_EQ(frame->GetTransform()->ChildCount(), 2);
        // A text of 300 in a frame of 200 starts at 50, the copy a pitch of 300 + 40 behind it at
        // 390; ten frames take 10 off both.
        EXPECT_NEAR(XOf(frame, 0), 40, 0.01);
        EXPECT_NEAR(XOf(frame, 1), 380, 0.01);
        Frames(400); // the endless tween has taken over
    }
    Run("it.RevolvingTarget.FontSize, it.RevolvingTarget.Tint = 30, Color.New(1, 0, 0, 0) it:OnRefreshRevolving()");
    const Text* copy = frame->GetTransform()->Child(1)->GetOwner()->Get<Text>();
    EXPECT_EQ(copy->GetFontSize(), 30);
    // The colour is handed on, but the copy keeps its own opacity.
    EXPECT_EQ(copy->GetTint(), (Color{1, 0, 0, 1}));
    // The clone takes over the copy it was cloned with and adds no third child.
    EXPECT_EQ(Clone(*frame, m_Canvas->GetTransform())->GetTransform()->ChildCount(), 2);
    // A text that fits again goes back to the middle, and its copy stays as a child but is
    // emptied.
    Run("it.RevolvingTarget.FontSize = 20 it.RevolvingTarget:SetText('w') it:OnRefreshRevolving()");
    Frames(10);
    EXPECT_EQ(XOf(frame, 0), 0);
    EXPECT_EQ(Shown(frame->GetTransform()->Child(1)->GetOwner()->Get<Text>()), "");
    EXPECT_EQ(TakeComplaints(), "");

    Run("it.Speed = 0 it.RevolvingTarget:SetText(string.rep('w', 30)) it:OnRefreshRevolving()");
    Frames(10);
    // The text still gets its start, (300 - 200) / 2, and stays there.
    EXPECT_EQ(XOf(frame, 0), 50);
    EXPECT_EQ(TakeComplaints(), "RevolvingTextWithDynamicScroll on \"Label\": needs a Speed above 0\n");
}

TEST_F(TextEffectsTest, AnArtFontsLineFollowsItsText)
{
    Text* text = Label<ArtFont>(R"({ "type": "ArtFont" })");
    Frames(3);
    // Without its shader the effect leaves the text's material alone, and three frames bring a
    // single complaint.
    EXPECT_FALSE(text->GetMaterial());
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("[^/]*K4V/UI/ArtFont[^/]*")); // asked for once

    (new Shader)->SetName("K4V/UI/ArtFont");
    auto* former = new Material;
    text->SetMaterial(former);
    // Only enabling it again makes the component look for the shader once more.
    Run("it.Enabled = false it.Enabled = true");
    auto pixels = [&](const char* name) { return std::lround(text->GetMaterial()->Get(name).To<float>() * 1080); };
    text->GetRect()->SetAnchoredPosition({0, 100});
    Frames(1);
    // The text is 100 high and its middle lies at 540 + 100 of 1080, so its lower edge is at 590,
    // and half of the way up is 640.
    EXPECT_EQ(pixels("_DivisionBegin"), 590);
    EXPECT_EQ(pixels("_DivisionEnd"), 640);
    // The division is held at 1, and an upper border of 0.25 then puts the line at 590 + 25.
    EXPECT_EQ(Run("it.Division = 2 it.UpBorder = 0.25 it.UpColor = it.DownColor return tostring(it.Division)"), "1");
    EXPECT_EQ(pixels("_DivisionEnd"), 615);
    EXPECT_EQ(Color32(text->GetMaterial()->Get("_UpColor").To<Color>()), Color32(255, 235, 4));
    EXPECT_EQ(Run("it.DownBorder = 0.5 it:UpdateValue() return tostring(it.DownBorder)"), "0.25");
    EXPECT_EQ(pixels("_DivisionEnd"), 690);

    // The clone must give back the material from before the effect, not the one that the
    // original's effect has made.
    const Text* clone = Clone(*text->GetOwner(), m_Canvas->GetTransform())->Get<Text>();
    clone->GetOwner()->Get<ArtFont>()->SetEnabled(false);
    EXPECT_EQ(clone->GetMaterial(), former);
    // This reference does not keep the material alive: it is empty at the end because disabling
    // the effect destroys its material.
    const Ref<Material> own = text->GetMaterial();
    // A change made while the effect is disabled must not bring its material back.
    Run("it.Enabled = false it.Division = 0");
    Frames(1);
    EXPECT_EQ(text->GetMaterial(), former);
    EXPECT_FALSE(own);
}

TEST_F(TextEffectsTest, TextsAndRectanglesAreFittedToEachOther)
{
    Text *spread = Label<SpacingText>(R"({ "type": "SpacingText" })", "abc"),
         *single = Label<SpacingText>(R"({ "type": "SpacingText" })", "a"),
         *words = Label<SpacingText>(R"({ "type": "SpacingText" })", "ab c");
    auto* waving = Show<Text>(R"({ "type": "AnimationText", "Text": "abc" })");
    auto* jittering =
        Show<Text>(R"({ "type": "AnimationText", "m_AnimationType": 2, "Text": "abcde" }, { "type": "SpacingText" })");
    Frames(1);
    // Three letters of 10 leave 170 of the 200 units, so each of the two gaps gets 85 and the
    // second letter stands at -100 + 10 + 85.
    EXPECT_THAT(LeftEdges(spread), ElementsAre(-100, -5, 90));
    EXPECT_THAT(LeftEdges(single), ElementsAre(-100));
    // The blank makes three gaps of (200 - 40) / 3 = 53.33. The last letter is moved by all three
    // and still ends at the right edge.
    EXPECT_THAT(LeftEdges(words), ElementsAre(-100, FloatNear(-36.67f, 0.01f), 90)); // a blank is spread, too
    // Five letters 7 wide leave gaps of 41.25, which puts the third at -100 + 2 * 48.25 = -3.5;
    // the tolerance is for the jitter.
    EXPECT_NEAR(LeftEdges(jittering)[2], -3.5f, 1.5f);
    EXPECT_THAT(LeftEdges(waving), ElementsAre(-100, -93, -86));
    // The wave starts from the letter's top at 50 and takes its phase from the left edge at -100.
    EXPECT_NEAR(waving->GetVertices().Get(0).m_Position.y, 50 + 4 * std::sin(10 * Time::Now() - 100.0f / 30), 0.001);

    Text* unbroken = Label<UINoBreakSpace>(R"({ "type": "UINoBreakSpace" })", "a b");
    EXPECT_EQ(unbroken->GetText(), u"a\u00A0b");
    // Texts set later have to be changed, too, not just the first one.
    unbroken->SetText(u"a b c");
    EXPECT_EQ(unbroken->GetText(), u"a\u00A0b\u00A0c");
    Run("StringTable.Get = function(key) return key == 'a key' and 'its text' or key end");
    // The key may stand in either field. The effect comes before its label here, and the blank of
    // the looked-up text must be replaced all the same.
    for (const char* label : {R"("Text": "a key")", R"("Text": "a text", "m_KeyString": "a key")"})
        EXPECT_EQ(
            Show<Text>(R"({ "type": "UINoBreakSpace" }, { "type": "UILocalizationText", )" + std::string(label) + " }")
                ->GetText(),
            u"its\u00A0text");

    UIRichText::funLoadSprite = [](const std::string&) { return new Sprite(nullptr, {0, 0, 9, 9}); };
    // Blanks within a tag have to stay, or the tag could not be read; "< i" is no tag, so its
    // blank is replaced.
    const char* rich = R"({ "type": "UIRichText", "ReadFromStringTable": false, "Text":
        "a b <sprite=c size=9 /> <a href=x>d e</a> <anim type=2>f g</anim> <b>h</b> < i" }, { "type": "UINoBreakSpace" })";
    EXPECT_EQ(
        Show<Text>(rich)->GetText(),
        u"a\u00A0b\u00A0<quad material=1 size=9 width=1 />\u00A0<color=#0000FF>d\u00A0e</color>\u00A0f\u00A0g\u00A0"
        u"<b>h</b>\u00A0<\u00A0i");

    const std::string limit = R"({ "type": "UITextWidthLimit", "maxWidth": 40 })";
    // A text of 30 keeps its own width, while the next one, 50 wide, is held at 40.
    EXPECT_EQ(Label<UITextWidthLimit>(limit, "abc")->GetLocalRect().width, 30);
    auto* label = static_cast<UILocalizationText*>(Label<Text>(limit, "abc数"));
    EXPECT_EQ(label->GetLocalRect().width, 40);
    // The last character is 20 wide and would make 50. At a limit of exactly 50 the text counts as
    // fitting, as the next check shows.
    EXPECT_EQ(ExtendText::StripLength(*label, 49), u"abc");
    EXPECT_EQ(Run("return tostring(ExtendText.StringEllipsis(it, 49)) .. tostring(ExtendText.StringEllipsis(it, 50))"),
              "truefalse");
    // The exception thrown for a missing text has to reach the script as an error that pcall can
    // catch.
    EXPECT_THAT(Run("return select(2, pcall(ExtendText.StringEllipsis, nil, 1))"), HasSubstr("there is no text"));
}

TEST_F(TextEffectsTest, AnEffectWithoutItsTextSaysSoOnce)
{
    // Each effect is shown alone, with no text or image beside it. Three frames give a repeated
    // complaint time to show up, and the pattern allows just one line.
    for (const std::string type : {"RollingText", "SpacingText", "UINoBreakSpace", "RevolvingText",
                                   "RevolvingTextWithDynamicScroll", "ArtFont", "TypewriterText", "ScrollFadeImage"}) {
        Show<Component>(R"({ "type": ")" + type + "\" }");
        Frames(3);
        // These three put up with the lack in silence.
        const bool needsOne = type != "ArtFont" && type != "TypewriterText" && type != "ScrollFadeImage";
        EXPECT_THAT(TakeComplaints(), testing::MatchesRegex(needsOne ? type + " [^\n]*needs [^\n]*\n" : "")) << type;
    }
}
