/*
 * Checks LuaBehaviour and its forwarding components from template to script call. The tests launch
 * Lua text, usually build scene objects from JSON and run frames, then compare the global `result`
 * or the logged complaints. The shared Shop class appends the names of its methods to `result`,
 * and tests redefine methods by adding Lua text behind it. Launch has to come before Make where an
 * instance is wanted, since a LuaBehaviour made earlier gets none.
 */
#include "engine/animation/animator.h"
#include "engine/scene/template.h"
#include "src/luahost/lua_behaviour_ex.h"
#include "src/luahost/lua_host_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

class ScriptComponents : public LuaHostTest {
protected:
    // Builds a template from the JSON, clones its root and returns the clone; the Lua instance, if
    // there is one, exists on return. The name is set only after cloning, so complaints raised
    // while cloning still show "/Object(Clone)" and not "Box".
    SceneObject* Make(const std::string& json)
    {
        Template* made = Template::FromText("test", json);
        SceneObject* copy = Clone(*made->Root());
        copy->SetName("Box");
        // The clone stands on its own, so the template can go at once.
        DestroyNow(made);
        return copy;
    }
    // The text ends directly behind `end`, so whatever a test appends must start with a blank or a
    // line break. Each pass of the loop has its own `name`, which the method made in it keeps.
    const std::string m_Class = R"(
        result = {}
        Shop = {} Shop.__index = Shop
        function Shop.New(class) return setmetatable({}, class) end
        for _, name in ipairs { 'Start', 'OnEnable', 'OnDisable', 'OnDestroy', 'Update', 'LateUpdate' } do
            Shop[name] = function(self, ...) result[#result + 1] = name end
        end)";
};

TEST_F(ScriptComponents, CallTheirInstanceInOrder)
{
    Launch(m_Class);
    // The LuaBehaviourUpdate is on a child, so the updates reach Shop through the search upwards.
    // Shop has a LateUpdate too, but no component forwards that event, and it is absent from the
    // expected list.
    SceneObject* box = Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" } ],
        "children": [ { "name": "Inner", "components": [ { "type": "LuaBehaviourUpdate" } ] } ] })");
    Frames(2);
    // Disabling first shows that OnDisable comes once: destroying the disabled object adds only
    // OnDestroy.
    box->Get<LuaBehaviour>()->SetEnabled(false);
    DestroyNow(box);
    EXPECT_EQ(Result(), R"(["OnEnable","Start","Update","Update","OnDisable","OnDestroy"])");
}

