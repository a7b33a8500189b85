/*
 * Plays templates, Lua scripts and pointer input against a view and compares what they leave
 * behind. Script functions and the sound hook append words to one Lua string, trace, so its text
 * shows which handlers ran and in which order. The fixture loads the Shop template and the script
 * tables before each test; a test then shows or hides the view, taps and compares. Tap empties
 * trace after reading it, and TakeComplaints is called to drop earlier log lines before exact ones
 * are compared.
 */
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_view.h"

using namespace tessel;

// A shop screen with a button in its middle and a label.
class UIViewTest : public UiCoreTest {
protected:
    UIViewTest()
    {
        // The third entry of m_objectList gives the label the key Buy again, so each test starts
        // with one logged line about it and the key still leads to the button. The button's pivot
        // is on its left edge: at -50 and 100 wide it reaches from -50 to 50, which puts its
        // centre at m_Middle.
        m_View =
            ShowTemplate(R"({ "name": "Shop", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" },
            { "type": "UIView",
              "m_objectList": [ { "m_name": "title", "m_gameobject": { "ref": "Label" } }, { "m_gameobject": { "ref": "Buy" } },
                                { "m_name": "Buy", "m_gameobject": { "ref": "Label" } } ],
              "m_onClickListeners": [ { "m_gameobject": { "ref": "Buy" } } ] } ],
            "children": [ { "name": "Label", "rect": { "AnchoredPosition": [0, 300] }, "components": [ { "type": "Text", "Text": "Shop" } ] },
                          { "name": "Buy", "rect": { "Pivot": [0, 0.5], "AnchoredPosition": [-50, 0], "SizeDelta": [100, 40] },
                            "components": [ { "type": "Image" } ] } ] })")
                ->Get<UIView>();
        m_Buy = m_View->GetGameObject("Buy");
        // BuyOnClick of shop also checks its self: the word ends in " for another " if it was
        // called with a table other than shop.
        Run(R"(trace = ""
               shop = { BuyOnClick = function(self, go) trace = trace .. "buy " .. go.Name .. (self == shop and " " or " for another ") end }
               other = { BuyOnClick = function() trace = trace .. "other " end }
               guide = { BuyOnClick = function() trace = trace .. "guide " end })");
        // Puts the sound into the same trace, so that its place before the script function can be
        // compared.
        BeforeClickHook::playclickaudio = [this](AudioClip*) { m_Lua->Run("trace = trace .. 'sound '", "=sound"); };
    }
    // The hook is static and captures this, so it must not outlive the fixture.
    ~UIViewTest() override { BeforeClickHook::playclickaudio = nullptr; }
    std::string Tap()
    {
        for (int i = 0; i < 30; ++i) // no double click
            Engine::RunFrame();
        PointerPlayer::Tap(m_Middle);
        // Copies trace before emptying it, so each call returns just what was added since it was
        // last emptied.
        return Run("local told = trace trace = '' return told");
    }
    const Vec2 m_Middle{960, 540};
    UIView* m_View;
    SceneObject* m_Buy;
};

TEST_F(UIViewTest, ATapPlaysTheSoundAndCallsTheScriptWithItsTableAndTheObject)
{
    // The object is visible from the start, but nothing is bound before the first SetShow.
    EXPECT_EQ(Tap(), "");
    m_View->SetShow(true, Table("shop"));
    EXPECT_EQ(Tap(), "sound buy Buy ");
    m_View->SetShow(false);
    EXPECT_FALSE(m_View->GetOwner()->GetActive());
    m_View->SetShow(true, Table("other")); // the first table stays
    EXPECT_EQ(Tap(), "sound buy Buy ");
    // Tap left trace empty, so a single "sound buy Buy " means that only one of these two taps was
    // passed on.
    PointerPlayer::DoubleTap(m_Middle);
    EXPECT_EQ(Run("return trace"), "sound buy Buy "); // the second tap is a double click
    EXPECT_EQ(TakeComplaints(), " CreateObjectTable Contains Same Key -> Buy <-  , Please Check!\n");
}

