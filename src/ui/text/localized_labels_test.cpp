/*
 * Tests how localized labels, advanced labels and images get their text, font, material and
 * sprite. A test builds its objects from JSON fields, drives them with script lines that reach the
 * object as the global "it", and compares what is shown and which complaints came. Place and
 * StartScripts come first in most tests; where one is late or left out, that is the case under
 * test. Several tests end by checking that nothing loaded is left behind.
 */
#include "engine/ui/widgets/dropdown.h"
#include "src/ui/text/localized_image.h"
#include "src/ui/text/text_test_base.h"
#include "src/ui/text/ui_link_selector_tmp.h"
#include "src/ui/text/ui_localization_text.h"
#include "src/ui/text/ui_localized_tmp.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

class LabelTest : public UiTextTest {
protected:
    // The fields are spliced into the JSON object, so they are members without braces or a comma
    // at the end.
    UILocalizationText* Label(const std::string& fields)
    {
        return Show<UILocalizationText>(R"({ "type": "UILocalizationText", "FontSize": 20, )" + fields + "}");
    }
    static bool IsLatoLoaded()
    {
        // The frames give loads and unloads under way time to finish before the font is looked up.
        Frames(15);
        return Font::Find("Lato") != nullptr;
    }
    const std::string m_Lato = R"("m_CustomFontName": "Lato.prefab")";
};

} // namespace

// Without scripts the key itself shows; once they run, the table of the tests answers with "the "
// before the key.
TEST_F(LabelTest, ShowsItsKeyUntilScriptsAnswer)
{
    Place();
    EXPECT_EQ(Shown(Label(R"("Text": "camp")")), "camp");
    StartScripts();
    // The carriage return inside the key is dropped before the lookup, or the table would not
    // answer with "the camp".
    EXPECT_EQ(Shown(Label(R"("Text": "ca\rmp")")), "the camp");
    // m_KeyString goes before Text when both are given.
    EXPECT_EQ(Shown(Label(R"("Text": "camp", "m_KeyString": "gate")")), "the gate");
    EXPECT_EQ(Shown(Label(R"("Text": "camp", "ReadFromStringTable": false)")), "camp");
    UILocalizationText* empty = Label(R"("Text": "")");
    EXPECT_EQ(Shown(empty), "");
    Run("it:SetText('ready')");
    // The clone shows "ready" and not "the ready": a text set by a script is not taken for a key,
    // in a copy either.
    EXPECT_EQ(Shown(Clone(*empty->GetOwner())->Get<Text>()), "ready");

    // A table that answers nothing and one that throws both leave the key showing, but just the
    // second is reported.
    Run("StringTable.Get = function() end");
    EXPECT_EQ(Shown(Label(R"("Text": "camp")")), "camp");
    EXPECT_EQ(TakeComplaints(), "");
    Run("StringTable.Get = function() error('no table') end");
    EXPECT_EQ(Shown(Label(R"("Text": "camp")")), "camp");
    EXPECT_THAT(TakeComplaints(), HasSubstr("no table"));
}

TEST_F(LabelTest, WhatAScriptSetsBeforeTheFirstShowStays)
{
    Place();
    StartScripts();
    // Three cases for each type: a text set over a key shows as it is, a text set where there is
    // no key is looked up itself, and assigning m_KeyString, even to its own value, makes the key
    // count again.
    for (const std::string type : {"UILocalizationText", "UILocalizedTMP", "UIRichText"})
        for (const auto& [key, script, shown] :
             {std::tuple{R"(, "m_KeyString": "welcome")", "it.Text = 'Ann'", "Ann"},
              {"", "it.Text = 'Ann'", "the Ann"}, // without a key it is one itself
              {R"(, "m_KeyString": "welcome")", "it.Text = 'Ann' it.m_KeyString = it.m_KeyString", "the welcome"}}) {
            // Title starts inactive, so the script runs before its first show. The clone is taken
            // before either is activated and has to carry the script's choice along.
            SceneObject* page = Show<UiTransform>("", R"({ "name": "Title", "active": false, "rect": {},
                "components": [ { "type": ")" + type + R"(", "Text": "Hello")" +
                                                          key + "} ] }")
                                    ->GetOwner();
            SceneObject* title = page->GetTransform()->Child(0)->GetOwner();
            Lua().SetGlobal("it", title->Get<Text>());
            Run(script);
            SceneObject* clone = Clone(*title, m_Canvas->GetTransform());
            for (SceneObject* each : {title, clone}) {
                each->SetActive(true);
                EXPECT_EQ(Shown(each->Get<Text>()), shown) << type << key << script;
            }
        }
}

TEST_F(LabelTest, ADropDownWithoutOptionsLeavesItsCaptionTheKey)
{
    Place();
    StartScripts();
    auto* dropdown = Show<Dropdown>(R"({ "type": "Dropdown", "Caption": { "ref": "Caption", "type": "Text" } })",
                                    R"({ "name": "Caption", "rect": {}, "components": [
                                        { "type": "UILocalizationText", "m_KeyString": "choice", "Text": "?" } ] })");
    // Assigning the caption again makes the dropdown refresh it while it has no options, which
    // must not blank the label.
    Run("it.Caption = it.Caption");
    EXPECT_EQ(Shown(dropdown->GetCaption()), "the choice");
    Run("it:AddOptions({ 'iron' })");
    // The option shows without "the ", so it is not looked up as a key.
    EXPECT_EQ(Shown(dropdown->GetCaption()), "iron");
}