TEST_F(ScriptComponents, FollowTheNearestInstanceWhereverTheyGo)
{
    // Writes the name of the instance's own object, which tells who received the call and not who
    // forwarded it.
    Launch(m_Class + R"(
        function Shop:Update() result[#result + 1] = self.gameObject.Name end)");
    auto shop = [&](const char* name) {
        SceneObject* made = Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" } ] })");
        made->SetName(name);
        return made;
    };
    // None of the three forwards Update itself, so every entry in `result` comes from Companion or
    // its clone.
    SceneObject *a = shop("a"), *b = shop("b"), *inner = shop("inner");
    inner->GetTransform()->SetParent(a->GetTransform());
    auto* panel = new SceneObject("Panel");
    panel->GetTransform()->SetParent(a->GetTransform());
    auto* companion = new SceneObject("Companion");
    companion->GetTransform()->SetParent(panel->GetTransform());
    companion->Add(Type::Find("LuaBehaviourUpdate"));
    // Swaps in an empty `result` before the frame, so each call returns what that one frame
    // produced.
    auto heard = [&] {
        Lua().SetGlobal("result", Lua().NewTable());
        Frames(1);
        return Result();
    };
    heard(); // the starts
    EXPECT_EQ(heard(), R"(["a"])");
    // The original has already remembered "a". Its clone must find "b" by itself, while the
    // original keeps calling "a".
    SceneObject* copy = Clone(*panel, b->GetTransform());
    EXPECT_EQ(heard(), R"(["a","b"])");
    DestroyNow(copy);
    // Both "inner" and "a" are now above the panel, and the nearer must win. The remembered "a"
    // still exists, so only the changed count of moves makes Major search again.
    panel->GetTransform()->SetParent(inner->GetTransform()); // also below the one before
    EXPECT_EQ(heard(), R"(["inner"])");
    // With no LuaBehaviour above, Forward calls nothing and `result` stays an empty table, which
    // is written as {} and not as [].
    panel->GetTransform()->SetParent(nullptr);
    EXPECT_EQ(heard(), "{}");
}

TEST_F(ScriptComponents, HearTheCameraOnTheirObject)
{
    // OnRenderImage records the width of its source, the 1920 in the expected list. It also copies
    // the picture itself, because the component does so only when Forward returns false.
    Launch(m_Class + R"(
        for _, name in ipairs { 'OnPreCull', 'OnWillRenderObject', 'OnPreRender', 'OnPostRender', 'OnRenderObject' } do
            Shop[name] = function() result[#result + 1] = name end
        end
        function Shop:OnRenderImage(from, to) result[#result + 1] = from.Width RenderTexture.Blit(from, to) end)");
    // The forwarding components are listed in exactly the reverse of the expected order, so the
    // result shows the camera's sequence and not that of the components.
    Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" }, { "type": "Camera" },
        { "type": "ParticleRenderer", "LocalBounds": { "extents": [1, 1, 1] } },
        { "type": "LuaBehaviourOnRenderObject" }, { "type": "LuaBehaviourOnPostRender" },
        { "type": "LuaBehaviourOnRenderImage" }, { "type": "LuaBehaviourOnPreRender" },
        { "type": "LuaBehaviourOnWillRenderObject" }, { "type": "LuaBehaviourOnPreCull" } ] })");
    Frames(1);
    EXPECT_EQ(Result(), R"(["OnEnable","Start","OnPreCull","OnWillRenderObject","OnPreRender",1920,"OnPostRender",)"
                        R"("OnRenderObject"])");
}

TEST_F(ScriptComponents, HearTheAnimatorOnTheirObject)
{
    Launch(m_Class + R"(
        function Shop:OnAnimatorMove() result[#result + 1] = 'move' end
        function Shop:OnAnimatorIK(layer) result[#result + 1] = layer end)");
    SceneObject* box = Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" },
        { "type": "Animator" }, { "type": "LuaBehaviourOnAnimatorIK" }, { "type": "LuaBehaviourOnAnimatorMove" } ] })");
    auto* controller = new Controller;
    // Two layers that are not neighbours show that the layer's own number is passed and not a
    // running count.
    controller->SetIkLayers({0, 3});
    box->Get<Animator>()->SetController(controller);
    Frames(1);
    // "move" comes first although the IK component is listed before the other.
    EXPECT_EQ(Result(), R"(["OnEnable","Start","move",0,3])");
}

TEST_F(ScriptComponents, TellAnErrorThatComesBackInEveryFrameOnce)
{
    // The three methods fail with different texts through three components, each of which keeps
    // its own last error.
    Launch(m_Class + R"(
        failing = true
        for _, name in ipairs { 'Update', 'LateUpdate', 'OnPreCull' } do
            Shop[name] = function() if failing then error('no ' .. name) end end
        end)");
    Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" }, { "type": "Camera" },
        { "type": "LuaBehaviourUpdate" }, { "type": "LuaBehaviourLateUpdate" }, { "type": "LuaBehaviourOnPreCull" } ] })");
    // Counts the matches in the log, moving one character past each so that the search goes on.
    // Lua's error() puts the position before the message, hence the ": " in front of "no".
    const auto timesTold = [&](const std::string& text) {
        const std::string log = TakeComplaints();
        int count = 0;
        for (size_t at = 0; (at = log.find(text, at)) != log.npos; ++at)
            ++count;
        return count;
    };
    // In the first round 5 frames with 3 failing methods make 15 failures, of which 3 are told.
    // The second round succeeds and clears the remembered errors; without that the third would
    // tell 0 and not 3 again.
    for (const int told : {3, 0, 3}) {
        Lua().SetGlobal("failing", told > 0);
        Frames(5);
        EXPECT_EQ(timesTold(": no "), told);
    }
}

