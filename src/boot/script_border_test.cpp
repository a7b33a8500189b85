// What scripts see of the client, tried by scripts in the running client.
#include "engine/core/log.h"
#include "engine/device/facts.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "engine/testing/run_script.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/progress_line.h"
#include "src/base/tasks/task_manager.h"
#include "src/boot/game_main.h"
#include "src/boot/register.h"
#include "src/luahost/script_manager.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/sdk/reports/data_point.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

// The launch script of these tests. It puts empty functions in place of the script side's
// exception display. refused passes when the call fails with the given text in its message; the
// text is searched literally, so brackets and dots in it are no pattern. The global runs collects
// which modules were executed, for AModuleRunsOnce.
constexpr const char* kLaunch = R"(
    Log = { showexception = function() end }
    function G_ShowException() end
    function refused(text, call)
        local fine, why = pcall(call)
        assert(not fine and why:find(text, 1, true), why or 'it was not refused')
    end
    runs = {}
)";

// Runs the real client inside the test process. A test calls Start with its own files, hands
// scripts to FaultsOf and compares the faults that were logged; frames pass only when RunFrames
// asks for them, so a test decides when delayed work happens.
class ScriptBorder : public testing::Test {
protected:
    ScriptBorder()
    {
        tessel::Log::s_Print = false;
        // This switch and the one above are static and outlive the engine, so the destructor turns
        // both back for the tests that follow in this process.
        HotUpdate::HotUpdateConfig::EnableHotUpdate(false);
    }
    ~ScriptBorder() override
    {
        // The engine stops while both handlers are still connected. They hold a pointer to this
        // fixture and have to be gone before its members are.
        tessel::Engine::Stop();
        BaseUtil::LogHelper::LogError.Remove(m_OnLine);
        tessel::Log::s_OnEntry.Remove(m_OnEntry);
        HotUpdate::HotUpdateConfig::EnableHotUpdate(true);
        tessel::Log::s_Print = true;
    }

    void Start(std::vector<SourceFile> sources = {})
    {
        // These entries are also what WritesReachTheClient changes: port 1 becomes 77, and
        // ChannelConfig starts empty.
        sources.push_back({"app_config.json", R"({ "BulletinConfig": [ { "name": "a", "ip": "b", "port": 1 } ],
                                                   "ChannelConfig": {} })"});
        sources.push_back({"config/cfg_lod.lua", "return {}"});
        sources.push_back({"lua/launch.lua", kLaunch});
        m_Phone.emplace(LaunchSources(sources));
        tessel::Engine::Start(
            {.m_Package = m_Phone->Package(), .m_Storage = m_Phone->Storage(), .m_VirtualClock = true});
        // Set between the start of the engine and the first frame, so the client sees a
        // development build from its first step.
        tessel::Facts::Now().Application.DevelopmentBuild = true; // so that its log speaks
        RegisterClient();
        auto* boot = new tessel::SceneObject("Boot");
        boot->Add<TaskManager>();
        boot->Add<GameMain>();
        // Three frames are enough to bring GameMain to UpdateLua, the state in which scripts run.
        // A start that needs more fails at the next line.
        RunFrames(3);
        ASSERT_EQ(GameMain::Instance()->State(), EGameMainState::UpdateLua);
        // Connected last, so that lines logged during the start do not count as faults of the
        // first script.
        BaseUtil::LogHelper::LogError.Add(m_OnLine);
        tessel::Log::s_OnEntry.Add(m_OnEntry);
    }
    static void RunFrames(int frames)
    {
        while (frames-- > 0)
            tessel::Engine::RunFrame();
    }
    // The faults that were told since the last script, one a line.
    std::string FaultsOf(const std::string& script)
    {
        // Runs the script and takes the collected text away, which leaves m_Faults empty for the
        // next one. Faults from frames run in between are part of the result too.
        tessel::RunScript(*ScriptManager::Instance()->GetLuaState(), script);
        return std::exchange(m_Faults, "");
    }

