#include "src/sdk/sdk_test_base.h"

#include <thread>

#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "src/base/log/log_helper.h"

using namespace QOVA;

namespace {

template <class T>
T Read(const std::string& json)
{
    return T(json);
}

class RecordTest : public SdkTest {};

TEST_F(RecordTest, ConvertsValuesLeniently)
{
    struct Case {
        const char* m_Value;
        int m_Code;
    };
    for (auto [value, code] : {Case{"7", 7}, Case{"7.5", 8}, Case{"6.5", 6}, Case{"\" 12 \"", 12}, Case{"true", 1}})
        EXPECT_EQ(Read<QOVABaseResult>(std::string("{\"ret_code\":") + value + ",\"unknown\":1}").RetCode, code)
            << value;
    for (const char* value : {"\"abc\"", "null", "[]", "{}", "99999999999", "\"1.5\""})
        EXPECT_THROW(Read<QOVABaseResult>(std::string("{\"ret_code\":") + value + "}"), std::invalid_argument) << value;
    EXPECT_THROW(Read<QOVAAuthResult>(R"({"token_expire_time":9223372036854775808.0})"), std::invalid_argument);
    EXPECT_EQ(Read<QOVABaseResult>(R"({"ret_msg":3})").RetMsg, "3");
    EXPECT_EQ(Read<QOVABaseResult>(R"({"ret_msg":true})").RetMsg, "True");
    EXPECT_FALSE(Read<QOVABaseResult>(R"({"ret_msg":null})").RetMsg);
    EXPECT_EQ(Read<QOVABaseResult>("{\"ret_msg\":\"a\xe4\xbd\"}").RetMsg, "a\ufffd\ufffd"); // cut inside a character
    for (const char* json : {"", "[]", "3", "no JSON"})
        EXPECT_THROW(Read<QOVABaseResult>(json), std::invalid_argument) << json;
}

TEST_F(RecordTest, FillsNestedRecordsAndLists)
{
    auto notices = Read<QOVANoticeResult>(R"({"seq":"17","notice_list":[{"id":5,"area_list":"1,2","end_time":4102358400,
        "content_list":[{"id":9,"title":"T","lang_type":"en"}]},null]})");
    ASSERT_EQ(notices.NoticeInfoList->size(), 2u);
    EXPECT_EQ(notices.NoticeInfoList->at(0)->EndTime, 4102358400) << "2099: without end";
    EXPECT_EQ(notices.NoticeInfoList->at(0)->ContentList->at(0)->Language, "en");
    EXPECT_EQ(notices.NoticeInfoList->at(1), nullptr);
    EXPECT_FALSE(notices.NoticeInfoList->at(0)->PictureList);
    EXPECT_THROW(Read<QOVACutoutInfo>(R"({"safeArea_":null})"), std::invalid_argument);
    auto reward = Read<BindRewardResult>(R"({"events":[{"can_send":1}]})");
    EXPECT_EQ(reward.IsSent, -1);
    EXPECT_EQ(reward.EventsList->at(0)->IsSent, -1);
    auto node = Read<QOVADirTreeNode>(R"({"children_id_set":[1,2],"children":[{"name":"x"}]})");
    EXPECT_EQ(node.ChildrenIdSet->at(1), 2);
    EXPECT_EQ(node.Children->at(0)->Name, "x");
    EXPECT_EQ(Read<QOVADirTreeResult>(R"({"expire_time":4102358400})").ExpireTime, 4102358400) << "2099: never";
}

TEST_F(RecordTest, AFailedFillLeavesNoHalfList)
{
    QOVADirTreeNode node;
    EXPECT_THROW(node.Fill(std::string(R"({"children_id_set":[1,"two"]})")), std::invalid_argument);
    node.Fill(std::string(R"({"children_id_set":[3,4],"name":"Ann\ud83d"})"));
    EXPECT_EQ(*node.ChildrenIdSet, (std::vector<int32_t>{3, 4}));
    EXPECT_EQ(node.Name, "Ann\ufffd");
}

TEST_F(RecordTest, WritesItsOwnKeysBeforeThoseOfItsBase)
{
    EXPECT_EQ(QOVABaseResult().ToString(), R"({"method_id":0,"ret_code":0,"ret":0})");
    QOVAToolsResult result;
    result.Link = "ä\"\n";
    result.RetMsg = "";
    EXPECT_EQ(result.ToString(), R"({"link":"\u00e4\"\n","method_id":0,"ret_code":0,"ret_msg":"","ret":0})");
    QOVADirTreeNode node;
    node.Children.m_List.emplace().Add(std::make_shared<QOVADirTreeNode>());
    EXPECT_NE(node.ToJsonString().find(R"("Children":[{"node_id":0)"), std::string::npos) << node.ToJsonString();
}

