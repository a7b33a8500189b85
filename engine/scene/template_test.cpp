/*
 * Builds templates from JSON text, clones them or loads them as scenes, and compares the callback
 * trace and the error entries with what is expected. The fixture describes a few small types and
 * serves assets from a map by name. Make puts each result into that map, so a text that includes
 * another one needs the other made first. The two static hooks lead both template lookups and
 * scene loads back to the same map.
 */
#include "engine/scene/scene_test_base.h"
#include "engine/scene/template.h"

namespace tessel {
namespace {

// Counts from 1, so Right is 2 and 0 is no value; the error texts below list exactly these two.
enum class Side { Left = 1, Right };
// A plain record inside a list. "name" and "label" reach the same string, but only "name" is data:
// a file that writes "label" gets an error entry.
struct Entry {
    const std::string& Label() const { return m_Name; } // for scripts; files store the name
    void SetLabel(std::string label) { m_Name = std::move(label); }

    std::string m_Name;
    Ref<SceneObject> m_Object;
    Side m_Side = Side::Left;
};
struct View : Tracer {
    std::vector<Entry> m_Entries;
    Ref<Tracer> m_Tracer;
    Delegate<void()> m_OnClick;
    Side m_Side = Side::Left;
    // Left out of the description, so a clone starts again at 0 whatever the template's own object
    // holds.
    int m_RunTime = 0;
};

class TemplateTest : public SceneTest {
protected:
    TemplateTest()
    {
        Describe<Side>("Side").Constant("Left", Side::Left).Constant("Right", Side::Right);
        Describe<Entry>("Entry")
            .Data("name", &Entry::m_Name)
            .Data("object", &Entry::m_Object)
            .Data("side", &Entry::m_Side)
            .Property("label", &Entry::Label, &Entry::SetLabel);
        Describe<Tracer, Component>("Tracer");
        Describe<View, Tracer>("View")
            .Data("entries", &View::m_Entries)
            .Data("tracer", &View::m_Tracer)
            .Data("side", &View::m_Side)
            .Data("onClick", &View::m_OnClick);
        // The part is ignored. For an unknown name operator[] enters null and answers it, which
        // stands for "no such asset".
        Template::s_FindAsset = [this](const std::string& name, const std::string&) { return m_Assets[name]; };
        // The cast makes null of an unknown name and also of an asset that is no template.
        Scenes::s_Source = [this](const std::string& name) { return dynamic_cast<Template*>(m_Assets[name]); };
    }
    ~TemplateTest() override
    {
        for (auto& [name, asset] : m_Assets)
            DestroyNow(asset);
        // Both hooks are static and hold this fixture's address, so they must not outlive it.
        Template::s_FindAsset = nullptr;
        Scenes::s_Source = nullptr;
    }
    Template* Make(const std::string& name, const char* json)
    {
        // The text is read before its result enters the map. One that includes itself, as "loop"
        // does, therefore still finds null under its own name.
        auto* made = Template::FromText(name, json);
        m_Assets[name] = made;
        return made;
    }
    std::map<std::string, Object*> m_Assets;
};

TEST_F(TemplateTest, ClonesPointIntoTheCopy)
{
    // The object is called "Button" here, but the entry that includes it says "Ok". That name
    // wins, so the path is "Row/Ok".
    Make("button", R"({ "name": "Button", "components": [ { "type": "Tracer" } ] })");
    Template* box = Make("box", R"({ "name": "Box", "layer": "UI",
        "components": [ { "type": "View", "entries": [ { "name": "ok", "object": { "ref": "Row/Ok" } } ],
                          "tracer": { "ref": "Row/Ok", "type": "Tracer" } } ],
        "children": [ { "name": "Row", "transform": { "LocalPosition": [1, 2, 3] },
                        "children": [ { "name": "Ok", "template": "button" } ] } ] })");
    ASSERT_TRUE(box);
    // The message is evaluated only on failure, so m_Errors[0] is not read while the list is
    // empty.
    EXPECT_TRUE(m_Errors.empty()) << m_Errors[0];
    EXPECT_EQ(TakeTrace(), ""); // no callback runs in a template
    // Both are set after loading and must not reach the clone: one is not described, the other is
    // a handler.
    box->Root()->Get<View>()->m_RunTime = 5;
    box->Root()->Get<View>()->m_OnClick = [] {};
    SceneObject* copy = Clone(*box->Root());
    // A parent comes before its child, and each object is enabled right after its creation. Row
    // has no Tracer and leaves no trace.
    EXPECT_EQ(TakeTrace(), "Box(Clone).create Box(Clone).enable Ok.create Ok.enable ");
    auto* view = copy->Get<View>();
    SceneObject* ok = copy->GetTransform()->Find("Row/Ok")->GetOwner();
    // Compared with the objects found below the copy: a reference still pointing into the template
    // would fail here.
    EXPECT_EQ(view->m_Entries.at(0).m_Object, ok);
    EXPECT_EQ(view->m_Tracer, ok->Get<Tracer>());
    EXPECT_EQ(view->m_RunTime, 0);
    EXPECT_FALSE(view->m_OnClick); // handlers stay with their object
    EXPECT_EQ(copy->GetLayer(), 5);
    // Ok has no offset of its own, so its place is that of Row.
    EXPECT_EQ(ok->GetTransform()->GetPosition(), Vec3(1, 2, 3));
}

TEST_F(TemplateTest, FaultsAreNamedAndTheRestLoads)
{
    Make("loop", R"({ "template": "loop" })");
    Template* made = Make("bad", R"({ "name": "Bad", "layer": "Sky", "wings": 2, "components": [ { "type": "Nothing" },
        { "type": "View", "color": 1, "entries": 7, "tracer": { "ref": "Gone" } },
        { "type": "View", "tracer": { "ref": "" }, "entries": [ { "name": "ok" }, { "label": "no", "object": 3 } ], "side": "Left" } ],
        "children": [ { "name": "Kept" }, 5 ] })");
    ASSERT_TRUE(made);
    // "Kept" is loaded and the 5 beside it is dropped, hence one child.
    EXPECT_EQ(made->Root()->GetTransform()->ChildCount(), 1);
    EXPECT_TRUE(made->Root()->Get<View>());
    std::string all;
    // Joined into one text, so the order of the entries does not matter, only that each part
    // occurs.
    for (auto& error : m_Errors)
        all += error + "\n";
    for (const char* part :
         {"\"loop\"", "Sky", "wings", "Nothing", "no field \"color\"", "\"entries\": it takes {Entry}", "\"Gone\"",
          "/Bad", "\"tracer\": it takes Tracer", "Entry has no field \"label\"",
          "\"entries\": Entry.object takes SceneObject", "\"side\": it takes Side: 1 Left, 2 Right"})
        EXPECT_NE(all.find(part), std::string::npos) << part << " in\n" << all;
    // Text that breaks off gives no template at all, not a half-filled one.
    EXPECT_EQ(Make("broken", "{ \"name\": "), nullptr);
}

