// A camera with a stack, from a packed template and a packed profile. Scripts know `stack` and `profile`.
#pragma once
#include "engine/device/facts.h"
#include "engine/device/screen.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/render_client_test_base.h"

// Gives post-processing tests a camera whose stack and profile are built from JSON text. Show adds
// the two bundle files, starts the client, fixes the screen size and calls ShowEye, which loads
// the template and sets the member pointers; until then they are null. A test can then alter a
// model through Change and take a frame with Draw, whose records With and the readers below it
// narrow down to one shader and one value.
class PostProcessingTest : public RenderClientTest {
protected:
    using Records = tessel::RenderRecords;

    ~PostProcessingTest() override { EXPECT_EQ(TakeComplaints(), ""); } // a test takes those that it expects

    // `models`: fields of the profile, each with a comma before it.
    void Show(const std::string& models, std::vector<SourceFile> more = {})
    {
        more.push_back({"bundles/look/look.asset", R"({ "type": "PostProcessingProfile")" + models + "}"});
        more.push_back({"bundles/look/eye.prefab", R"({ "name": "Eye", "tag": "MainCamera", "components": [
            { "type": "Camera" }, { "type": "PostProcessing", "profile": { "asset": "look.asset" } },
            { "type": "ImageProcessLODController" } ],
            "children": [ { "name": "Birds", "components": [ { "type": "SceneObjectDisableLODController" } ] } ] })"});
        Start(std::move(more));
        tessel::Screen::SetResolution(1280, 720, true);
        Frames(1);
        ShowEye();
    }
    void ShowEye()
    {
        m_Request = Sync("eye.prefab", LoadType::SceneObject);
        auto* eye = m_Request->Obj().To<tessel::SceneObject*>();
        eye->GetTransform()->SetParent(nullptr, false);
        eye->SetActive(true);
        m_Camera = eye->Get<tessel::Camera>();
        m_Stack = eye->Get<PostProcessing>();
        m_Profile = m_Stack->profile.Get();
        Lua().SetGlobal("stack", m_Stack);
        Lua().SetGlobal("profile", m_Profile);
        tessel::RenderLog::s_On = true;
    }
    static std::string On(const std::string& model, const std::string& settings = "")
    {
        // On("x") gives `, "x": { "m_Enabled": true, "m_Settings": {} }`, ready for Show to
        // append; `settings` is the inside of the object, without its braces.
        return ", \"" + model + R"(": { "m_Enabled": true, "m_Settings": {)" + settings + "} }";
    }
    template <class Model, class Edit>
    static void Change(const tessel::SharedRecord<Model>& model, Edit edit)
    {
        // The edit works on a copy, so nothing reaches the model until SetSettings takes the whole
        // record back.
        typename Model::Settings settings = model->settings();
        edit(settings);
        model->SetSettings(settings);
    }

    static Records Draw() // a frame, after which the pool must be whole
    {
        Records records = tessel::DrawFrame();
        EXPECT_EQ(tessel::RenderTexture::TakenCount(), 0);
        return records;
    }
    static Records With(const std::string& shaderEnd, Records records)
    {
        std::erase_if(records, [&](const auto& record) { return !record.m_Shader.ends_with(shaderEnd); });
        return records;
    }
    // The first match is taken, and at(0) throws if the frame drew nothing with that shader.
    static tessel::RenderRecord DrawUber() { return With("Uber Shader", Draw()).at(0); }
    static float Number(const tessel::RenderRecord& record, const char* name)
    {
        return record.m_Values.Get(name).To<float>();
    }
    static tessel::Vec4 Vector(const tessel::RenderRecord& record, const char* name)
    {
        return record.m_Values.Get(name).To<tessel::Vec4>();
    }
    static tessel::Texture* TextureOf(const tessel::RenderRecord& record, const char* name)
    {
        return record.m_Values.Get(name).To<tessel::Texture*>();
    }
    // The formats are appended, so a second call with another format would bring back the one that
    // the first left out.
    static void Lack(tessel::RenderTextureFormat format) // the device has all others
    {
        for (int i = 0; i <= static_cast<int>(tessel::RenderTextureFormat::Depth); ++i)
            if (i != static_cast<int>(format))
                tessel::Facts::Now().SystemInfo.RenderTextureFormats.push_back(i);
    }

    // ShowEye replaces this request together with the three pointers below, which are reached
    // through the object it loaded.
    ResRequestPtr m_Request;
    tessel::Camera* m_Camera = nullptr;
    PostProcessing* m_Stack = nullptr;
    PostProcessingProfile* m_Profile = nullptr;
};