TEST_F(UIViewTest, AViewIsBroughtIntoTheAskedStateWhoeverChangedItBefore)
{
    SceneObject* object = m_View->GetOwner();
    m_View->SetShow(false); // a new one is visible
    EXPECT_FALSE(object->GetActive());
    m_View->SetShow(true, Table("shop"));
    // Hidden behind the view's back, so the view still counts as shown: the next SetShow wakes the
    // object and returns before it binds. A second binding would put "sound buy Buy " into the
    // trace twice.
    UIView::SetActive(object, false);
    m_View->SetShow(true);
    EXPECT_EQ(Tap(), "sound buy Buy "); // and bound once
    m_View->SetShow(false);
    // Waking the object from outside binds nothing, as the view still counts as hidden. SetShow
    // must put it to sleep even so, which is why it also looks at GetActive.
    UIView::SetActive(object, true);
    EXPECT_EQ(Tap(), "");
    m_View->SetShow(false);
    EXPECT_FALSE(object->GetActive());

    struct Shy : Component { // hides its view as soon as it is shown
        void OnEnable() override { GetOwner()->Get<UIView>()->SetShow(false); }
    };
    // The object is inactive here, so Shy runs only inside the next SetShow(true). Its nested
    // SetShow(false) comes first, and the outer call must then stop before binding.
    object->Add<Shy>();
    m_View->SetShow(true);
    EXPECT_FALSE(object->GetActive());
    // Without this Shy would hide the view again on the next line; the empty tap then shows that
    // the outer SetShow left no binding behind.
    object->Get<Shy>()->SetEnabled(false);
    UIView::SetActive(object, true);
    EXPECT_EQ(Tap(), "");
}

TEST_F(UIViewTest, APressedButtonShrinksTowardsItsCentreAndComesBackExactly)
{
    m_View->SetShow(true, Table("shop"));
    auto* rect = dynamic_cast<UiTransform*>(m_Buy->GetTransform());
    rect->SetLocalScale({1.1f, 1.1f, 0}); // flat, as some templates have it
    const Vec3 scale = rect->GetLocalScale();
    auto press = [&] { PointerPlayer::Play({{0, 0, m_Middle}}); };
    auto release = [&] { PointerPlayer::Play({{0, 0, {}}}); };
    press();
    // A width of 100 loses four units, which gives the factor 0.96. With the pivot on the left
    // edge the position moves by half of the four, from -50 to -48.
    EXPECT_FLOAT_EQ(rect->GetLocalScale().x, 1.1f * 0.96f);
    EXPECT_FLOAT_EQ(rect->GetAnchoredPosition().x, -48);
    release();
    EXPECT_EQ(rect->GetLocalScale(), scale);
    EXPECT_EQ(rect->GetAnchoredPosition(), Vec2(-50, 0));

    press();
    // The release takes back only the shift of the press and keeps the scrolling: -48 + 7 = -41,
    // and -41 - 2 = -43.
    rect->SetAnchoredPosition(rect->GetAnchoredPosition() + Vec2(7, 0)); // a list was scrolled meanwhile
    release();
    EXPECT_FLOAT_EQ(rect->GetAnchoredPosition().x, -43);
    EXPECT_EQ(rect->GetLocalScale().z, 0);

    press();
    // The scale must be back before the release is played, because an unbound button does not hear
    // of it.
    m_View->SetShow(false); // nobody tells of the release
    EXPECT_FLOAT_EQ(rect->GetLocalScale().x, 1.1f);
    release();
    m_View->SetShow(true);
    press();
    m_Buy->SetActive(false); // the same for the button alone
    release();
    m_Buy->SetActive(true);
    EXPECT_FLOAT_EQ(rect->GetLocalScale().x, 1.1f);
    m_View->SetShow(false);
    // Four units off a width of 3 would leave less than nothing, so the factor stops at 0.95. The
    // position of -1 below keeps the narrow button under m_Middle.
    rect->SetSizeDelta({3, 300}); // too small to lose four units
    m_View->SetShow(true);
    rect->SetAnchoredPosition({-1, 0});
    press();
    EXPECT_FLOAT_EQ(rect->GetLocalScale().x, 1.1f * 0.95f);
}

TEST_F(UIViewTest, ACloneOfAPressedButtonIsNotPressed) // such as the picture that follows a drag
{
    m_View->SetShow(true, Table("shop"));
    PointerPlayer::Play({{0, 0, m_Middle}});
    // The original stands at 0.96 and -48 at this moment. The clone must get the resting values 1
    // and -50, while the original stays pressed.
    auto* clone = Clone(*m_Buy, m_Buy->GetTransform()->GetParent())->Get<UiTransform>();
    EXPECT_EQ(clone->GetLocalScale(), Vec3(1));
    EXPECT_EQ(clone->GetAnchoredPosition(), Vec2(-50, 0));
    EXPECT_FLOAT_EQ(m_Buy->GetTransform()->GetLocalScale().x, 0.96f);
}

