// What the tests of shadows share: the demonstration's yard, loaded from its bundle as the game loads a scene.
#pragma once
#include "src/render/render_client_test_base.h"

class ShadowsTest : public RenderClientTest {
protected:
    ~ShadowsTest() override { EXPECT_EQ(TakeComplaints(), ""); } // a test takes those that it expects

    // Ends after the yard's first frame, with an empty render log. Scripts have `find(path)`.
    void EnterYard(std::vector<SourceFile> more = {})
    {
        for (SourceFile& file : Content::ReadFolder(ContentPath("demo/bundles/shadow_yard"), "bundles/shadow_yard"))
            more.push_back(std::move(file));
        Start(std::move(more));
        m_Yard = Sync("ShadowYard.tessel", LoadType::EngineObject);
        Frames(1);
        Run("find = Scenes.Find");
        tessel::RenderLog::s_On = true;
    }
    template <class T>
    static T* The(const std::string& path)
    {
        tessel::SceneObject* object = tessel::Scenes::Find(path);
        return object ? object->Get<T>() : nullptr;
    }
    static void Move(const std::string& path, tessel::Vec3 to) { The<tessel::Transform>(path)->SetPosition(to); }
    static tessel::RenderRecords Drawn(const std::string& list) { return tessel::OfList(list, tessel::DrawFrame()); }

    ResRequestPtr m_Yard;
};

MATCHER_P(IsNear, expected, "")
{
    return glm::distance(arg, expected) < 1e-3f;
}
