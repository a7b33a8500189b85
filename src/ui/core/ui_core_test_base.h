// What the tests of this folder share: a client with resources, scripts and screens, and the templates of content/ui.
#pragma once
#include "engine/animation/register.h"
#include "engine/data/text.h"
#include "engine/testing/run_script.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/text.h"
#include "src/resource/load_test_base.h"
#include "src/ui/core/register.h"
#include "tests/fixtures/launch_sources.h"

// For the labels of content/ui, whose class lies in a folder above.
struct PlainLabel : tessel::Text {
    bool m_ReadFromStringTable = false;
};

class UiCoreTest : public LoadTest {
protected:
    UiCoreTest()
    {
        tessel::RegisterUi();
        tessel::RegisterAnimation();
        RegisterUiCore();
        (new tessel::SceneObject("Events"))->Add<tessel::EventSystem>();
        m_Lua.emplace();
        m_Lua->ExportAll();
    }
    // A phone with the templates of content/ui, and some more.
    void PlaceTemplates(std::vector<SourceFile> more = {})
    {
        if (!tessel::Type::Find("UILocalizationText"))
            tessel::Describe<PlainLabel, tessel::Text>("UILocalizationText")
                .Data("ReadFromStringTable", &PlainLabel::m_ReadFromStringTable);
        std::vector<SourceFile> files = Content::ReadFolder(ContentPath("ui"));
        files.insert(files.end(), more.begin(), more.end());
        for (SourceFile& file : files)
            file.m_Path = "bundles/ui/" + file.m_Path;
        Install(files);
    }
    std::string Run(const std::string& code) { return tessel::RunScript(*m_Lua, code); }
    tessel::Script Table(const std::string& name) { return m_Lua->Global(name).To<tessel::Script>(); }
    static tessel::SceneObject* At(tessel::SceneObject* root, const std::string& path)
    {
        const tessel::Transform* found = root->GetTransform()->Find(path);
        return found ? found->GetOwner() : nullptr;
    }

    std::optional<tessel::LuaState> m_Lua;
};