TEST_F(UIViewTest, TheGuideRunsFirstAndIsGoneAfterItsEnd)
{
    m_View->SetShow(true, Table("shop"));
    m_View->AddGuideClick(m_Buy, Table("guide"));
    // Each binding plays its own sound, so "sound" comes once for the guide and once for the view.
    EXPECT_EQ(Tap(), "sound guide sound buy Buy ");
    TakeComplaints();
    // The second guide click on one object is logged but bound as well, in front of the first; one
    // RemoveGuideClick then takes both away.
    m_View->AddGuideClick(m_Buy, Table("other"));
    EXPECT_EQ(TakeComplaints(), " [UI] AddGuideClick Contains Same Key -> Buy (SceneObject) <-  , Please Check!\n");
    EXPECT_EQ(Tap(), "sound other sound guide sound buy Buy ");
    m_View->RemoveGuideClick(m_Buy);
    EXPECT_EQ(Tap(), "sound buy Buy ");
    m_View->RemoveGuideClick(m_Buy);
    EXPECT_EQ(TakeComplaints(),
              " [UI] RemoveGuideClick does not Contains Key -> Buy (SceneObject) <-  , Please Check!\n");

    // Hiding alone ends a guide click: after the next showing only the view's own binding answers.
    m_View->AddGuideClick(m_Buy, Table("guide"));
    m_View->SetShow(false);
    m_View->SetShow(true);
    EXPECT_EQ(Tap(), "sound buy Buy ");

    m_View->SetShow(false);
    // Added while the view is hidden, it lasts through the showing, which binds only the view's
    // own clicks. Both bindings call the same function of the same table here, and neither may
    // replace the other.
    m_View->AddGuideClick(m_Buy, Table("shop")); // the view's own table
    m_View->SetShow(true);
    EXPECT_EQ(Tap(), "sound buy Buy sound buy Buy ");
    m_View->RemoveGuideClick(m_Buy);
    EXPECT_EQ(Tap(), "sound buy Buy ");

    m_Lua->SetGlobal("view", m_View);
    m_Lua->SetGlobal("buy", m_Buy);
    // print is a function and no table, so the call is refused before it reaches the view;
    // select(2, ...) picks the message out of what pcall returns.
    EXPECT_EQ(Run("return select(2, pcall(view.AddGuideClick, view, buy, print))"),
              "test:1: UIView.AddGuideClick does not take (SceneObject, function); it takes (SceneObject, table)");
}

TEST_F(UIViewTest, AScriptMayCloseOrReopenItsViewInAClick)
{
    m_Lua->SetGlobal("view", m_View);
    m_View->SetShow(true, Table("shop"));
    // The function hides and shows its view while its own binding is still running, and that
    // showing clears the map which holds the binding. The second tap proves that the new one
    // works.
    Run("shop.BuyOnClick = function(self) trace = trace .. 'closed ' view:SetShow(false) view:SetShow(true, self) end");
    m_View->SetShow(false);
    m_View->SetShow(true);
    EXPECT_EQ(Tap(), "sound closed ");
    EXPECT_EQ(Tap(), "sound closed ");
    // The error must end in the log and not come out of Tap, which would fail the test.
    Run("shop.BuyOnClick = function() error('sold out') end");
    m_View->SetShow(false);
    m_View->SetShow(true);
    TakeComplaints();
    Tap();
    EXPECT_NE(TakeComplaints().find("sold out"), std::string::npos); // and the client goes on
}

TEST_F(UIViewTest, ScriptsMayKeepAndHandOnWhatAViewHasBound)
{
    auto* backdrop = ShowTemplate(R"({ "name": "Backdrop", "rect": {}, "components": [ { "type": "Canvas" },
        { "type": "Raycaster" }, { "type": "Image" } ] })");
    m_Lua->SetGlobal("buy", m_Buy);
    m_Lua->SetGlobal("backdrop", backdrop);
    backdrop->SetActive(false);
    m_View->SetShow(true, Table("shop"));
    // The copied handlers come from the view, and kept holds the view's click handler from this
    // first showing. The last line replaces that handler on the button by a plain function.
    Run(R"(button, other = UIEventTriggerListener.Get(buy), UIEventTriggerListener.Get(backdrop)
           other.onClick, other.onDown, other.onUp = button.onClick, button.onDown, button.onUp
           kept = button.onClick
           button.onClick = function() trace = trace .. "guide " end)");
    m_View->SetShow(false);
    m_View->SetShow(true);
    // The script's function survived the hiding, and the showing put the view's handler behind it.
    EXPECT_EQ(Tap(), "guide sound buy Buy ");
    // The old handler must count as the view's present one: it calls once, also when it is put
    // back while the view is hidden and the view is then shown.
    Run("button.onClick = kept");
    EXPECT_EQ(Tap(), "sound buy Buy ");
    m_View->SetShow(false);
    Run("button.onClick = kept");
    m_View->SetShow(true);
    EXPECT_EQ(Tap(), "sound buy Buy ");

    // The copies on the backdrop outlive the view. They still call shop with shop as self, but
    // pass the object that was tapped, and its scale is 1 again after the tap.
    DestroyNow(m_View->GetOwner());
    backdrop->SetActive(true);
    EXPECT_EQ(Tap(), "sound buy Backdrop ");
    EXPECT_EQ(backdrop->GetTransform()->GetLocalScale(), Vec3(1));
}