TEST_F(TemplateTest, EachSlipIsOneLineThatNamesItsPlaceAndWhatWouldFit)
{
    // m_Object is spliced into the root "Shop", next to its child "Row".
    struct Case {
        std::string m_Object, m_Line; // after the object's path
    };
    const auto view = [](const std::string& fields) {
        return R"("components": [ { "type": "View", )" + fields + " } ]";
    };
    for (
        auto& [object, line] : std::vector<Case>{
            {R"("layr": "UI")", R"(unknown or unfit entry "layr"; did you mean "layer"?)"},
            {R"("layer": "Ui")", R"(there is no layer "Ui"; did you mean "UI"?)"},
            {R"("active": "yes")", R"("active" takes bool, and not "yes")"},
            {R"("components": {})", R"(unknown or unfit entry "components": it takes a list)"},
            {R"("components": [ { "type": "Viwe" } ])", R"(unknown component "Viwe"; did you mean "View"?)"},
            {R"("transform": [1, 2])", R"(the fields of a Transform must be written as { "name": value })"},
            {view(R"("sdie": 1)"), R"(View has no field "sdie"; did you mean "side"?)"},
            {view(R"("side": 1, "side": 2)"), R"("side" stands there twice, the last one counts)"},
            {view(R"("side": 7)"), R"(there is no value 7 of Side: 1 Left, 2 Right (in "side" of View))"},
            {view(R"("entries": { "name": "ok" })"),
             R"(a list of Entry is due, and not a record with "name" (in "entries" of View))"},
            {view(R"("entries": [ { "nmae": "ok" } ])"),
             R"(Entry has no field "nmae"; did you mean "name"? (in "entries" of View))"},
            {view(R"("entries": [ { "side": "Left" } ])"),
             R"(View does not take this value for "entries": Entry.side takes Side: 1 Left, 2 Right)"},
            {view(R"("tracer": { "ref": "Row" })"),
             R"(View does not take this value for "tracer": it takes Tracer, which the reference names by its "type")"},
            {view(R"("tracer": { "ref": "Rwo", "type": "Tracer" })"),
             R"(nothing stands at "Rwo" Tracer in "Shop"; did you mean "Row"?)"},
            {view(R"("tracer": { "ref": "Row", "typ": "Tracer" })"),
             R"(a reference has no entry "typ"; did you mean "type"?)"}}) {
        m_Errors.clear();
        // The new template is built first, then swapped in, and the previous one is destroyed; in
        // the first round that is null. The last one is left to the fixture.
        DestroyNow(std::exchange(
            m_Assets["shop"],
            Template::FromText("shop", R"({ "name": "Shop", "children": [ { "name": "Row" } ], )" + object + "}")));
        // Stops the test before m_Errors[0] would read past an empty list. Only the first entry is
        // compared.
        ASSERT_GE(m_Errors.size(), 1u) << object;
        EXPECT_EQ(m_Errors[0], "Template \"shop\", /Shop: " + line + " | ") << object;
    }
}

