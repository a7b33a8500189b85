/*
 * Drives the boot UI from outside: it opens message boxes, toasts and exception boxes through
 * CSUI::UIManager, taps buttons as a finger would and reads back what the scene shows. The fixture
 * places the templates, then a launch screen, then the manager, which sits in m_UI so that a test
 * can end it early. Shown and Click sum up the box on screen in one line such as "first [OK]",
 * which many tests compare.
 */
#include "engine/device/facts.h"
#include "engine/testing/picture.h"
#include "engine/ui/image.h"
#include "src/base/log/debug_helper.h"
#include "src/ui/core/bootui/ui_manager.h"
#include "src/ui/core/ui_core_test_base.h"

using namespace tessel;
using CSUI::kMiddleCenter;
using CSUI::PopupMsgBoxType;
using CSUI::PopupPriority;

class BootUITest : public UiCoreTest {
protected:
    // The templates come before the manager, which has no boxes or toasts to show without them.
    BootUITest()
    {
        PlaceTemplates();
        // What it must lie over: the launch screen fills the phone.
        ShowTemplate(
            R"({ "name": "Launch", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
            { "name": "Cover", "rect": { "SizeDelta": [9999, 9999] }, "components": [ { "type": "Image", "Tint": [0, 0, 0, 1] } ] } ] })");
        m_UI.emplace();
        m_Root = m_UI->CSUICamera()->GetTransform()->GetRoot()->GetOwner();
    }
    ~BootUITest() override
    {
        m_UI.reset();
        DebugHelper::Reset();
    }

    void Open(const std::string& title, PopupPriority priority = PopupPriority::Normal,
              CSUI::ClickCallback ok = nullptr)
    {
        m_UI->ShowMessageBox(priority, PopupMsgBoxType::OK, title, "text", "OK", kMiddleCenter, std::move(ok));
    }
    SceneObject* Panel(const std::string& path)
    {
        return At(m_Root, "FrameworkUI/UIDemoCommonMessageBox/Panel/" + path);
    }
    // The title of the box on screen, and the labels of its buttons.
    std::string Shown()
    {
        if (!At(m_Root, "FrameworkUI/UIDemoCommonMessageBox")->GetActive())
            return "nothing";
        std::string text = ToUtf8(Panel("Title")->Get<Text>()->GetText());
        // Only active buttons are listed, in this fixed order, so the line shows both which
        // buttons a type has and what they say.
        for (const char* button : {"Buttons/ButtonOK", "Buttons/ButtonCancel", "ButtonClose"})
            if (Panel(button)->GetActive())
                text += " [" + ToUtf8(Panel(button)->GetInChildren<Text>()->GetText()) + "]";
        return text;
    }
    std::string Click(const std::string& button) // by a finger; what is shown then
    {
        for (int i = 0; i < 20; ++i) // no double click
            Engine::RunFrame();
        // The tap goes to the button's place on screen and not to its callback, so a box that lay
        // under something else would fail the tests.
        PointerPlayer::Tap(Vec2(Panel(button)->GetTransform()->GetPosition()));
        return Shown();
    }
    const std::string m_OK = "Buttons/ButtonOK";
    std::optional<CSUI::UIManager> m_UI;
    SceneObject* m_Root;
};

// Boxes wait by priority and, within one priority, in the order they came. After the five calls
// the order is urgent, urgent too, first, second, third.
TEST_F(BootUITest, ASystemBoxPushesANormalOneAsideAndBringsItBack)
{
    int clicked = 0;
    Open("first", PopupPriority::Normal, [&](SceneObject*) { ++clicked; });
    Open("second");
    EXPECT_EQ(Shown(), "first [OK]");
    Open("urgent", PopupPriority::System);
    EXPECT_EQ(Shown(), "urgent [OK]");
    Open("third");
    Open("urgent too", PopupPriority::System);
    EXPECT_EQ(Click(m_OK), "urgent too [OK]");
    EXPECT_EQ(Click(m_OK), "first [OK]");
    // Being pushed aside is no click: the callback of "first" runs only when its own button is
    // tapped after it has come back.
    EXPECT_EQ(clicked, 0);
    EXPECT_EQ(Click(m_OK), "second [OK]");
    EXPECT_EQ(clicked, 1);
    EXPECT_EQ(Click(m_OK), "third [OK]");
    EXPECT_EQ(Click(m_OK), "nothing");
}