TEST_F(ScriptComponents, GiveTheInstanceItsTemplateValues)
{
    Launch(m_Class);
    // "both" stands in both lists, and the plain value 7 is expected to win over the object.
    // "place" has no z, which is read as 0. The keys with a number in brackets become entries of
    // one table, "item".
    SceneObject* box = Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop",
        "serializedValues": [ { "key": "title", "jsonStr": "{\"obj\":\"Corner\"}" },
                              { "key": "both", "type": "Int", "jsonStr": "{\"obj\":7}" },
                              { "key": "place", "type": "Vector3", "jsonStr": "{\"obj\":{\"x\":1,\"y\":2.5}}" },
                              { "key": "count", "type": "Int", "jsonStr": "{\"obj\":\"ten\"}" },
                              { "key": "odd", "type": "Nothing", "jsonStr": "{}" } ],
        "serializedObjValues": [ { "key": "both", "value": { "ref": "" } }, { "key": "item[2]", "value": { "ref": "A" } },
                                 { "key": "item", "value": { "ref": "" } }, { "key": "item[0]", "value": { "ref": "" } },
                                 { "key": "bad[x]", "value": { "ref": "" } } ] } ],
        "children": [ { "name": "A" } ] })");
    // Hands the instance to Lua, where `__ex` holds the template's values and `__cs` leads back to
    // the LuaBehaviour.
    Lua().SetGlobal("shop", box->Get<LuaBehaviour>()->GetLuaInstance());
    Lua().Run(R"(local ex = shop.__ex
        result = { ex.title, ex.both, tostring(ex.place), ex.item[0].Name, ex.item[2].Name, tostring(ex.odd),
                   shop.__cs.globalLuaClass, shop.transform == shop.__cs.luaInstance.transform })",
              "=test");
    EXPECT_EQ(Result(), R"~(["Corner",7,"(1, 2.5, 0)","Box","A","nil","Shop",true])~");
    // The bad entries are each reported with their key, and the good ones still arrive.
    const std::string log = TakeComplaints();
    EXPECT_THAT(log, HasSubstr("msut register Nothing in wrapTypeDict, because it is value type!"));
    EXPECT_THAT(log, HasSubstr(R"("Nothing" is no type of a stored value (in "odd" of LuaBehaviour, /Object(Clone)))"));
    EXPECT_THAT(log, HasSubstr(R"("ten" is no integer (in "count" of LuaBehaviour, /Object(Clone)))"));
    EXPECT_THAT(log, HasSubstr("the key 'bad[x]' has no number"));
}

TEST_F(ScriptComponents, WithoutAGoodClassThereIsNoInstance)
{
    // Made before Launch creates the Lua state; it still has no instance after the launch and a
    // frame.
    auto* early =
        Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop" } ] })")->Get<LuaBehaviour>();
    Launch(m_Class + " Bad = { New = function() return 5 end } Worse = { New = function() error('no shop') end }");
    Frames(1);
    EXPECT_FALSE(early->GetLuaInstance());
    struct Case {
        const char* name;
        const char* message;
        bool enabled;
    };
    // Only a class that is not found disables the component. When New returns a number or raises
    // an error, it stays enabled but has no instance.
    for (auto& [name, message, enabled] : {Case{"Missing", "not found lua class:Missing", false},
                                           Case{"Bad", "invalid class instance, that type is LUA_TNUMBER", true},
                                           Case{"Worse", "create class(Worse) instance fail ...", true}}) {
        auto* behaviour = Make(R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": ")" +
                               std::string(name) + R"(" } ] })")
                              ->Get<LuaBehaviour>();
        EXPECT_FALSE(behaviour->GetLuaInstance());
        EXPECT_EQ(behaviour->GetEnabled(), enabled);
        EXPECT_THAT(TakeComplaints(), HasSubstr(message));
    }
}

TEST_F(ScriptComponents, ValuesComeBackFromJson)
{
    // The empty list is checked by its length, since an empty table would be written as {}. The
    // encoded 'x' shows the "obj" wrapper that the "jsonStr" values of templates use as well.
    EXPECT_EQ(Launch(R"(
        local function there_and_back(value, type) return LuaBehaviour.JsonToValue(LuaBehaviour.ValueToJson(value), type) end
        result = { there_and_back(Vector3.New(1, 2, 3), 'Vector3') == Vector3.New(1, 2, 3),
                   there_and_back({ 'a', 'b' }, 'String[]'), there_and_back(true, 'Bool'), LuaBehaviour.ValueToJson('x'),
                   #there_and_back({}, 'Int[]') }
    )"),
              R"([true,["a","b"],true,"{\"obj\":\"x\"}",0])");
    EXPECT_EQ(TakeComplaints(), "");
}

} // namespace
