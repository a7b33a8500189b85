/*
 * Drives the server picker from listing and choosing to consent and refusal. Open sets up a
 * made-up configuration and starts the picker; the tests then press buttons by name with Click and
 * compare what Entries reads from the screen as one string. TearDown disposes of the picker after
 * each test and checks that its view is gone.
 */
#include "src/hotupdate/before_hot_update_logic.h"

#include "engine/animation/register.h"
#include "engine/testing/picture.h"
#include "engine/testing/pointer_player.h"
#include "src/hotupdate/hot_update_test_base.h"
#include "src/ui/core/register.h"
#include "src/ui/scroll/register.h"
#include "src/ui/widgets/register.h"

#include <gmock/gmock.h>

namespace {

class ServerPickerTest : public HotUpdateTest {
protected:
    ServerPickerTest() : HotUpdateTest(LaunchSources())
    {
        tessel::RegisterAnimation();
        RegisterUiCore();
        RegisterUiWidgets();
        RegisterUiScroll();
    }
    void Open(int servers)
    {
        std::vector<BulletinConfigInfo> list;
        for (int i = 0; i < servers; ++i)
            list.push_back({"server " + std::to_string(i), "127.0.0.1", 1});
        // Has to be in place before Init, because OnInit reads the server list there and not
        // again.
        m_Config = std::make_unique<AppConfig>(AppConfigInfo{.BulletinConfig = list});
        m_Picker.Init([this] { ++m_Continued; });
        ASSERT_TRUE(View()) << m_Log;
    }
    void TearDown() override
    {
        m_Picker.Dispose();
        // The view is looked for only after a frame, which gives the destruction time to take
        // effect.
        Frame();
        EXPECT_FALSE(View());
    }
    static tessel::SceneObject* View()
    {
        for (tessel::SceneObject* o : tessel::Scenes::All())
            if (o->GetName().starts_with("UIBeforeHotUpdate"))
                return o;
        return nullptr;
    }
    static std::string Entries() // those on screen; the selected one in brackets
    {
        std::string text;
        for (UIServerItem* entry : View()->AllInChildren<UIServerItem>()) {
            const std::string name = tessel::ToUtf8(entry->GetOwner()->GetInChildren<tessel::Text>()->GetText());
            text += entry->GetOwner()->GetInChildren<UISelectItem>()->state() == UISelectItem::selected
                        ? "[" + name + "]"
                        : name;
            text += ", ";
        }
        return text;
    }
    static void Click(const std::string& name)
    {
        // Box and picker both have a ButtonOK. The box is searched first, so its button wins while
        // it is open; without a box its root is null and adds nothing to search.
        for (auto* root : {tessel::Scenes::Find("UIDemoCommonMessageBox"), View()}) // the box lies over the picker
            for (auto* transform : root ? root->AllInChildren<tessel::Transform>() : std::vector<tessel::Transform*>())
                if (auto* o = transform->GetOwner(); o->GetName() == name)
                    return UIEventTriggerListener::Get(o)->onClick(o);
        FAIL() << "nothing on screen is called " << name;
    }

    BeforeHotUpdateLogic m_Picker;
    int m_Continued = 0;
};

TEST_F(ServerPickerTest, ListsTheServersAndHighlightsTheChosenOne)
{
    // Five servers fill two rows and half of a third, whose empty place must not show up in the
    // text.
    Open(5);
    EXPECT_EQ(Entries(), "server 0, server 1, server 2, server 3, server 4, ");
    auto entries = View()->AllInChildren<UISelectItem>();
    entries[3]->OnPointer(tessel::PointerKind::Click, nullptr);
    EXPECT_EQ(Entries(), "server 0, server 1, server 2, [server 3], server 4, ");
    if (const char* path = std::getenv("NALVORA_PICTURE")) { // to look at it
        Frame();
        EXPECT_EQ(tessel::Picture::OfScreen().Save(path), "");
    }
    entries[0]->OnPointer(tessel::PointerKind::Click, nullptr);
    EXPECT_EQ(Entries(), "[server 0], server 1, server 2, server 3, server 4, ");
    // Leaves a hole in the first row: the next choice has to repaint the others without stumbling
    // over it.
    tessel::DestroyNow(View()->AllInChildren<UIServerItem>()[1]->GetOwner());
    entries[3]->OnPointer(tessel::PointerKind::Click, nullptr);
    EXPECT_EQ(Entries(), "server 0, server 2, [server 3], server 4, ");
}

TEST_F(ServerPickerTest, ScrollsThroughFortyServersAndKeepsTheChoice)
{
    Open(40);
    // Taps and drags need an event system, and the scene may have none.
    if (!tessel::EventSystem::Current())
        (new tessel::SceneObject("Events"))->Add<tessel::EventSystem>();
    Frame();
    auto fling = [](float from, float to) { // it begins on an entry
        tessel::PointerPlayer::Drag({700, from}, {700, to}, 0.1f);
        // Gives the list 120 frames to run out after the drag.
        for (int i = 0; i < 120; ++i)
            tessel::Engine::RunFrame(tessel::PointerPlayer::kFrame);
    };
    // Hits server 0, as the last check shows: y grows upwards, so the first row lies near 800 and
    // a drag from 340 to 800 moves towards the end.
    tessel::PointerPlayer::Tap({700, 800});
    fling(340, 800);
    EXPECT_THAT(Entries(), testing::HasSubstr("server 39"));
    // The row that showed the chosen server may serve another one by now; the highlight must not
    // travel with it.
    EXPECT_THAT(Entries(), testing::Not(testing::HasSubstr("[")));
    fling(800, 340);
    EXPECT_THAT(Entries(), testing::HasSubstr("[server 0]"));
    // Forty servers need 20 rows, so fewer row objects show that rows are reused.
    EXPECT_LT(View()->AllInChildren<UIServerItemRow>(true).size(), 20u);
}

TEST_F(ServerPickerTest, GoesOnOnceThePlayerAgrees)
{
    // Without servers the list stays empty, but the question must come all the same.
    Open(0);
    Click("ButtonOK"); // of the picker
    EXPECT_EQ(Entries(), "");
    Click("ButtonOK"); // of the box: agrees
    // Agreeing only opens the second box; the callback waits until that is confirmed.
    EXPECT_EQ(m_Continued, 0);
    Click("ButtonOK"); // confirms
    EXPECT_EQ(m_Continued, 1);
    EXPECT_FALSE(View()->GetActive());
    // The picker was hidden, not destroyed, so the proxy can bring it back.
    BeforeHotUpdateLuaProxy::ShowUI();
    EXPECT_TRUE(View()->GetActive());
}

TEST_F(ServerPickerTest, EndsTheGameWhenHeRefuses)
{
    Open(1);
    Click("ButtonOK");
    Click("ButtonCancel");
    EXPECT_TRUE(tessel::Application::WantsToQuit());
    // A refusal must not let the update start.
    EXPECT_EQ(m_Continued, 0);
}

} // namespace
