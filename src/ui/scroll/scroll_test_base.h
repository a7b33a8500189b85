// What the tests of this folder share: scripts, a canvas, a finger, and a scroll rect to put a view on.
#pragma once
#include "engine/device/input.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/scroll_rect.h"
#include "src/luahost/lua_host_test_base.h"
#include "src/ui/core/register.h"
#include "src/ui/scroll/register.h"

#include <gmock/gmock.h>

// A test first calls Show or ShowView, then moves fingers with Touch, Lift and Push and reads the
// outcome with Ask. The finger calls run frames themselves, so Step is needed only to wait or to
// let a change settle.
class ScrollViewTest : public LuaHostTest {
protected:
    using Vec2 = tessel::Vec2;
    static constexpr float kSide = 600; // of the view, which stands in the middle of the screen
    // Half of 1920 by 1080; the view around it covers x 660 to 1260 and y 240 to 840.
    static constexpr Vec2 kMiddle{960, 540};

    ScrollViewTest()
    {
        // The types are registered before a template is shown, since templates name their
        // components by type.
        RegisterUiCore();
        RegisterUiScroll();
        (new tessel::SceneObject("Events"))->Add<tessel::EventSystem>();
        // launch.lua defines `text`, on which Ask depends. It counts with select('#', ...) because
        // the length operator may lose a nil at the end; so an answer such as "true nil nil" comes
        // out whole. Cell.prefab is the item that the grid cases name.
        Install(
            {{"lua/cfg_lod.lua", "return {}"},
             {"lua/launch.lua", "function text(...) local all = { ... } for i = 1, select('#', ...) do "
                                "all[i] = tostring(all[i]) end return table.concat(all, ' ') end"},
             {"bundles/ui/Cell.prefab", R"({ "name": "Cell", "rect": {}, "components": [ { "type": "Image" } ] })"}});
        Launch();
    }

    // A canvas with these children, in place of the one before; scripts find it as `root`.
    void Show(const std::string& children)
    {
        tessel::DestroyNow(m_Root.Get());
        // Children refer to each other by paths that start below the root, such as "Map/Land".
        const std::string json = R"({ "name": "Root", "rect": {},
            "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [ )" +
                                 children + " ] }";
        m_Root = tessel::ShowTemplate(json.c_str()); // a clone of the template
        Lua().SetGlobal("root", m_Root);
    }
    // "View" with a scroll rect and this component (`view`); its viewport, content and two bars; a template "Row".
    void ShowView(const std::string& component, const std::string& onContent = "", const std::string& more = "")
    {
        // The ref of the handle is put together from the bar's name, so a bar must be a direct
        // child of "View".
        auto bar = [](const std::string& name, const std::string& rect, const std::string& vertical) {
            return R"({ "name": ")" + name + R"(", "rect": )" + rect + R"(, "components": [ { "type": "Image" },
                { "type": "Scrollbar", "Vertical": )" +
                   vertical + R"(,
                  "Handle": { "ref": "View/)" +
                   name + R"(/Handle", "type": "UiTransform" } } ],
                "children": [ { "name": "Handle", "rect": { "SizeDelta": [20, 20] } } ] })";
        };
        // The content hangs from the upper left corner of the viewport, so its anchored y grows as
        // it is pushed up.
        Show(R"({ "name": "View", "rect": { "SizeDelta": [600, 600] }, "components": [ { "type": "Image" }, )" +
             component + R"(, { "type": "ScrollRect",
                  "Viewport": { "ref": "View/Port", "type": "UiTransform" },
                  "Content": { "ref": "View/Port/Content", "type": "UiTransform" },
                  "HorizontalBar": { "ref": "View/Bar0", "type": "Scrollbar" },
                  "VerticalBar": { "ref": "View/Bar1", "type": "Scrollbar" } } ], "children": [
              { "name": "Port", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                "components": [ { "type": "Mask" } ], "children": [
                { "name": "Content", "components": [ )" +
             onContent + R"( ],
                  "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [600, 600] } } ] },
              { "name": "Row", "active": false, "rect": { "SizeDelta": [600, 600] },
                "components": [ { "type": "Image" }, { "type": "UIDrag" } ] }, )" +
             bar("Bar0", R"({ "SizeDelta": [600, 20], "AnchoredPosition": [0, -320] })", "false") + "," +
             bar("Bar1", R"({ "SizeDelta": [20, 600], "AnchoredPosition": [320, 0] })", "true") + "] }" + more);
        m_Scroll = m_Root->GetInChildren<tessel::ScrollRect>();
        // Index 2 is the tested component; one more entry ahead of it in the template would make
        // `view` another component.
        Lua().SetGlobal("view", m_Scroll->GetOwner()->Components()[2]);
        Lua().SetGlobal("scroll", m_Scroll);
    }

    static std::string Ask(const std::string& values) { return Run("return text(" + values + ")"); }
    static void Step(int frames = 1)
    {
        while (frames-- > 0)
            tessel::Engine::RunFrame(tessel::PointerPlayer::kFrame);
    }
    static void Touch(Vec2 at, int finger = 0)
    {
        // The first touch of a finger puts it down, later ones move it; a frame after each lets
        // the event system see every position.
        tessel::Input::PutTouch(finger, at);
        Step();
    }
    static void Lift(int finger = 0)
    {
        tessel::Input::EndTouch(finger);
        Step();
    }
    // Moves the content by exactly this way and lets go at rest, then waits.
    static void Push(Vec2 way, int frames = 120)
    {
        // The first 12 units only start the drag, the rest moves the content: for {0, 100} the
        // finger goes to y 540, 552 and 652. A way of zero length cannot be normalized, so it must
        // not be passed.
        const Vec2 begun = kMiddle + glm::normalize(way) * 12.0f;
        for (Vec2 at : {kMiddle, begun, begun + way})
            Touch(at);
        // Resting before the release lets the speed of the last move die away, so inertia adds
        // nothing. It is also long enough for a long press to be heard.
        Step(60);
        Lift();
        Step(frames);
    }
    void ExpectOneComplaint(const std::string& part)
    {
        const std::string complaints = TakeComplaints();
        EXPECT_THAT(complaints, testing::HasSubstr(part));
        // There is one line end per complaint, so a second one fails the test even if the first
        // fits.
        EXPECT_EQ(std::ranges::count(complaints, '\n'), 1) << complaints;
    }
    // A complaint that the test has not taken by now fails it.
    void TearDown() override { EXPECT_EQ(TakeComplaints(), ""); }

    tessel::Ref<tessel::SceneObject> m_Root;
    tessel::Ref<tessel::ScrollRect> m_Scroll;
};
