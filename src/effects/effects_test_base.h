// What the tests of this folder share: a client with scripts, whose package holds the files that a test gives.
#pragma once
#include "engine/assets/image_file.h"
#include "src/effects/register.h"
#include "src/render/register.h"
#include "src/ui/core/ui_core_test_base.h"

class EffectsTest : public UiCoreTest {
protected:
    EffectsTest()
    {
        RegisterRenderQuality();
        RegisterEffects();
        m_Lua.emplace();
        m_Lua->ExportAll();
    }
    ~EffectsTest() override { EXPECT_EQ(TakeComplaints(), ""); } // a test takes those that it expects

    void Pack(std::vector<SourceFile> files) // into one bundle; once
    {
        for (SourceFile& file : files)
            file.m_Path = "bundles/effects/" + file.m_Path;
        Install(files);
    }
    void PackWithShaders(std::vector<SourceFile> files) // the same beside content/ui and the demonstration's shaders
    {
        for (SourceFile& file : files)
            file.m_Path = "bundles/effects/" + file.m_Path;
        for (SourceFile& file : Content::ReadFolder(ContentPath("ui"), "bundles/ui"))
            files.push_back(std::move(file));
        Install(RenderSources(std::move(files)));
        Manager().CacheAB(ResourceConfig::s_ShaderABName); // as the boot does
    }
    static SourceFile Picture(const std::string& name, int width = 4, int height = 4)
    {
        return {name, tessel::ImageFile::EncodePng({width, height})};
    }
    // NAME.png and the material NAME.mat that holds it, for each name.
    static void AddPictures(std::vector<SourceFile>& files, const std::vector<std::string>& names)
    {
        for (const std::string& name : names) {
            files.push_back(Picture(name + ".png"));
            files.push_back({name + ".mat", R"({ "Values": { "_MainTex": { "asset": ")" + name + R"(.png" } } })"});
        }
    }
    static std::string NameOf(const tessel::ShaderValue& picture) // without its ending; "-" for none
    {
        const auto* texture = picture.To<tessel::Texture*>();
        return texture ? texture->GetName().substr(0, texture->GetName().find('.')) : "-";
    }
    // An active instance of a packed template. Scripts know the last one under the template's name.
    tessel::SceneObject* Show(const std::string& name)
    {
        auto* object = Load<tessel::SceneObject>(name + ".prefab", LoadType::SceneObject);
        if (!object)
            throw std::runtime_error("no template " + name + ": " + TakeComplaints());
        object->GetTransform()->SetParent(nullptr, false);
        object->SetActive(true);
        m_Lua->SetGlobal(name, object);
        return object;
    }
    template <class T>
    T* Load(const std::string& file, LoadType type = LoadType::Asset)
    {
        const ResRequestPtr request = m_Held.emplace_back(Sync(file, type));
        return request ? request->Obj().To<T*>() : nullptr;
    }
    static void Quarters(int count) // frames of a quarter second, which floats add up exactly
    {
        while (count-- > 0)
            tessel::Engine::RunFrame(0.25f);
    }

private:
    std::vector<ResRequestPtr> m_Held;
};