TEST_F(UIViewTest, AListenerPassesItsTableOnlyWhenAsked)
{
    Run("count = function(...) trace = trace .. select('#', ...) .. ' ' end fail = function() error('sold out') end");
    // count writes the number of its arguments: Call passes the object alone, CallWithSelf the
    // table and the object. Only the listeners with a hook play a sound, and the failing one does
    // so before it throws.
    LuaEventListener_Void_Event(Table("count"), nullptr).Call(m_Buy);
    LuaEventListener_Void_Event(Table("count"), Table("shop"), BeforeClickHook()).CallWithSelf(m_Buy);
    EXPECT_ANY_THROW(LuaEventListener_Void_Event(Table("fail"), nullptr, BeforeClickHook()).Call(m_Buy));
    EXPECT_EQ(Run("return trace"), "1 sound 2 sound ");
}

TEST_F(UIViewTest, ScriptsFindObjectsAndComponentsByName)
{
    m_Lua->SetGlobal("view", m_View);
    EXPECT_EQ(Run("return view:GetGameObject().Name .. view:GetGameObject('title').Name"), "ShopLabel");
    EXPECT_EQ(Run("return view:GetUIComponent('Text', 'title').Text"), "Shop");
    EXPECT_EQ(Run("return tostring(view:GetGameObject('missing')) .. tostring(view:GetUIComponent('Text', 'Buy'))"),
              "nilnil");
    // The lookup of a Text on Buy has just been warned about; that line must go before the exact
    // comparison.
    TakeComplaints();
    EXPECT_EQ(m_View->GetUIComponent<Text>("Buy"), nullptr);
    EXPECT_EQ(TakeComplaints(), " UIView.GetUIComponent -> Text   Buy <- is Null !\n");
    // Only one line is expected: GetUIComponent tells of the unknown class, and the script's side
    // adds nothing.
    EXPECT_EQ(Run("return tostring(view:GetUIComponent('Texxt', 'title'))"), "nil");
    EXPECT_EQ(TakeComplaints(),
              "UIView.GetUIComponent: there is no component class \"Texxt\"; did you mean \"Text\"?\n");
    auto* text = m_Buy->Add<Text>(); // nothing was cached
    EXPECT_EQ(m_View->GetUIComponent<Text>("Buy"), text);
}

TEST_F(UIViewTest, ATableOrFunctionThatIsMissingIsToldAndTheTapDoesNothing)
{
    TakeComplaints();
    m_View->SetShow(true);
    EXPECT_EQ(TakeComplaints(), "[UI] Cannot Find Lua Table For UIEvent\n"
                                "UIView on \"Shop\": SetShow got no table: a click on \"Buy\" calls nothing\n");
    m_View->SetShow(false);
    // No table has been kept so far, so this one is still taken up. Run is called inside the
    // condition only to create it before Table looks for it.
    m_View->SetShow(true, Run("empty = {}").empty() ? Table("empty") : nullptr);
    EXPECT_EQ(TakeComplaints(), " [UI] Cannot Find Lua Function For UIEvent,  BuyOnClick\n"
                                "UIView on \"Shop\": its table has no function \"BuyOnClick\"\n");
    EXPECT_EQ(Tap(), "");

    // Looking up BuyOnClick now throws in the middle of SetShow. The view counts as shown by then,
    // so the SetShow(false) that follows takes the full way and hides it.
    Run("setmetatable(empty, { __index = function(_, name) error('no ' .. name) end })");
    m_View->SetShow(false);
    EXPECT_ANY_THROW(m_View->SetShow(true));
    m_View->SetShow(false); // and the view can be hidden all the same
    EXPECT_FALSE(m_View->GetOwner()->GetActive());
}