TEST_F(LabelTest, OnlySetTextBlanksAndSqueezes)
{
    Place();
    StartScripts();
    UILocalizationText* label = Label(R"("Text": "camp", "EnConvertEmpty": true, "m_LimitWidth": true)");
    EXPECT_EQ(Run("return it.Text"), "");
    EXPECT_EQ(Run("it:SetText('four') return it.Text"), "");
    // Assigning Text goes round both settings: the word is not blanked, and the scale stays 1
    // although the limit is 20.
    EXPECT_EQ(Run("it.m_MaxWidth = 20 it.Text = 'four' return it.Text"), "four");
    EXPECT_EQ(label->GetTransform()->GetLocalScale().x, 1);
    Localization::s_CurLanguage = "th";
    EXPECT_EQ(Run("it:SetText('four') return it.Text"), "four");
    // In this language SetText keeps the word and squeezes it: a scale of 0.5 at a limit of 20
    // stands for a text 40 wide.
    EXPECT_EQ(label->GetTransform()->GetLocalScale(), Vec3(0.5f, 1, 1));
}

// Entries may be written as objects or as arrays. Those for language 16 are passed over, and of
// the two sizes for language 4 the first, 40, is taken.
TEST_F(LabelTest, TakesTheFirstEntriesOfItsLanguage)
{
    Place();
    StartScripts();
    auto* frame = Show<UiTransform>("", R"({ "name": "Sign", "rect": { "SizeDelta": [30, 80] }, "components": [
        { "type": "UILocalizationText", "Text": "inn",
          "m_LocalizedFontList": [ { "languageType": 16, "fontPrefabName": "No.prefab" }, [4, "Lato.prefab"] ],
          "m_LocalizedSizeList": [ [16, 9], [4, 40], [4, 50] ],
          "m_LocalizedTowardsList": [ { "languageType": 4, "changeParentSize": true, "bottom": 1, "top": 2 } ] } ] })");
    Frames(1);
    auto* label = frame->GetOwner()->GetInChildren<UILocalizationText>();
    EXPECT_EQ(label->GetFont()->GetName(), "Lato");
    // "the inn" has seven letters, so 140 is 20 for each at size 40. The label is turned by 90
    // degrees, so its width counts for the parent's height: 140 + 1 + 2 = 143.
    EXPECT_EQ(label->GetRect()->GetSizeDelta(), Vec2(140, 30));
    EXPECT_NEAR(label->GetRect()->GetLocalEuler().z, 90, 0.01);
    EXPECT_EQ(frame->GetSizeDelta(), Vec2(200, 143));
    // A copy of a copy must come out at the same size, which would fail if the fitting were
    // applied on top of an earlier one.
    const SceneObject* clone = Clone(*Clone(*frame->GetOwner(), m_Canvas->GetTransform()), m_Canvas->GetTransform());
    Frames(1);
    EXPECT_EQ(clone->GetTransform()->Child(0)->GetOwner()->Get<UiTransform>()->GetSizeDelta(), Vec2(140, 30));
    Lua().SetGlobal("it", label);
    Run("it.m_LocalizedSizeList[1].fontSize = 7");
    // The script's index 1 and Get(1) name the same entry, and the script changes the label's own
    // list, not a copy.
    EXPECT_EQ(label->m_LocalizedSizeList.Get(1)->fontSize, 7);
    EXPECT_EQ(TakeComplaints(), "");
}

