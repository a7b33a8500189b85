// What the tests of this folder share: a screen made from template text, which scripts reach by `at(path, class)`.
#pragma once
#include "engine/testing/screen_rect.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/widgets/register.h"

class WidgetsTest : public UiCoreTest {
protected:
    WidgetsTest()
    {
        // The widget classes are registered before ExportAll, so that the scripts of the new state
        // can reach them.
        RegisterUiWidgets();
        m_Lua.emplace();
        m_Lua->ExportAll();
    }
    // `children` is the inside of a JSON array: one object, or several with commas between them.
    void Show(const std::string& children)
    {
        const std::string screen = R"({ "name": "Screen", "rect": {}, "layer": "UI",
            "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [)" +
                                   children + "]}";
        m_Screen = tessel::ShowTemplate(screen.c_str());
        m_Lua->SetGlobal("screen", m_Screen);
        Run(R"(function at(path, class) return screen.Transform:Find(path).Owner:Get(class) end
               told = {}
               function tell(what) told[#told + 1] = tostring(what) end)");
        tessel::Engine::RunFrame();
    }
    // Empties the list as it reads it, so each call answers what was told since the last; a nil
    // appears as the word "nil".
    std::string Told() { return Run("local all = table.concat(told, ' ') told = {} return all"); }
    // pcall answers a success flag and then the message; select(2, ...) drops the flag.
    std::string ErrorOf(const std::string& code) { return Run("return select(2, pcall(function() " + code + " end))"); }
    // The object and its component must exist, as the result is dereferenced at once.
    template <class T>
    T& Get(const std::string& path)
    {
        return *At(m_Screen, path)->Get<T>();
    }
    // An x of 10, a width of 300 and an offset of 5 give 10 + 150 + 5 = 165.
    tessel::Vec2 PointOf(const std::string& path, tessel::Vec2 fromCentre = {0, 0})
    {
        const tessel::Rect rect = tessel::ScreenRect(At(m_Screen, path)->GetTransform()->Place(), nullptr);
        return tessel::Vec2(rect.x + rect.width / 2, rect.y + rect.height / 2) + fromCentre;
    }
    void Tap(const std::string& path, tessel::Vec2 fromCentre = {0, 0})
    {
        tessel::PointerPlayer::Tap(PointOf(path, fromCentre));
    }

    // Set by Show, which has to run before Get, PointOf or Tap.
    tessel::SceneObject* m_Screen = nullptr;
};