TEST_F(BootUITest, ButtonsFollowTheTypeAndCallTheirOwnCallback)
{
    std::string trace;
    // Makes a callback that records its label and the name of the object it is given, which has to
    // be the button that was tapped.
    auto write = [&](const char* what) {
        return [&trace, what](SceneObject* go) { trace += what + go->GetName() + " "; };
    };
    auto open = [&](PopupMsgBoxType type) {
        m_UI->ShowMessageBox(PopupPriority::Normal, type, "title", "text", "Yes", "No", kMiddleCenter, write("ok "),
                             write("cancel "), write("close "));
        return Shown();
    };
    EXPECT_EQ(open(PopupMsgBoxType::OKCancelClose), "title [Yes] [No] [×]");
    Click("ButtonClose");
    EXPECT_EQ(open(PopupMsgBoxType::OKCancel), "title [Yes] [No]");
    Click("Buttons/ButtonCancel");
    EXPECT_EQ(open(PopupMsgBoxType::OKClose), "title [Yes] [×]");
    Click(m_OK);
    EXPECT_EQ(trace, "close ButtonClose cancel ButtonCancel ok ButtonOK ");
    // This overload takes no label for the second button, yet the type shows one. Its label must
    // be empty and not the "No" of the box before.
    m_UI->ShowMessageBox(PopupPriority::Normal, PopupMsgBoxType::OKCancel, "", "text", "Yes", kMiddleCenter, nullptr);
    EXPECT_EQ(Shown(), " [Yes] []"); // no label of an earlier box
}

TEST_F(BootUITest, ABoxThatAButtonOpensComesRightAfterItsOwn)
{
    Open("first", PopupPriority::Normal, [&](SceneObject*) {
        Open("next");
        // While the callback runs its own box is already gone and the new one is not up yet;
        // "next" is on screen by the time the tap returns.
        EXPECT_EQ(Shown(), "nothing");
    });
    EXPECT_EQ(Click(m_OK), "next [OK]");
    EXPECT_EQ(Click(m_OK), "nothing");
    Open("urgent", PopupPriority::Normal, [&](SceneObject*) { Open("more urgent", PopupPriority::System); });
    EXPECT_EQ(Click(m_OK), "more urgent [OK]");
    EXPECT_EQ(Click(m_OK), "nothing");
}

TEST_F(BootUITest, AFailingButtonKeepsNoBoxFromItsTurn)
{
    Open("first", PopupPriority::Normal, [](SceneObject*) { throw std::runtime_error("no network"); });
    Open("second");
    // Drops earlier complaints, so that the check below sees only what the click causes.
    TakeComplaints();
    EXPECT_EQ(Click(m_OK), "second [OK]");
    EXPECT_NE(TakeComplaints().find("no network"), std::string::npos);
}

// The callback destroys the manager that is calling it, with another box still waiting. After the
// callback nothing of the manager may be touched, and "second" must not be opened.
TEST_F(BootUITest, AButtonMayEndTheBootUI)
{
    Open("first", PopupPriority::Normal, [&](SceneObject*) { m_UI.reset(); });
    Open("second");
    // Click is no use here, as it ends with Shown, which looks below m_Root, and that goes away
    // with the manager.
    PointerPlayer::Tap(Vec2(Panel(m_OK)->GetTransform()->GetPosition()));
    EXPECT_EQ(Scenes::Find("CSUI"), nullptr);
}