// Labels share a loaded font, and it goes when the last one that uses it is destroyed.
TEST_F(LabelTest, TheLastTextOfAFontUnloadsIt)
{
    Place();
    StartScripts();
    UILocalizationText *first = Label(m_Lato), *second = Label(R"("Text": "")");
    // Switching twice to the same font must count as one use, or the font would outlive the second
    // label below.
    Run("it:SwitchFont('Lato.prefab') it:SwitchFont('Lato.prefab')");
    DestroyNow(first->GetOwner());
    EXPECT_TRUE(IsLatoLoaded());
    Run("it:SwitchFont('Lato')"); // is not found: the text keeps its font, and so holds it
    EXPECT_TRUE(IsLatoLoaded());
    EXPECT_EQ(second->GetFont(), Font::Find("Lato"));
    DestroyNow(second->GetOwner());
    EXPECT_FALSE(IsLatoLoaded());
    // A label that was not active once must still give its font back when it is destroyed.
    auto* neverShown = new SceneObject;
    neverShown->SetActive(false);
    neverShown->Add<UILocalizationText>()->SwitchFont("Lato.prefab");
    EXPECT_TRUE(IsLatoLoaded());
    DestroyNow(neverShown);
    EXPECT_FALSE(IsLatoLoaded());

    ResourceConfig::s_CacheFont = true;
    DestroyNow(Label(m_Lato)->GetOwner());
    // The setting is off again before any frame runs, so the font stays because of what held at
    // the moment of destruction. The next label to go then unloads it.
    ResourceConfig::s_CacheFont = false;
    EXPECT_TRUE(IsLatoLoaded());
    DestroyNow(Label(m_Lato)->GetOwner());
    EXPECT_FALSE(IsLatoLoaded());
}

// After DisposeAll the old label still refers to a released font, while a fresh one loads it anew.
TEST_F(LabelTest, AFontIsLoadedAgainWhenAllWasReleased)
{
    Place();
    StartScripts();
    UILocalizationText* old = Label(m_Lato);
    ResourceManager::Instance()->DisposeAll();
    UILocalizationText* fresh = Label(m_Lato);
    ASSERT_TRUE(fresh->GetFont());
    EXPECT_EQ(fresh->GetFont(), Font::Find("Lato"));
    // The cast picks the SetText of the base class, so the change comes in by way of the plain
    // text and must still bring the old label to the new font.
    static_cast<Text*>(old)->SetText(u"new");
    Frames(3);
    EXPECT_EQ(old->GetFont(), fresh->GetFont()) << "a text that is set is seen";
    // The old label's end must not take away the font that the fresh one uses.
    DestroyNow(old->GetOwner());
    EXPECT_TRUE(IsLatoLoaded());
    DestroyNow(fresh->GetOwner());
    EXPECT_FALSE(IsLatoLoaded());

    Text* other = Label(m_Lato);
    ResourceManager::Instance()->DisposeAll();
    other->SetFont(Font::Find(Font::kBuiltin));
    other->SetText(u"new");
    EXPECT_EQ(other->GetFont(), Font::Find(Font::kBuiltin)) << "what a script has set stays";
}

// The early label asked for its font in vain. If its destruction gave back a use it did not get,
// the font would be unloaded under the second label.
TEST_F(LabelTest, ATextWhoseFontDidNotLoadGivesNothingBack)
{
    UILocalizationText* early = Label(m_Lato); // before the resources are there
    Place();
    Label(m_Lato);
    DestroyNow(early->GetOwner());
    EXPECT_TRUE(IsLatoLoaded());
}

TEST_F(LabelTest, ScriptsTweenItsTextAndColour)
{
    Place();
    StartScripts();
    UILocalizationText* label = Label(R"("Tint": [0, 0, 0, 1])");
    Run(R"(it.Text = '....'
           local tween = it:TweenText('<b>ab</b>cd', 1)
           tween:SetEase(Ease.Linear)
           tween:OnComplete(function() it:TweenColor(Color.New(0, 0, 1, 1), 0.1) end)
           it:TweenBlendableColor(Color.New(1, 0, 0, 1), 0.2)
           it:TweenBlendableColor(Color.New(0, 1, 0, 1), 0.3)
           it:TweenFade(0.2, 0.3))");
    Frames(35);
    // Two of the four visible letters are typed; tags come along without counting, and the rest of
    // the old dots fills the end.
    EXPECT_EQ(Shown(label), "<b>ab..");
    // The blendable tweens add up from black, red and green making 255, 255, 0, while the fade
    // takes alpha to 0.2, which is 51 of 255.
    EXPECT_EQ(Color32(label->GetTint()), Color32(255, 255, 0, 51));
    Frames(40);
    EXPECT_EQ(Shown(label), "<b>ab</b>cd");
    // The colour tween started by OnComplete goes to its full target, so alpha is back at 1.
    EXPECT_EQ(label->GetTint(), (Color{0, 0, 1, 1}));
}