TEST_F(TemplateTest, WhateverASetterThrowsIsAnErrorEntry)
{
    struct Picker : Component {
        int m_After = 0;
    };
    // The plus turns each lambda into a plain function pointer. "After" stands behind the throwing
    // "Index" in the text, so its 7 shows that the exception ended one field and not the object.
    Describe<Picker, Component>("Picker")
        .Property(
            "Index", +[](Picker&) { return 0; }, +[](Picker&, int) { throw std::out_of_range("no such item"); })
        .Data("After", &Picker::m_After);
    Template* made = Make("picker", R"({ "components": [ { "type": "Picker", "Index": 2, "After": 7 } ] })");
    EXPECT_EQ(made->Root()->Get<Picker>()->m_After, 7);
    ASSERT_EQ(m_Errors.size(), 1u);
    EXPECT_NE(m_Errors[0].find("\"Index\": no such item"), std::string::npos) << m_Errors[0];
}

TEST_F(TemplateTest, AllOfASceneIsCreatedBeforeAnythingStarts)
{
    // "a" refers to a root that comes later in the list, so the reference can only be resolved
    // once "b" exists.
    Make("town",
         R"([ { "name": "a", "components": [ { "type": "View", "tracer": { "ref": "/b", "type": "Tracer" } } ] },
                      { "name": "b", "components": [ { "type": "Tracer" } ] } ])");
    auto* kept = new SceneObject("kept");
    kept->KeepAcrossScenes();
    // Held by a Ref because it is asked again after the object's end, when it must read as empty.
    Ref<SceneObject> old = new SceneObject("old");
    // Writes into the same trace as the callbacks, which fixes its place between the last enable
    // and the first start.
    Scenes::s_OnLoaded = [](const std::string& name, bool) { s_Trace += "loaded:" + name + " "; };
    auto load = Scenes::LoadAsync("town");
    // LoadAsync itself removes nothing; the change of scene comes with the next frame.
    EXPECT_TRUE(old);
    Engine::RunFrame(0.001f);
    EXPECT_TRUE(load->IsDone());
    EXPECT_FALSE(old);
    EXPECT_TRUE(kept->Alive());
    EXPECT_EQ(TakeTrace(),
              "a.create a.enable b.create b.enable loaded:town a.start b.start a.frame b.frame a.late b.late ");
    EXPECT_EQ(Scenes::Find("a")->Get<View>()->m_Tracer, Scenes::Find("b")->Get<Tracer>());
    // An unknown scene still gives an object to wait on, and its one error is counted after the
    // next frame.
    EXPECT_TRUE(Scenes::LoadAsync("nowhere") != nullptr);
    Engine::RunFrame();
    EXPECT_EQ(m_Errors.size(), 1u);
}

} // namespace
} // namespace tessel