    std::optional<GameFolder> m_Phone;
    std::string m_Faults;
    // Progress lines pass through the same sink and are no faults, so they are skipped while one
    // is being written.
    BaseUtil::LogHelper::Sinks::Handler m_OnLine{[this](std::string_view line) {
        if (!ProgressLine::IsBeingWritten())
            m_Faults += std::string(line) + "\n";
    }};
    // Entries of the engine's log, the second source of faults, land in the same text.
    tessel::Delegate<void(const tessel::LogEntry&)> m_OnEntry{
        [this](const tessel::LogEntry& entry) { m_Faults += entry.m_Text + "\n"; }};
};

TEST_F(ScriptBorder, WritesReachTheClient)
{
    // The template stores price 1. The script writes 2 into one instance: a clone of that instance
    // must read 2, while a new one from the prefab still reads 1.
    Start({{"bundles/shop/Shop.prefab", R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Shop",
               "serializedValues": [ { "type": "Int", "key": "price", "jsonStr": "{\"obj\":1}" } ] } ] })"}});
    // 9007199254740993 is 2^53 + 1, which a double cannot hold, so the token must keep a whole
    // 64-bit number. Setting serial on the result of CtorFromArg must change token itself, not a
    // copy.
    EXPECT_EQ(FaultsOf(R"(
        EngineGameHelper.ChannelConfig().Other_Guest = true
        EngineGameHelper.GetBulletinConfig()[1].port = 77

        Shop = { New = function() return {} end }
        local shop = UIHelper.GetGameObject('Shop.prefab')
        shop:Get(LuaBehaviour).serializedValues[0].jsonStr = '{"obj":2}'
        assert(shop:Clone():Get(LuaBehaviour).luaInstance.__ex.price == 2)
        assert(UIHelper.GetGameObject('Shop.prefab'):Get(LuaBehaviour).luaInstance.__ex.price == 1, 'the template has its own')

        local module = SceneObject.New():Add('UI3DModule')
        module.Params.m_LimitRotateAngle = 30
        assert(module.Owner:Get(UI3DModuleBase).Params.m_LimitRotateAngle == 30)

        local token = BaseUtil.NetToken.New()
        token:CtorFromArg(0, 1, '9007199254740993').serial = 5
        assert(token.serial == 5 and token.token_id == 9007199254740993LL)

        local notices = QOVA.QOVANoticeResult.New('{"notice_list":[{}]}')
        notices.NoticeInfoList:Add(QOVA.QOVANoticeInfo.New())
        assert(#notices.NoticeInfoList == 2 and notices.NoticeInfoList[1].ContentList == nil)
        CDataPointHelper.SetParamTable(1, 'x', { 'a', 2, true })
    )"),
              "");
    EXPECT_TRUE(EngineGameHelper::ChannelConfig()->Other_Guest);
    // Two ways of counting meet in this test: GetBulletinConfig()[1] in the script is at(0) here,
    // while serializedValues[0] is the first entry in the script as well.
    EXPECT_EQ(EngineGameHelper::GetBulletinConfig()->at(0).port, 77);
    // The table arrives as texts: 2 becomes "2" and true becomes "True", with a capital letter.
    EXPECT_THAT(CDataPointManager::Instance()->GetParam().at(1).paramList, testing::ElementsAre("a", "2", "True"));
}