TEST_F(LabelTest, AnAdvancedTextTellsOfItsLinksAndDrawsWithItsMaterial)
{
    Place({{"bundles/looks/gold.mat", "{}"}});
    StartScripts();
    // The string holds the insides of two components: the brace after m_AutoLoadMat closes the
    // label, and the selector follows beside it.
    auto* label =
        Show<UILocalizedTMP>(R"({ "type": "UILocalizedTMP", "Text": "camp", "FontSize": 20, )" + m_Lato +
                             R"(, "m_MatName": "gold", "m_AutoLoadMat": true }, { "type": "UILinkSelectorTMP" })");
    EXPECT_EQ(Shown(label), "the camp");
    EXPECT_EQ(label->GetFontMaterial()->GetName(), "gold");
    // The material is gold, yet the letters are still drawn from the texture of the font.
    EXPECT_EQ(label->MainTexture(), Font::Find("Lato")->GetMaterial()->GetMainTexture());
    Run("it:SetText('<link=a>one</link> or <link=b>two</link>') it:OnPointerClick(nil)");
    PointerPlayer::Tap({865, 580}); // nobody listens
    Lua().SetGlobal("selector", label->GetOwner()->Get<UILinkSelectorTMP>());
    Run(R"(heard = ''
           it.onHrefClick = function(id) heard = heard .. 'text:' .. id .. ' ' end
           selector:SetLinkSelectCallback(function(id) heard = heard .. 'selector:' .. id .. ' ' end))");
    PointerPlayer::Tap({905, 580});
    PointerPlayer::Tap({935, 580});
    // Of the two taps one hits a link, and the label's own handler hears it before the selector's
    // callback.
    EXPECT_EQ(Run("return heard"), "text:b selector:b ");
    EXPECT_EQ(TakeComplaints(), "");
    DestroyNow(label->GetOwner());
    ExpectEmpty();

    Show<UILocalizedTMP>(R"({ "type": "UILocalizedTMP", "m_MatName": "tin", "m_AutoLoadMat": true })");
    EXPECT_THAT(TakeComplaints(), HasSubstr("[res] UILocalizedTMP OnABLoad error tin\n"));
    Show<Text>(R"({ "type": "Text" }, { "type": "UILinkSelectorTMP" })");
    PointerPlayer::Tap({905, 580});
    EXPECT_EQ(TakeComplaints(), "UILinkSelectorTMP on \"Label\": needs a UILocalizedTMP\n");
}

TEST_F(LabelTest, AnImageLoadsTheSpriteOfItsLanguageAndMayEndBeforeIt)
{
    const std::string texture = R"({ "Texture": { "asset": "icons.png" }, )";
    Place(
        {{"bundles/flags/flag.sprite", texture + R"("Rect": [0, 0, 1, 1] })"},
         {"localization/us/bundles/flags/flag.sprite", texture + R"("Rect": [0, 0, 2, 2] })"},
         {"bundles/icons/all.spriteatlas", texture + R"("Sprites": [ { "Name": "Coin", "Rect": [0, 0, 2, 2] } ] })"}});
    StartScripts();
    for (const std::string name : {"flag.sprite", "Coin"}) {
        const std::string fields = R"({ "type": "LocalizedImage", "spriteName": ")" + name + "\" }";
        // Destroyed while the load may still be under way; nothing may be left of it.
        DestroyNow(Show<LocalizedImage>(fields)->GetOwner());
        ExpectEmpty();
        // The comma lets ten frames pass between the two images, so the second is shown when the
        // sprite has been loaded for the first and must have it within one frame.
        for (LocalizedImage* image : {Show<LocalizedImage>(fields), (Frames(10), Show<LocalizedImage>(fields))}) {
            Frames(1);
            ASSERT_TRUE(image->GetSprite()) << name << m_Complaints;
            EXPECT_EQ(image->GetSprite()->GetRect().width, 2);
            DestroyNow(image->GetOwner());
        }
        auto* icon = new Sprite(nullptr, {0, 0, 9, 9});
        auto* image = Show<LocalizedImage>(fields);
        // SetSprite does not raise the flag; here the comparison at the end of the load keeps the
        // icon.
        image->SetSprite(icon);
        Frames(10);
        EXPECT_EQ(image->GetSprite(), icon);
        DestroyNow(image->GetOwner());
        ExpectEmpty();

        SceneObject* hidden =
            ShowTemplate((R"({ "name": "Flag", "active": false, "components": [)" + fields + "] }").c_str());
        Lua().SetGlobal("it", hidden->Get<LocalizedImage>());
        Lua().SetGlobal("icon", icon);
        Run("it.Sprite = icon");
        SceneObject *clone = Clone(*hidden), *named = Clone(*hidden);
        Lua().SetGlobal("it", named->Get<LocalizedImage>());
        // Naming the sprite again, even with the same name, drops the icon for this clone, so of
        // the three it alone loads the named sprite.
        Run("it.spriteName = it.spriteName");
        for (SceneObject* flag : {hidden, clone, named}) {
            flag->SetActive(true);
            Frames(10);
            const Sprite* shown = flag->Get<LocalizedImage>()->GetSprite();
            EXPECT_EQ(shown == icon, flag != named);
            EXPECT_TRUE(shown);
            DestroyNow(flag);
        }
        ExpectEmpty();
    }
    EXPECT_EQ(TakeComplaints(), "");
}