// A text stays in the single line widget up to a width of 50, where a Chinese character counts as
// two: 50 letters or 25 characters fit, 51 or 26 do not. A line break also moves it to the other
// widget. Titles of up to three characters are spaced by 10 and OK labels of up to two by 15;
// longer ones get 0. Characters count there, not bytes.
TEST_F(BootUITest, TextsGetTheirWidgetAndSpacing)
{
    struct {
        std::string title, text, ok;
        bool isSingle;
        float titleSpacing, okSpacing;
    } cases[] = {
        {"abc", std::string(50, 'a'), "OK", true, 10, 15},
        {"abcd", std::string(51, 'a'), "Yes", false, 0, 0},
        {"数据传", "一二三四五六七八九十一二三四五六七八九十一二三四五", "确定", true, 10, 15},
        {"数据传输", "一二三四五六七八九十一二三四五六七八九十一二三四五六", "确定了", false, 0, 0},
        {"", "short\n", "", false, 10, 15},
        {"", "", "", true, 10, 15},
    };
    for (auto& c : cases) {
        m_UI->ShowMessageBox(PopupPriority::Normal, PopupMsgBoxType::OK, c.title, c.text, c.ok, 3, nullptr);
        EXPECT_EQ(Panel("SingleText")->GetActive(), c.isSingle) << c.text;
        EXPECT_EQ(Panel("MultiText")->GetActive(), !c.isSingle);
        Text* text = Panel(c.isSingle ? "SingleText" : "MultiText")->Get<Text>();
        EXPECT_EQ(ToUtf8(text->GetText()), c.text);
        // The 3 passed above has to arrive unchanged, in whichever widget is used.
        EXPECT_EQ(text->GetAlignment(), 3);
        EXPECT_EQ(Panel("Title")->Get<Text>()->GetLetterSpacing(), c.titleSpacing);
        EXPECT_EQ(Panel(m_OK)->GetInChildren<Text>()->GetLetterSpacing(), c.okSpacing);
        Click(m_OK);
    }
}

TEST_F(BootUITest, AToastRisesAndGoesAndTheNextOneBeginsAnew)
{
    SceneObject* toast = At(m_Root, "FrameworkUI/UIToast");
    const Transform* moves = toast->GetTransform()->Find("TweenRoot");
    // The text is read after the toast is hidden too, hence the true, which includes inactive
    // objects.
    auto text = [&] { return ToUtf8(toast->GetInChildren<Text>(true)->GetText()); };
    auto wait = [](float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.1f)
            Engine::RunFrame(0.1f);
    };
    m_UI->ShowToast("one");
    EXPECT_EQ(moves->GetLocalPosition(), Vec3(0, 100, 0));
    wait(1);
    EXPECT_GT(moves->GetLocalPosition().y, 150);
    // Shown while "one" is still rising: the movement has to start again from 100 and not go on
    // from where it was.
    m_UI->ShowToast("two");
    EXPECT_EQ(moves->GetLocalPosition(), Vec3(0, 100, 0));
    EXPECT_EQ(text(), "two");
    wait(1);
    // By now "one" would be about 2 seconds old, past its end, while "two" is only 1 second old.
    // Ending the first must therefore have been called off.
    EXPECT_TRUE(toast->GetActive()); // the first one's end does not hide the second
    wait(0.7f);
    EXPECT_FALSE(toast->GetActive());
    EXPECT_EQ(text(), "");
}

TEST_F(BootUITest, ExceptionsAreShownAsLongAsItLives)
{
    Open("normal");
    // Three calls with the same message, then a single click leads back to "normal", so the
    // repeats were not queued.
    for (int frame = 0; frame < 3; ++frame) // the same one again and again: one box
        ASSERT_TRUE(CSUI::UIManager::ShowException("a bundle is broken"));
    EXPECT_EQ(Shown(), "error [OK]");
    EXPECT_EQ(Panel("SingleText")->Get<Text>()->GetText(), u"a bundle is broken");
    EXPECT_EQ(Click(m_OK), "normal [OK]");
    // Once its box is closed the same message may be shown again.
    CSUI::UIManager::ShowException("a bundle is broken");
    EXPECT_EQ(Shown(), "error [OK]");
    for (int frame = 0; frame < 100; ++frame) // one that changes does not bury the player either
        CSUI::UIManager::ShowException("a bundle is broken in frame " + std::to_string(frame));
    // Exactly five error boxes were waiting, the one above included: with a sixth an error would
    // still be on screen, and with only four the last click would have closed "normal".
    for (int i = 0; i < 5; ++i)
        Click(m_OK);
    EXPECT_EQ(Shown(), "normal [OK]");
    m_UI.reset();
    // ShowException is static and may be called when no manager is left; false tells the caller
    // that nobody showed the message.
    EXPECT_FALSE(CSUI::UIManager::ShowException("too late"));
    Engine::RunFrame();
    EXPECT_EQ(Scenes::Find("CSUI"), nullptr);
}