TEST_F(ScriptBorder, NoneIsNil)
{
    Start({{"bundles/shop/Shop.prefab", R"({ "name": "Shop", "components": [ { "type": "UIView" } ] })"}});
    // Keeps nil and the empty text apart where it matters: LocalDB gives '' for a stored empty
    // text and nil for an absent key. LogWrapper is different, as a path set to '' comes back as
    // nil. The last step destroys the view's object but keeps the view in a global for the next
    // script.
    EXPECT_EQ(FaultsOf(R"(
        assert(EngineGameHelper.GetUTF8String(nil) == nil and UIHelper.GetAllTransitionComponents(nil) == nil)
        LocalDB.SetString('empty', '')
        assert(LocalDB.GetString('absent', nil) == nil and LocalDB.GetString('empty', nil) == '')
        assert(CommonLuaHelper.New():GetConfig('absent', nil) == nil)
        LogWrapper.SetPath('')
        assert(LogWrapper.GetPath() == nil)
        refused('does not take', function() QOVA.QOVAAPI.LoginWithPassword('VRDPassport', nil, 'secret', '1') end)
        view = UIHelper.GetGameObject('Shop.prefab'):Get('UIView')
        assert(view:GetGameObject().Name == 'Shop')
        assert(table.concat(App.GetTesselAbs(), ' '):find('shop.bundle') and not table.concat(App.GetTesselAbs()):find('[/@]'))
        view.Owner:Destroy()
    )"),
              "");
    // After this frame the object is gone. The script still holds the view, and asking it for its
    // object gives nil and one logged line instead of a crash.
    RunFrames(1);
    EXPECT_EQ(FaultsOf("assert(view:GetGameObject() == nil)"), " Shop(Clone) GetGameObject null\n");
    // With the profiler off the requests are nil, and a message points to the switch. With it on,
    // in the next script, they are a table whose keys are numbers.
    EXPECT_THAT(FaultsOf("assert(App.GetResRequests() == nil)"), HasSubstr("Profiler switch"));
    FaultsOf("App.Profiler = true local held = ResourceLoader.New():SyncLoadAsset('Shop.prefab', 0)"
             " local id = next(App.GetResRequests()) held:Dispose() App.Profiler = false assert(type(id) == 'number')");
}

