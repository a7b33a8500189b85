// What the tests of this folder share: a client with the game's script machine, and one canvas. The middle of the
// screen is (960, 540); letters of size 20 are 10 wide, their lines 24 high.
#pragma once
#include "engine/testing/ui_test_base.h"
#include "engine/ui/text.h"
#include "src/luahost/lua_host_test_base.h"
#include "src/ui/core/register.h"
#include "src/ui/text/register.h"
#include "tests/fixtures/launch_sources.h"

class UiTextTest : public LuaHostTest {
protected:
    UiTextTest()
    {
        RegisterUiCore();
        RegisterUiText();
        (new tessel::SceneObject("Events"))->Add<tessel::EventSystem>();
    }
    // A phone with these files, one font template and a picture. The string table puts "the " before each key.
    void Place(std::vector<SourceFile> files = {})
    {
        auto content = [](const std::string& name) { return tessel::Files::Read(ContentPath("ui/" + name)).value(); };
        for (const std::string name : {"Lato.prefab", "Lato.font"})
            files.push_back({"bundles/fonts/" + name, content(name)});
        files.push_back({"bundles/icons/icons.png", content("ui_glow.png")});
        files.push_back({"lua/cfg_lod.lua", "return {}"});
        files.push_back({"lua/launch.lua", "StringTable = { Get = function(key) return 'the ' .. key end }"});
        Install(files);
    }
    void StartScripts()
    {
        Host().CreateLuaState(true);
        TakeComplaints();
    }
    // An object of 200 by 100 in the middle of the canvas; scripts know it as `object`, and its T as `it`.
    template <class T>
    T* Show(const std::string& components, const std::string& children = "")
    {
        const std::string json = R"({ "name": "Label", "rect": { "SizeDelta": [200, 100] }, "components": [)" +
                                 components + R"(], "children": [)" + children + "] }";
        tessel::SceneObject* object = tessel::ShowTemplate(json.c_str(), m_Canvas->GetTransform());
        if (Host().GetLuaState()) {
            Lua().SetGlobal("object", object);
            Lua().SetGlobal("it", object->Get<T>());
        }
        return object->Get<T>();
    }
    static std::string Shown(const tessel::Text* text) { return tessel::ToUtf8(text->GetText()); }

    tessel::SceneObject* m_Canvas = tessel::ShowTemplate(
        R"({ "name": "Canvas", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ] })");
};
