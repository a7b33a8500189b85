// Lower folders reach those above them: the scripts' helpers the effects, the toast the localised label.
#include "engine/animation/clip.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/scene_test_base.h"
#include "engine/scene/template.h"
#include "src/boot/register.h"
#include "src/ui/core/bootui/ui_toast.h"
#include "src/ui/text/ui_localization_text.h"

using namespace tessel;

namespace {

// Runs scripts against the registered client, with a CommonLuaHelper in the global `helper`. m_Lua
// is a member and so is destroyed before the SceneTest base.
class ConnectedFolders : public SceneTest {
protected:
    // The order counts: the types are registered, then exported to Lua, and after that the script
    // can make a helper from one of them.
    ConnectedFolders()
    {
        RegisterClient();
        m_Lua.ExportAll();
        m_Lua.Run("helper = CommonLuaHelper.New()", "=test");
    }
    // Puts a copy of the template into the scene and into a Lua global of the same name, so the
    // name must be a valid Lua identifier.
    SceneObject* Show(const char* name, const char* json)
    {
        SceneObject* object = Clone(*Template::FromText(name, json)->Root());
        m_Lua.SetGlobal(name, object);
        return object;
    }
    LuaState m_Lua;
};

// The camera starts at the origin, so its distance from there is the shake itself.
TEST_F(ConnectedFolders, ScriptsSwitchTheCameraShakeOnAndOff)
{
    Transform* eye = Show("eye", R"({ "tag": "MainCamera", "components": [{ "type": "Camera" }] })")->GetTransform();
    m_Lua.Run("helper:InitCameraShake()", "=test");
    Engine::RunFrame(0);
    // The decay curve has a single key of value 1 and the delay is 0, so the shake acts in the
    // very next frame.
    Show("quake", R"({ "components": [{ "type": "CameraShaker", "m_Delay": 0, "m_Period": 80,
        "m_DecayCurve": { "Keys": [{ "Value": 1 }] } }] })");
    Engine::RunFrame(0.03f);
    // The bound shows just that the camera moved, without fixing the exact offset.
    EXPECT_GT(glm::length(eye->GetPosition()), 0.02f);
    m_Lua.Run("helper:CameraShakeDispose()", "=test");
    Engine::RunFrame(0);
    // Compared exactly: switching the shake off must put the camera back and not leave it at the
    // last offset.
    EXPECT_EQ(eye->GetPosition(), Vec3(0));
    EXPECT_EQ(Scenes::Find("ShakeCamera"), nullptr);
    EXPECT_TRUE(m_Errors.empty());
}

// Adding the same clips twice must leave one state with one step. The player `from` has no
// AircraftEventHandler, so triggering there does nothing; on `to` the step for "land" makes Legs
// inactive.
TEST_F(ConnectedFolders, ClipsThatScriptsCopyGetTheStepsOfTheirNewObject)
{
    auto* clip = new Clip;
    clip->SetName("land");
    Show("store", R"({ "components": [{ "type": "ClipPlayer" }] })")->Get<ClipPlayer>()->AddClip(clip);
    Show("ship", R"({ "children": [{ "name": "Legs" }], "components": [{ "type": "ClipPlayer" },
        { "type": "AircraftEventHandler", "events": [{ "clipName": "land", "opration": 1, "targets": [{ "ref": "Legs" }] }] }] })");
    // The script empties Events by hand before removing the clip. Otherwise the step from the
    // first round would still be there, and the last count of 1 would prove nothing about the
    // second AddAnimTo.
    m_Lua.Run(R"(
        local from, to = store:Get('ClipPlayer'), ship:Get('ClipPlayer')
        helper:AddAnimTo(from, to) helper:AddAnimTo(from, to)
        assert(#to:States() == 1 and #to:Find('land').Clip.Events == 1)
        to:Find('land').Clip.Events = {} -- the clip is shared: it would keep the step
        helper:RemoveAnimTo(from, to)
        assert(to:Find('land') == nil)
        helper:AddAnimTo(from, to)
        assert(#to:Find('land').Clip.Events == 1)
        helper:TriggerAircraftAnimationEvent(from, 'land', 1) -- has no handler
        helper:TriggerAircraftAnimationEvent(to, 'land', 1)
        assert(not ship.Transform:Find('Legs').Owner.Active))",
              "=test");
}