TEST_F(ScriptBorder, AScreenCanBeBuiltFromEngineClasses)
{
    Start({{"bundles/town/town.tessel", R"([ { "name": "Gate" } ])"}});
    // Changed after the start, so the script must read the current facts and not a copy from the
    // beginning.
    tessel::Facts::Now().Screen.SafeArea = {80, 0, 1840, 1080};
    // The copied button is inactive, so AllInChildren finds two images only because its second
    // argument is true. The pointer is placed 1 beside a corner of the button, just inside it, and
    // the hits are counted from 0. image is a global, so that the next script can ask for it after
    // its destruction.
    EXPECT_EQ(FaultsOf(R"(
        assert(Screen.SafeArea.x == 80 and Time.Frame > 0 and Input.TouchCount == 0 and SystemInfo.MemoryMb > 0)
        assert(Application.Platform == Platform.Android)
        Preferences.SetFloat('volume', 1)
        assert(Preferences.GetFloat('volume') == 1 and Preferences.GetInt('volume', 7) == 7)

        local sheet, button = SceneObject.New('Sheet'), SceneObject.New('Button')
        sheet:Add(UiTransform) sheet:Add(Canvas) sheet:Add(Raycaster) button:Add(UiTransform)
        image = button:Add(Image)
        button.Transform:SetParent(sheet.Transform, false)
        button:Clone(sheet.Transform):SetActive(false)
        assert(sheet:GetInChildren(Graphic) == image and #sheet:AllInChildren('Image', true) == 2)
        assert(button:GetInParents(Canvas).Owner == sheet and button.Transform.LocalRect.width == 100)
        local corner, event, hits = button.Transform:GetWorldCorners()[1], PointerEvent.New(), UIHelper.CreateEventSystemRaycastResultList()
        event.position = Vector2.New(corner.x + 1, corner.y + 1)
        sheet:Add(EventSystem):RaycastAll(event, hits)
        assert(hits[0].gameObject == button)
        image:Destroy()
    )"),
              "");
    // The frame lets the destruction take effect before IsDestroyed is asked.
    RunFrames(1);
    EXPECT_EQ(FaultsOf(R"(
        assert(IsDestroyed(image) and Scenes.Find('Sheet/Button'))
        local request = ResourceLoader.New():SyncLoadAsset('town.tessel', LoadType.EngineObject)
        assert(request:Ready())
        request:Dispose()
    )"),
              "");
    // The request is ready within the script already, but the new scene is looked for only after
    // two more frames.
    RunFrames(2);
    EXPECT_EQ(FaultsOf("assert(Scenes.ActiveName == 'town' and Scenes.Find('Gate'))"), "");
}

TEST_F(ScriptBorder, MistakesSayWhereTheyAre)
{
    // The field "m_nmae" is misspelled on purpose: the complaint must quote it and name the type
    // that lacks it.
    Start({{"bundles/shop/Shop.prefab",
            R"({ "name": "Shop", "components": [ { "type": "UIView", "m_objectList": [ { "m_nmae": "x" } ] } ] })"}});
    // The number after "test:" is the line within the script. The text begins right behind the
    // opening bracket, so the line with the locals is 1 and the SetParent call is 2; a line added
    // above shifts the expected numbers.
    FaultsOf(R"(local object, helper = SceneObject.New(), CommonLuaHelper.New()
        refused('test:2: Transform.SetParent does not take (text); it takes (Transform, bool = true)', function() object.Transform:SetParent('x') end)
        refused('test:3: Screen.Width is read-only', function() Screen.Width = 1 end)
        refused('test:4: there is no component class "Imgae"', function() object:Add('Imgae') end)
        refused('test:5: there is no component class "Imgae"', function() object:Get('Imgae') end)
        refused('test:6: index 3 is out of range', function() helper:GetNavAgentID(3) end)
        refused('test:7: index -1 is out of range', function() LuaProfiler.BeginSample(-1) end)
        refused('test:8: AppLuaProxy.OnPause does not take (table); it takes (function(bool))', function() AppLuaProxy.OnPause({}) end)
        gone = SceneObject.New().Transform gone.Owner:Destroy()
    )");
    // gone is a global because locals end with their script. After this frame its object is
    // destroyed, and the next script tries it as a parent.
    RunFrames(1);
    FaultsOf(R"(local object = SceneObject.New() -- it must not land in the root of the scene
        refused('a destroyed object can be no parent', function() object.Transform:SetParent(gone) end)
        refused('a destroyed object can be no parent', function() object:Clone(gone) end)
    )");
    EXPECT_THAT(FaultsOf("UIHelper.GetGameObject('Shop.prefab')"),
                HasSubstr("RegisterObjectOnView has no field \"m_nmae\""));
    EXPECT_THAT(FaultsOf("LuaBehaviour.JsonToValue('12 apples', 'Int')"), HasSubstr("is no JSON"));

    // An error that stays is told once; one that comes back, again.
    FaultsOf("AppLuaProxy.OnUpdate(function() if failing then error('sold out') end end)");
    // Three frames fail in a row but give one line; the pass with false gives none; the second
    // true gives one again, since the error had stopped in between. The assignment at the top of
    // each pass also empties m_Faults.
    for (const char* failing : {"true", "false", "true"}) {
        FaultsOf(std::string("failing = ") + failing);
        RunFrames(3);
        EXPECT_EQ(std::ranges::count(m_Faults, '\n'), failing[0] == 't') << m_Faults;
    }
}

TEST_F(ScriptBorder, AModuleRunsOnce)
{
    // A module is handed its own name as the first argument and notes it in lower case. It returns
    // a new table each time, so two equal results prove that it ran once.
    const std::string note = "runs[#runs + 1] = (...):lower() return {}";
    Start({{"lua/views/ShopView.lua", note},
           {"lua/unit_test/Prices.lua", note},
           {"lua/Cheats.lua", note},
           {"config/cfg_items.lua", note}});
    // The modules behind the names given to requireall have not run at the first check. Two
    // spellings of ShopView are one module, and clearing package.loaded under either one's
    // mixed-case name makes it run again, hence the second "shopview" in the list.
    EXPECT_EQ(FaultsOf(R"(
        requireall({ 'unit_test', 'Cheats' })
        assert(require 'ShopView' == require 'shopview' and table.concat(runs, ' ') == 'shopview')
        package.loaded.ShopView = nil
        require 'ShopView' require 'Prices' require 'cfg_items'
        assert(table.concat(runs, ' ') == 'shopview shopview prices cfg_items')
    )"),
              "");
}

TEST_F(ScriptBorder, CallbacksMayPullTheGroundAway)
{
    // Three objects for three cases: Glow is shown and then destroyed, Spark is still loading at
    // that moment, and Doomed destroys itself while it is being created.
    Start({{"bundles/a/Glow.prefab", R"({ "name": "Glow" })"},
           {"bundles/b/Spark.prefab", R"({ "name": "Spark" })"},
           {"bundles/a/Doomed.prefab",
            R"({ "components": [ { "type": "LuaBehaviour", "globalLuaClass": "Doomed" } ] })"}});
    // Two entries wait for the same object, and its OnEnable replaces m_Delayers, so the list
    // changes while the component is working through it. Switching Enabled off and on makes the
    // delays begin with the new list.
    FaultsOf(R"(
        loader = SceneObject.New('Loader'):Add(EffectLoader)
        loader:LoadEffect('Glow')
        loader:AsyncLoadEffect('Spark')
        loader:DestroyCurrentEffect()

        Reassigning = { New = function() return { OnEnable = function() if delay then delay.m_Delayers = {} end end } end }
        local late = SceneObject.New()
        late:SetActive(false)
        late:Add(LuaBehaviour).globalLuaClass = 'Reassigning'
        delay = SceneObject.New():Add(ActiveDelayCompnent)
        delay.m_Delayers = { { gameObject = late, delay = 0.01 }, { gameObject = late, delay = 0.01 } }
        delay.Enabled = false delay.Enabled = true

        Doomed = { New = function() return { OnEnable = function(self) DestroyNow(self.gameObject) end } end }
    )");
    // Given to scripts by this test. It destroys at once and not with the end of the frame, so the
    // object vanishes in the middle of its own OnEnable.
    ScriptManager::Instance()->GetLuaState()->SetGlobal(
        "DestroyNow", tessel::Value::From(tessel::Delegate<void(tessel::Object*)>(
                          [](tessel::Object* object) { tessel::DestroyNow(object); })));
    FaultsOf("assert(UIHelper.GetGameObject('Doomed.prefab') == nil)");
    // Time for the delays of 0.01 and for the loading of Spark. DestroyCurrentEffect must have
    // removed Glow without stopping Spark.
    RunFrames(10);
    FaultsOf("assert(Scenes.Find('Loader/Spark') and not Scenes.Find('Loader/Glow') and #delay.m_Delayers == 0)");
}

TEST_F(ScriptBorder, ValuesArriveAsScriptsCanUseThem)
{
    Start();
    tessel::Facts::Now().Application.Language = int(tessel::Language::Thai);
    FaultsOf("assert(CommonLuaHelper.New():GetLanguage() == 'Thai' and Application.Language == Language.Thai)");
    // GetMicrosecond must exceed 6e16, some 1900 years: counted from 1970 it would be near 2e15,
    // so its zero lies much earlier. The helper stored wraps a value as {"obj":...}, the form in
    // which prefabs keep it. The code picture has to survive the way from text to pixels and back,
    // and a list without pixels for 9 by 9 is refused.
    EXPECT_EQ(FaultsOf(R"(
        local tent = SceneObject.New('Tent').Transform
        assert(tent.Name == 'Tent' and tent:ToString() == 'Tent (Transform)')
        assert(tent.LocalRotation == tent.LocalRotation and Rect.New(1, 2, 3, 4) == Rect.New(1, 2, 3, 4))
        assert(StringHelper.HexStringToMD5UInt(('0a'):rep(16)) == StringHelper.HexStringToMD5UInt(('0A'):rep(16)))
        assert(math.floor(CommonLuaHelper.New():GetMicrosecond()) > 6e16)
        local function stored(json, type) return LuaBehaviour.JsonToValue('{"obj":' .. json .. '}', type) end
        assert(stored('{"r":200}', 'Color32').r == 200 and stored('[3,4]', 'Vector2Int').y == 4 and stored('32', 'LayerMask') == 32)
        assert(stored('{"Keys":[[0,5,0,0]]}', 'Curve'):At(0) == 5)
        local code = GetQR_Local.CreatQR_texture('to the camp')
        assert(GetQR_Local.Decode(code:GetPixels32(), code.Width, code.Height) == 'to the camp')
        refused('no picture', function() GetQR_Local.Decode({}, 9, 9) end)
    )"),
              "");
}

} // namespace
