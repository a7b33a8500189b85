/*
 * Drives the image loaders by script and compares what they leave behind as text. ShowLoader
 * builds and shows a card with a raw image, the loader and a child for the shadow. Look then
 * writes a material as one line, and TakeOwnComplaints does the same for the log. The composite
 * loaders run through a table of steps on one card, where each step starts from the state the last
 * one left; cloning and the mission loader have tests of their own.
 */
#include "engine/ui/image.h"
#include "src/effects/effects_test_base.h"
#include "src/resource/settings/resource_config.h"

using namespace tessel;

namespace {

class ImageLoadersTest : public EffectsTest {
protected:
    // The loader is `l` for scripts.
    void ShowLoader(const std::string& type, const std::string& fields)
    {
        // The fields are spliced in right after the type, so a text that is not empty must begin
        // with a comma. The raw image on the card is the one a loader finds when no target is
        // named.
        std::vector<SourceFile> files = {
            {"card.prefab", R"({ "rect": { "SizeDelta": [30, 20], "AnchoredPosition": [5, 5] },
            "components": [{ "type": "RawImage" }, { "type": ")" +
                                type + "\"" + fields + R"( }],
            "children": [{ "name": "Shadow", "rect": {}, "components": [{ "type": "RawImage" }] }] })"}};
        // The tests use 'x', 'y' and 'z' as names that fail because they are not packed here.
        AddPictures(files, {"sun", "moon", "over", "haze", "flat"});
        PackWithShaders(files);
        SceneObject* card = Show("card");
        m_Image = card->Get<RawImage>();
        m_Shadow = At(card, "Shadow")->Get<RawImage>();
        Run("l = card:Get('" + type + "') heard = ''");
    }
    // Gives the shader, then the values, then the keywords, as in "K4V/UI/BlurImage _MainTex=moon
    // _BlurSize=300%". Numbers become rounded percentages, so 6.9 reads 690% and float noise does
    // not matter. A value that is no number, or zero, is written by NameOf, which gives "-" for a
    // texture set to null.
    static std::string Look(const RawImage* image)
    {
        const Material* material = image->GetMaterial();
        if (!material)
            return "";
        std::string look = material->GetShader()->GetName();
        for (auto& [name, value] : material->GetValues().Entries())
            look +=
                " " + name.Text() + "=" +
                (value.To<float>() != 0 ? Format("{0}", std::lround(value.To<float>() * 100)) + "%" : NameOf(value));
        for (const std::string& keyword : material->GetKeywords())
            look += " " + keyword;
        return look;
    }
    // Each line that is kept ends in a semicolon, so two complaints in one step compare as one
    // string, in the order they were logged.
    std::string TakeOwnComplaints() // without those of the resource manager
    {
        std::string own;
        std::istringstream lines(TakeComplaints());
        for (std::string line; std::getline(lines, line);)
            if (!line.starts_with("can not find asset"))
                own += line + ";";
        return own;
    }

    RawImage *m_Image = nullptr, *m_Shadow = nullptr;
};

TEST_F(ImageLoadersTest, ACloneHoldsItsOwnPictures)
{
    ShowLoader("BlurColorLightLoader", "");
    ResourceConfig::s_Profiler = true; // it lists the load handles
    const auto holders = [] {
        return std::ranges::count_if(ResRequest::GetResRequests(),
                                     [](const auto& held) { return held.second.starts_with("moon"); });
    };
    Run("l:Load('moon')");
    // The clones are made inactive, so that the first has not loaded when it is cloned in turn.
    m_Image->GetOwner()->SetActive(false);
    SceneObject* copy = Clone(*Clone(*m_Image->GetOwner()));
    copy->SetActive(true);
    // The source and the active copy hold one handle each. The clone between them stays inactive
    // and holds none, yet it must have passed on the mark to load.
    EXPECT_EQ(holders(), 2);
    DestroyNow(m_Image->GetOwner());
    Quarters(3);
    // With the source gone, the copy's own handle is the one left, and its picture must still
    // show.
    EXPECT_EQ(holders(), 1);
    EXPECT_EQ(Look(copy->Get<RawImage>()), "K4V/UI/BlurColorLight _MainTex=moon");
    ResourceConfig::s_Profiler = false;
}

TEST_F(ImageLoadersTest, ACloneHasNoOverlayThatWasTakenAway)
{
    ShowLoader("MultiplyImageLoader", "");
    Run("l:Load('moon', 'haze') l:SetAsNormal()");
    // This clone loads both pictures again when it is created, so the overlay has to be taken off
    // a second time for the looks to match.
    const SceneObject* copy = Clone(*m_Image->GetOwner());
    EXPECT_EQ(Look(copy->Get<RawImage>()), Look(m_Image));
    // Here the picture is let go before the clone is created. Activating it must not load with the
    // emptied name, which would log "A name is null".
    Run("card.Active = false copy = card:Clone() copy:Get('MultiplyImageLoader'):DestoryLastImage() copy.Active = "
        "true");
    EXPECT_EQ(TakeOwnComplaints(), "");
}

struct Step {
    std::string script, look, complaints = ""; // look empty: the same material as before
};
// An empty shadow means that the loader gets no shadow image and the checks on it are skipped.
struct LoaderCase {
    std::string type, fields;
    std::vector<Step> steps;
    std::string shadow; // its picture at the end
};
class CompositeLoaders : public ImageLoadersTest, public testing::WithParamInterface<LoaderCase> {};

// AutoLoad shows 'sun' before the first step, so an empty first script checks that load, and
// complaints from it would count in that step too.
TEST_P(CompositeLoaders, DressTheImageOrSayWhyNot)
{
    const std::string shadow = R"(, "shadowImage": { "ref": "Shadow", "type": "RawImage" }, "shadowOffset": [2, -3])";
    ShowLoader(GetParam().type, R"(, "AutoLoad": true, "MainTexture": "sun")" + GetParam().fields +
                                    (GetParam().shadow.empty() ? "" : shadow));
    for (const Step& step : GetParam().steps) {
        SCOPED_TRACE(step.script);
        const Material* before = m_Image->GetMaterial();
        Run(step.script);
        EXPECT_EQ(TakeOwnComplaints(), step.complaints);
        // Compares the material itself, not its look: a new one with equal values would fail,
        // which shows that the load really did nothing.
        if (step.look.empty())
            EXPECT_EQ(m_Image->GetMaterial(), before);
        else
            EXPECT_EQ(Look(m_Image), step.look);
    }
    Quarters(2);
    // Each load makes a material, so one left over would share the shader of the current one. The
    // shadow has another shader and does not count.
    for (const Asset* asset : Asset::All()) // none of an earlier load stays
        if (auto* made = dynamic_cast<const Material*>(asset); made && made != m_Image->GetMaterial()) {
            EXPECT_NE(made->GetShader(), m_Image->GetMaterial()->GetShader());
        }
    if (GetParam().shadow.empty())
        return;
    EXPECT_EQ(Look(m_Shadow), "K4V/UI/Alpha _MainTex=" + GetParam().shadow);
    EXPECT_EQ(m_Shadow->GetLocalRect().Size(), Vec2(30, 20));
    // The card's (5, 5) plus the offset (2, -3).
    EXPECT_EQ(m_Shadow->GetRect()->GetAnchoredPosition(), Vec2(7, 2));
}

// The loader sets these two the other way round; the text follows the order in which GetKeywords
// gives them.
const std::string kKeywords = " K4V_UI_MASKCLIP K4V_UI_MULTIPLY";
const std::string kNoMain = "MultiplyRawImage main texture not found: x;";
const std::string kNoOverlay = "MultiplyRawImage overlay texture not found: y;";
const std::string kOutline = "K4V/UI/OutLineBlurImage _MainTex=";

// The order of steps matters. MultiplyImageLoader ignores 'sun' after DestoryLastImage, so its
// MainTexture stays empty. BlurMultiplyImageLoader with blur 'z' reports only the main picture for
// 'x', and the blur one when 'sun' is found. OutlineBlurLoader stops at the missing 'y' before it
// tries 'z', and its shadow still shows 'moon' at the end because the flat load leaves it alone.
const LoaderCase kLoaderCases[] = {
    {"BlurColorLightLoader",
     "",
     {{"", "K4V/UI/BlurColorLight _MainTex=sun"},
      {"l:Load('')", "", "A name is null;"},
      {"l:Load('x')", "", kNoMain},
      {"l:Load('moon') assert(l.MainTexture == 'moon' and l.targetImage)", "K4V/UI/BlurColorLight _MainTex=moon"},
      {"SceneObject.New():Add('BlurColorLightLoader'):Load('sun')", "", "Target image is null;"}},
     ""},
    {"MultiplyImageLoader",
     R"(, "OverlayTexture": "over")",
     {{"", "K4V/UI/Advanced _MainTex=sun _Layer0Tex=sun _Layer1Tex=over" + kKeywords},
      {"l:DestoryLastImage() l:Load('sun') assert(l.MainTexture == '')", ""},
      {"l:Load('x')", "", kNoMain},
      {"l:Load('x', 'y')", "", kNoMain + kNoOverlay},
      {"l:Load('sun', 'y')", "", kNoOverlay},
      {"l:Load('moon', 'haze') l:SetAsNormal()",
       "K4V/UI/Advanced _MainTex=moon _Layer0Tex=moon _Layer1Tex=-" + kKeywords}},
     "moon"},
    {"BlurMultiplyImageLoader",
     R"(, "OverlayTexture": "over", "BlurTexture": "haze")",
     {{"l:Load('sun')", ""},
      {"l:Load('moon')", "K4V/UI/BlurColor-Multiply _MainTex=moon _MultiplyTex=over _BlurTex=haze" + kKeywords},
      {"l.BlurTexture = 'z' l:Load('x')", "", kNoMain},
      {"l:Load('sun')", "", "MultiplyRawImage blur texture not found: z;"}},
     "moon"},
    {"OutlineBlurLoader",
     R"(, "BlurTexture": "haze", "PureColorTexture": "z")",
     {{"l:Load('moon')", kOutline + "moon _BlurTex=haze _BlurRadius=690% _SampleSize=930% _BlurLight=215%"},
      {"l.cgShowType = CGShowType.PureColor l:Load('sun')", "", "[OutlineBlurLoader] PureColorTexture not found: z;"},
      {"l:Load('sun', 'y')", "", kNoOverlay},
      {"l.PureColorTexture = 'flat' l:Load('sun', 'over')",
       kOutline + "flat _BlurTex=over _BlurRadius=1200% _SampleSize=200% _BlurLight=500%"}},
     "moon"}};
// The type names the test, so each type can have just one entry in the table.
INSTANTIATE_TEST_SUITE_P(Members, CompositeLoaders, testing::ValuesIn(kLoaderCases),
                         [](const auto& c) { return c.param.type; });

TEST_F(ImageLoadersTest, OfOverlappingMissionPicturesTheLastArrives)
{
    auto blurred = [](const std::string& name) { return "K4V/UI/BlurImage _MainTex=" + name + " _BlurSize=300%"; };
    ShowLoader("UIExtMissionBlurLoader", R"(, "m_auto_load": true, "m_rawimage_name": "sun")");
    // Three loads overlap, the first of a missing picture. Only 'moon' may reach the image and
    // call back, so heard must not hold 'over' or 'x'.
    Run("for _, name in ipairs { 'x', 'over', 'moon' } do l:AsyncLoadImage(name, function() heard = heard .. name end) "
        "end");
    TakeComplaints();
    Frames(10);
    EXPECT_EQ(Look(m_Image), blurred("moon"));
    EXPECT_EQ(Run("l:LoadImage('moon') return heard"), "moon");
    EXPECT_EQ(TakeComplaints(), "");

    Run("l:LoadImage('x')");
    EXPECT_EQ(TakeOwnComplaints(), " [res] UIExtMissionBlurLoader OnABLoad error  x;");
    EXPECT_EQ(Look(m_Image), blurred("moon"));
    // Letting go while 'haze' is on its way must also call that load off: the material stays,
    // without a picture.
    Run("l:AsyncLoadImage('haze') l:DestoryLastImage()");
    Frames(10);
    EXPECT_EQ(Look(m_Image), blurred("-"));

    Run("l:SetMat('flat', nil, true)");
    // The reference turns false once the material is destroyed, so this shows that InitImage
    // replaced it and kept the picture.
    const Ref<Material> owned = m_Image->GetMaterial();
    Run("l:InitImage()");
    EXPECT_FALSE(owned);
    EXPECT_EQ(Look(m_Image), blurred("flat"));
    // The loader is destroyed with a load under way, and the frames let that load run out without
    // it.
    Run("l:AsyncLoadImage('sun') card:Destroy()");
    Frames(10);
}

TEST_F(ImageLoadersTest, AMissionPictureKeepsTrackOfItsColour)
{
    ShowLoader("UIExtMissionBlurLoader", R"(, "m_type": 0)");
    // Tints the image and asks whether the loader's colour followed. The reds used are exact in
    // binary, so they can be compared with ==.
    auto tracked = [&](float red) {
        m_Image->SetTint({red, 0, 0, 1});
        return Run(Format("return tostring(l.m_showColor.r == {0})", NumberText(red))) == "true";
    };
    EXPECT_FALSE(tracked(0.5f));
    // InitEditor runs twice, yet the single UnInitEditor below must end the tracking.
    Run("l:Refresh() l:InitEditor() l:InitEditor() assert(l.m_showColor.r == 0.5)");
    EXPECT_TRUE(tracked(0.25f));
    Run("l:UnInitEditor() quarter = Color.New(0.25, 0, 0, 1)");
    EXPECT_FALSE(tracked(0.75f));
    Run("l:SetColor(quarter) SceneObject.New():Add('UIExtMissionBlurLoader')");
    EXPECT_EQ(m_Image->GetTint().r, 0.25f);
    // The one complaint comes from the loader added to an object without a raw image.
    EXPECT_EQ(TakeComplaints(), "UIExtMissionBlurLoader Failed, RawImage  = null\n");
}

} // namespace