// Clips with one name stack up: the latest lender's clip is in use, and taking it back uncovers
// the one before.
TEST_F(ConnectedFolders, AClipFromSeveralObjectsGoesWithTheLastAndTheirHeroKeepsHisOwn)
{
    // Each clip is a new object even when the names agree, so comparing clips tells whose "wave"
    // is in use.
    const auto show = [&](const char* object, std::vector<const char*> clips) {
        auto* player = Show(object, R"({ "components": [{ "type": "ClipPlayer" }] })")->Get<ClipPlayer>();
        for (const char* name : clips) {
            auto* clip = new Clip;
            clip->SetName(name);
            player->AddClip(clip);
        }
    };
    show("hero", {"walk", "wave"});
    show("sword", {"wave", "draw"});
    show("staff", {"wave", "draw"});
    // The four states are walk, wave, draw and pull. Removing staff twice must not disturb the
    // clips of sword. After sword goes, hero's own wave is back and draw is gone, while pull stays
    // because the script added it directly. The twin was cloned while both lenders were in place;
    // it gives their clips back in the opposite order and still ends with hero's own wave.
    m_Lua.Run(R"(
        local to, sword, staff = hero:Get('ClipPlayer'), sword:Get('ClipPlayer'), staff:Get('ClipPlayer')
        local function clip(player, name) local state = player:Find(name) return state and state.Clip end
        local own = clip(to, 'wave')
        to:AddClip(clip(sword, 'draw'), 'pull')
        helper:AddAnimTo(sword, to) helper:AddAnimTo(staff, to)
        assert(clip(to, 'wave') == clip(staff, 'wave') and #to:States() == 4)
        local twin = hero:Clone():Get('ClipPlayer')

        helper:RemoveAnimTo(staff, to) helper:RemoveAnimTo(staff, to)
        assert(clip(to, 'wave') == clip(sword, 'wave') and clip(to, 'draw') == clip(sword, 'draw'))
        helper:RemoveAnimTo(sword, to)
        assert(clip(to, 'wave') == own and clip(to, 'walk') and not clip(to, 'draw') and clip(to, 'pull'))
        helper:RemoveAnimTo(to, to)
        assert(clip(to, 'walk'))

        assert(clip(twin, 'wave') == clip(staff, 'wave'))
        helper:RemoveAnimTo(sword, twin) helper:RemoveAnimTo(staff, twin)
        assert(clip(twin, 'wave') == own and not clip(twin, 'draw')))",
              "=test");
}

// The expected scale is the allowed width over the natural one: 50 / 100 = 0.5, with ten
// characters of 10 each at font size 20.
TEST_F(ConnectedFolders, ALongToastIsSqueezedByItsLabel)
{
    SceneObject* view = Show("toast", R"({ "rect": {}, "components": [{ "type": "UIView", "m_objectList": [
        { "m_gameobject": { "ref": "TweenRoot" } }, { "m_gameobject": { "ref": "TweenRoot/ToastText" } }] }],
        "children": [{ "name": "TweenRoot", "rect": {}, "children": [{ "name": "ToastText", "rect": {}, "components": [
          { "type": "UILocalizationText", "FontSize": 20, "m_LimitWidth": true, "m_MaxWidth": 50 }] }] }] })");
    CSUI::UIToast toast(view);
    toast.ShowToast("ten digits");
    EXPECT_EQ(view->GetInChildren<UILocalizationText>()->GetTransform()->GetLocalScale().x, 0.5f);
    toast.Dispose();
}

} // namespace