TEST_F(BootUITest, ItOutlivesEveryScene)
{
    // Stands in for the scene files: whatever name is loaded gives a scene with a single object.
    Scenes::s_Source = [](const std::string& name) { return Template::FromText(name, R"([ { "name": "Level" } ])"); };
    Scenes::Load("level");
    Frames(1);
    Open("still there");
    EXPECT_EQ(Shown(), "still there [OK]");
}

TEST_F(BootUITest, AScreenIsDrawnByItsCamera)
{
    SceneObject* screen = ShowTemplate(R"({ "name": "Login", "children": [
        { "name": "UICanvas", "rect": {}, "components": [ { "type": "Canvas" } ] } ] })");
    m_UI->SetUI(screen->GetTransform());
    // SetUI moves the screen below the manager's parent and hands the camera to the canvas named
    // UICanvas.
    EXPECT_EQ(screen->GetTransform()->GetParent(), m_UI->UIParent());
    EXPECT_EQ(At(screen, "UICanvas")->Get<Canvas>()->GetWorldCamera(), m_UI->CSUICamera());
    TakeComplaints();
    // A screen without that canvas is not fatal; it only leaves a complaint with the screen's
    // name.
    m_UI->SetUI((new SceneObject("Bare"))->GetTransform());
    EXPECT_EQ(TakeComplaints(), "CSUI.UIManager.InitUICamera cannot find UICanvas in prefab,Bare\n");
}

TEST_F(BootUITest, APictureShowsWhatIsOnScreen)
{
    Facts::Now().Screen.Width = 568;
    Facts::Now().Screen.Height = 320;
    // Two pixels, red first and then blue, so a picture that comes out upside down is noticed.
    auto* paint = new Texture(1, 2);
    paint->SetPixels({{1, 0, 0}, {0, 0, 1}});
    ShowTemplate(R"({ "name": "Wall", "rect": {}, "components": [ { "type": "Canvas" } ], "children": [
        { "name": "Paint", "rect": { "SizeDelta": [40, 40] }, "components": [ { "type": "RawImage" } ] } ] })")
        ->GetInChildren<RawImage>()
        ->SetTexture(paint);
    const Picture before = Picture::OfScreen();
    // The square lies around the middle of the 568 by 320 screen, at (284, 160). Rows 145 and 175
    // are 15 to either side, one in each colour.
    EXPECT_EQ(before.At(284, 145), Color32(255, 0, 0));
    EXPECT_EQ(before.At(284, 175), Color32(0, 0, 255));
    Open("title");
    const Picture picture = Picture::OfScreen();
    EXPECT_EQ(picture.At(5, 5), Color32(0, 0, 0));
    EXPECT_EQ(picture.At(180, 220), Color32(Color{0.11f, 0.15f, 0.24f, 1})); // the panel
    int white = 0;                                                           // of the title's letters
    // Counts bright points in a field of 90 by 20 where the title stands. A low bound of 20 proves
    // that letters were drawn without tying the test to their exact shape.
    for (int x = 240; x < 330; ++x)
        for (int y = 210; y < 230; ++y)
            white += picture.At(x, y).r > 200;
    EXPECT_GT(white, 20);
}

// Uses UiCoreTest directly, because the constructor of BootUITest would place the templates. The
// manager must still come up, and each text it cannot show has to end in the log.
TEST_F(UiCoreTest, TheBootUIWorksWithoutItsTemplate)
{
    CSUI::UIManager ui;
    TakeComplaints();
    ui.ShowMessageBox(PopupPriority::Normal, PopupMsgBoxType::OK, "title", "no network", "OK", kMiddleCenter, nullptr);
    ui.ShowToast("full");
    EXPECT_EQ(TakeComplaints(), "[CSUI] there is no message box for: no network\n[CSUI] there is no toast for: full\n");
}