TEST_F(RecordTest, ScriptsCallTheFacadeAndObserve)
{
    std::optional<tessel::LuaState> machine(std::in_place);
    tessel::LuaState& lua = *machine;
    lua.ExportAll();
    lua.Run(R"(
        heard = ""
        function observer(result) heard = heard .. result.OpenId .. result.Profile.UserName end
        local api = QOVA.QOVAAPI
        api.AddAccountResultObserver(function(r) end)
        api.Login("Guest")
        api.StartUdpSocket("i")
        api.ModifyDataProtectionAcceptance("2")
        api.ReportEvent("e", { level = 12, part = 0.5 })
        local profile = QOVA.AccountProfile.New()
        profile.UserName = "Ann"
        profile.BirthdayYear, profile.BirthdayMonth, profile.BirthdayDay = 2001, 2, 3
        api.Register("a@b", "p", "c", "86", profile)
        assert(tostring(profile):find('"user_name":"Ann","birthday":"2001-02-03"', 1, true))
        assert(QOVA.QOVAMethodID.QOVA_AUTH_LOGIN == 102)
    )",
            "@test");
    EXPECT_TRUE(TakeTrace().starts_with(
        "login_adapter(\"Guest\", \"\", {})\nstart_udp_socket_adapter(\"i\", 3, {})\n"
        "modify_data_protection_acceptance_adapter(\"2\", \"0.1\")\n"
        "report_event_adapter(\"e\", {\"level\":\"12\",\"part\":\"0.5\"}, \"\", {})\nregister_adapter("));
    // The adapter's threads run no script: it hears of the answer in the next frame.
    lua.Run(R"(QOVA.QOVAAPI.AddWebViewResultObserver(function(r) heard = heard .. r.MsgType end))", "@test");
    std::thread([] { QOVAMessageCenter::OnQOVAResult(303, R"({"msg_type_":4})"); }).join();
    EXPECT_EQ(lua.Global("heard").To<std::string>(), "");
    Frame();
    EXPECT_EQ(lua.Global("heard").To<std::string>(), "4");
    lua.Run("function gone() heard = 'by one who has left' end QOVA.QOVAAPI.AddWebViewResultObserver(gone)", "@test");
    std::thread([] { QOVAMessageCenter::OnQOVAResult(303, R"({"msg_type_":5})"); }).join();
    lua.Run("QOVA.QOVAAPI.RemoveWebViewResultObserver(gone)", "@test");
    Frame();
    EXPECT_EQ(lua.Global("heard").To<std::string>(), "45");
    lua.Run("QOVA.QOVAAPI.SetDeepLinkObserver(function(link) return link.Moon end)", "@test");
    QOVADeepLink::DeepLinkResultEvents.Answer("{}");
    EXPECT_NE(m_Log.find("has no member 'Moon'"), std::string::npos) << m_Log; // not only where, also what
    machine.reset();
    EXPECT_TRUE(QOVAWebView::WebViewResultEvents.Empty());
}

TEST_F(RecordTest, AScriptThatCannotAnswerACrashIsNotTheLastOneAsked)
{
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run("QOVA.QOVAAPI.AddCrashBaseResultObserver(function() heard = true return 'too late' end)", "@test");
    Observe(QOVAAPI::AddCrashBaseResultObserver, QOVAAPI::RemoveCrashBaseResultObserver,
            [](const auto&) { return std::string("level 7"); });
    std::string answer;
    std::thread([&] { answer = QOVAMessageCenter::OnQOVAResult(701, "{}"); }).join(); // the thread that crashed
    EXPECT_EQ(answer, "level 7");
    Frame();
    EXPECT_TRUE(lua.Global("heard").To<bool>());
}

TEST_F(RecordTest, NoneCrossesToTheAdapterAndBack)
{
    Script(R"({ "get_instance_id_adapter": { "result": null } })");
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        local api, params = QOVA.QOVAAPI, UAReportHelper.GetParamsDic()
        params:Add("level", 12)
        params.mode = "hard"
        api.ReportEvent("e", params)
        api.ReportEvent("e", nil)
        K4VCirrelLuaHelper.ReportEvent("e", nil, "", "{}") -- these three have no null
        UAReportHelper.UAReportEvent("e")
        UAReportHelper.UAReportException(UAReportHelper.EXCEPTION_TYPE_LUA, "n", "m", "s")
        local fine, why = pcall(api.ReportEvent, "e", { mode = "hard", level = {} })
        assert(not fine and why:find("level", 1, true), why)
        assert(api.GetInstanceID("c") == nil)
    )",
            "@test");
    EXPECT_EQ(TakeTrace(), R"(report_event_adapter("e", {"level":"12","mode":"hard"}, "", {})
report_event_adapter("e", "null", "", {})
report_event_adapter("e", {}, "", {})
report_event_adapter("e", {}, "QOVA", "")
report_exception_adapter(6, "n", "m", "s", {})
get_instance_id_adapter("c")
)");
}

TEST_F(RecordTest, ParametersOfScriptsKeepTheirOrder)
{
    tessel::LuaState lua;
    lua.ExportAll();
    std::string lines;
    const BaseUtil::LogHelper::Sinks::Handler sink = [&](std::string_view text) { lines += text; };
    BaseUtil::LogHelper::LogInfo.Add(sink);
    lua.Run(R"(
        local params = UAReportHelper.GetParamsDic()
        params.z, params.gone = 1, 1
        params:Add("a", 2)
        params.gone = nil
        UAReportHelper.UAReportEvent("e", params)
        UAReportHelper.UAReportEvent("e", { p10 = 4, p2 = 3 })
        QOVA.QOVAAPI.ReportEvent("buy", { "sword", 5 })
    )",
            "@test");
    EXPECT_NE(m_Log.find("A parameter without a name is not sent"), std::string::npos) << m_Log;
    BaseUtil::LogHelper::LogInfo.Remove(sink);
    EXPECT_NE(lines.find("\"{Key:z, value:1},{Key:a, value:2},\""), std::string::npos) << lines;
    EXPECT_NE(lines.find("{Key:p2, value:3},{Key:p10, value:4},"), std::string::npos) << lines;
}

TEST_F(RecordTest, ScriptsFillRecordsFromTables)
{
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        local notice = QOVA.QOVANoticeInfo.New({ id = 5, content_list = { { title = "T" } } })
        notice:Fill({ status = 3 })
        assert(notice.ContentList[0].Title == "T")
        assert(notice.JsonDict.Status == 3 and notice.TesselJsonDict.id == 5)
        local node = QOVA.QOVADirTreeNode.New()
        node.Children = { node }
        assert(not pcall(tostring, node))
        node.Children = nil
    )",
            "@test");
}

} // namespace