TEST_F(UIViewTest, SlipsOfATemplateOrItsScriptNameTheView)
{
    struct Case {
        std::string m_Canvas, m_Button, m_Script, m_Line;
    };
    const std::string canvas = R"({ "type": "Canvas" }, { "type": "Raycaster" })", button = R"({ "type": "Image" })",
                      show = "view:SetShow(true, { BuyOnClick = print })";
    // Each row gives the components of the canvas object and of the button, a script, and the
    // start of the warning that must follow. An empty warning means that nothing at all may be
    // logged.
    for (auto& [onCanvas, onButton, script, line] : std::vector<Case>{
             {canvas, button, show, ""},
             {R"({ "type": "Canvas" })", button, show,
              "\"Buy\" takes no clicks: its canvas \"View\" needs a Raycaster"},
             {canvas, "", show, "\"Buy\" takes no clicks: it has no Image or other graphic that takes hits"},
             {canvas, R"({ "type": "Image", "TakesHits": false })", show, "\"Buy\" takes no clicks: it has no"},
             {canvas, button, "view:SetShow(true, { BuyOnClik = print })",
              "its table has no function \"BuyOnClick\"; did you mean \"BuyOnClik\"?"},
             {canvas, button, "view:GetGameObject('Bux')", "it lists no object \"Bux\"; did you mean \"Buy\"?"},
             {canvas, button, "view:GetGameObject('Guide')", ""},
             {canvas, button, "view:GetUIComponent('Image', 'Price')",
              "it lists no object \"Price\"; there are \"Buy\""},
             {canvas, button, "view:GetUIComponent('Text', 'Buy')",
              "its \"Buy\" has no Text; there are \"UiTransform\", \"Image\""}}) {
        SceneObject* object = ShowTemplate((R"({ "name": "View", "rect": {}, "components": [ )" + onCanvas + R"(,
            { "type": "UIView", "m_objectList": [ { "m_gameobject": { "ref": "Buy" } } ],
              "m_onClickListeners": [ { "m_gameobject": { "ref": "Buy" } } ] } ],
            "children": [ { "name": "Buy", "rect": {}, "components": [ )" +
                                            onButton + " ] } ] }")
                                               .c_str());
        m_Lua->SetGlobal("view", object->Get<UIView>());
        TakeComplaints();
        Log::ForgetTold();
        // Where the script calls SetShow, only the first run binds and checks, since the view
        // counts as shown after it.
        for (int times = 0; times < 3; ++times)
            Run(script);
        const std::string told = TakeComplaints();
        // An empty search text is found in whatever was logged, so for rows without a warning it
        // is the next comparison that decides.
        EXPECT_NE(told.find(line.empty() ? "" : "UIView on \"View\": " + line), std::string::npos) << told;
        EXPECT_EQ(told.empty(), line.empty()) << told;
        DestroyNow(object);
    }
}

TEST_F(UIViewTest, ScriptsAssignAndAddHandlers)
{
    m_Lua->SetGlobal("buy", m_Buy);
    // remove subtracts the bare function more, although a delegate made from it was added; the two
    // must be taken for the same handler. It is global so that a later Run can call it, while more
    // stays local.
    Run(R"(listener = UIEventTriggerListener.Get(buy)
           local function more(go) trace = trace .. "more " end
           listener.onClick = function(go) trace = trace .. go.Name .. " " end
           listener.onClick = listener.onClick + UIEventTriggerListener.DelegateGameObject(more)
           listener.onDown = function() trace = trace .. (listener.IsPressd and "pressed " or "free ") end
           listener.onBeginDrag = function(event) trace = trace .. event.position.x .. " " end
           remove = function() listener.onClick = listener.onClick - more end)");
    // No view is shown here, so no sound is heard and the listener works alone.
    EXPECT_EQ(Tap(), "pressed Buy more ");
    Run("remove()");
    EXPECT_EQ(Tap(), "pressed Buy ");
    Run("listener.onClick = nil");
    EXPECT_EQ(Tap(), "pressed ");
    // onClick is nil by now, so only the press and the start of the drag write something: 960 + 20
    // = 980.
    PointerPlayer::Drag(m_Middle, m_Middle + Vec2(20, 0), 0.02f);
    EXPECT_EQ(Run("return trace"), "pressed 980 ");
}
