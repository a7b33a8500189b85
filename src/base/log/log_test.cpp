/*
 * Drives the log through its public calls and reads the results back from a capturing sink, a
 * temporary folder or hooks that append to a string. The log's state is static and outlives a
 * test, so the fixture resets it before and after each one, and a sink that a test adds by hand
 * must also be removed by hand.
 */
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "src/base/base_above.h"
#include "src/base/log/debug_helper.h"
#include "src/base/log/log_wrapper.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>
#include <unistd.h>

namespace {

using Level = LogWrapper::Level;

class LogTest : public testing::Test {
protected:
    // The process id keeps test runs that go on at the same time out of each other's folder.
    LogTest()
        : m_Folder((std::filesystem::temp_directory_path() / ("nalvora-log-" + std::to_string(::getpid()))).string())
    {
        tessel::Log::s_Print = false;
        DebugHelper::Reset();
        g_BaseAbove = {};
    }
    ~LogTest() override
    {
        DebugHelper::Reset();
        g_BaseAbove = {};
        LogWrapper::SetConsole(false);
        tessel::Log::s_OnEntry.Clear();
        tessel::Log::s_Print = true;
        tessel::Files::DeleteFolder(m_Folder);
    }
    // Reopening may have begun a second file, so the texts of all files are joined.
    std::string FileText()
    {
        std::string all;
        for (auto& name : tessel::Files::List(m_Folder))
            all += *tessel::Files::Read(m_Folder + "/" + name);
        return all;
    }
    std::string m_Folder;
};

TEST_F(LogTest, BuildsNoTextBelowTheLevel)
{
    int built = 0;
    std::string written;
    auto sink = BaseUtil::LogHelper::Sinks::Handler([&](std::string_view text) { written += text; });
    BaseUtil::LogHelper::LogInfo.Add(sink);
    auto build = [&] { return std::to_string(++built); };
    LogWrapper::SetLevel(Level::Warning);
    LogWrapper::LogInfo(build);
    LogWrapper::LogProf(build);
    EXPECT_EQ(built, 0);
    LogWrapper::SetLevel(Level::Info);
    LogWrapper::LogInfo(build);
    LogWrapper::LogInfo("thread:", 12, ",", nullptr);
    // The counter gives "1"; the list then puts a blank before each value, hence the one after the
    // 1, and null becomes "<null>".
    EXPECT_EQ(written, "1 thread: 12 , <null>");
    EXPECT_EQ(LogWrapper::Args2Str({}), "");
    written.clear();
    LogWrapper::SetLevel(Level::None); // a switched-on key writes even now
    LogWrapper::SetKey("res", true);
    LogWrapper::LogKey("res", "loaded");
    EXPECT_EQ(written, "[res] loaded");
    // The sink refers to locals of this test and the list is static, so it must not stay behind.
    BaseUtil::LogHelper::LogInfo.Remove(sink);
}

TEST_F(LogTest, LevelsAndKeysAnswerWhetherTheyChanged)
{
    // This call compares exactly, so the capital letter makes the name unknown.
    EXPECT_FALSE(LogWrapper::SetLevel("Debug"));
    EXPECT_TRUE(LogWrapper::SetLevel("warning"));
    EXPECT_EQ(LogWrapper::GetLevel(), "warning");
    EXPECT_TRUE(LogWrapper::SetKey("assert", true));
    EXPECT_FALSE(LogWrapper::SetKey("assert", true));
    LogWrapper::ResetKeys();
    EXPECT_TRUE(LogWrapper::SetKey("assert", true));
}

TEST_F(LogTest, FileKeepsEveryLineAlsoWhenReopenedWithinASecond)
{
    EXPECT_TRUE(LogWrapper::SetPath(m_Folder));
    LogWrapper::LogInfo("one");
    // The line before has settled which thread is the main one, so this one is marked by its
    // thread id.
    std::thread([] { LogWrapper::LogInfo("two"); }).join();
    EXPECT_FALSE(LogWrapper::SetPath(""));
    LogWrapper::LogInfo("lost");
    EXPECT_TRUE(LogWrapper::SetPath(m_Folder));
    LogWrapper::SetKey("assert", true);
    LogWrapper::LogAssert(false, "three");
    const std::string text = FileText();
    EXPECT_NE(text.find(" Info\t| one\n"), std::string::npos) << text;
    EXPECT_NE(text.find("> Info\t| two\n"), std::string::npos) << text; // a thread id in place of the frame
    // Two newlines: one that LogAssert puts after its text, one from the file sink.
    EXPECT_NE(text.find(" Fatal\t| [Assert] three\n\n"), std::string::npos) << text;
    EXPECT_EQ(text.find("lost"), std::string::npos);
    // No folder can be made under /proc; the error is caught and answered with false.
    EXPECT_FALSE(LogWrapper::SetPath("/proc/none/here"));
}

TEST_F(LogTest, SinksComeAndGoWhileAnotherThreadLogs)
{
    std::atomic<int> lines{0};
    std::atomic<bool> isOver{false};
    std::thread other([&] {
        for (; !isOver; ++lines)
            LogWrapper::LogInfo("a line");
    });
    // Goes on until both sides have done 2000 rounds, so that switching and logging overlap.
    // Nothing is compared: a crash or a hang is the failure.
    for (int i = 0; i < 2000 || lines < 2000; ++i)
        LogWrapper::SetConsole(i % 2 == 0);
    isOver = true;
    other.join();
}

TEST_F(LogTest, LinesStayOnTheConsoleWhenThereIsNoFile)
{
    // A storage that cannot hold a log folder; the setup is expected to fall back to the console.
    g_BaseAbove.m_StorageFolder = [] { return std::string("/proc/none/"); };
    DebugHelper::InitLogWrapper("debug");
    EXPECT_TRUE(LogWrapper::GetConsole());
}

// A script function that notes the first argument of each call and then throws. The throw is
// deliberate: it shows whether an error inside the hook leads back into the hook.
struct FakeFunction : tessel::ScriptRef {
    bool Alive() const override { return m_Alive; }
    bool Same(const ScriptRef& other) const override { return this == &other; }
    tessel::ScriptKind Kind() const override { return tessel::ScriptKind::Function; }
    void Run(tessel::StackStep push, tessel::StackStep) override
    {
        tessel::ListStack stack;
        push(stack);
        m_Calls.push_back(stack.m_Values[0].To<std::string>());
        throw std::runtime_error("an error in the hook");
    }
    void RunMethod(std::string_view, tessel::StackStep, tessel::StackStep) override {}
    tessel::List Call(const tessel::List&) override { return {}; }
    tessel::Value Get(const tessel::Value&) override { return {}; }
    void Set(const tessel::Value&, const tessel::Value&) override {}
    void Each(const std::function<void(const tessel::Value&, const tessel::Value&)>&) override {}
    bool m_Alive = true;
    std::vector<std::string> m_Calls;
};

TEST_F(LogTest, ExceptionsAreReportedOnceEverywhere)
{
    std::string trace;
    auto first = std::make_shared<FakeFunction>(), second = std::make_shared<FakeFunction>();
    auto current = first;
    auto& above = g_BaseAbove;
    above.m_StorageFolder = [this] { return m_Folder + "/"; };
    above.m_Report = [&](const std::string& message, const std::string&) { trace += "report:" + message + " "; };
    above.m_ShowBox = [&](const std::string& message) { trace += "box:" + message + " "; };
    above.m_FindShowException = [&] { return tessel::Script(current); };

    // An unknown level must not use up the one setup that counts: the next call, with a real
    // level, still takes effect, and the third no longer does.
    DebugHelper::InitLogWrapper("nonsense");
    EXPECT_TRUE(LogWrapper::GetPath().empty());
    EXPECT_TRUE(LogWrapper::GetConsole()) << "lines must arrive somewhere";
    DebugHelper::InitLogWrapper("DEBUG");
    EXPECT_FALSE(LogWrapper::GetConsole());
    EXPECT_EQ(LogWrapper::GetPath(), m_Folder + "/logs/");
    DebugHelper::InitLogWrapper("none");
    EXPECT_EQ(LogWrapper::GetLevel(), "debug");
    EXPECT_NE(FileText().find("had inited log, return"), std::string::npos);

    // An ordinary error is no exception entry, so it must add nothing to the trace compared below.
    tessel::Log::Error("no exception");
    LogWrapper::LogException(std::make_exception_ptr(std::runtime_error("boom")));
    EXPECT_EQ(trace, "report:boom box:boom "); // and the hook's own error did not call it again
    ASSERT_EQ(first->m_Calls.size(), 1u);
    EXPECT_EQ(first->m_Calls[0], "boom\n");

    // A dead function must be looked up anew, which gives the second one; the first keeps its
    // single call.
    first->m_Alive = false; // its script machine was closed
    current = second;
    tessel::Log::Write(tessel::LogKind::Exception, "again", "stack");
    EXPECT_EQ(first->m_Calls.size(), 1u);
    EXPECT_EQ(second->m_Calls.at(0), "again\nstack");

    trace.clear();
    // At level None the report still goes out, but no box is shown.
    LogWrapper::SetLevel(Level::None);
    tessel::Log::Write(tessel::LogKind::Exception, "quiet");
    EXPECT_EQ(trace, "report:quiet ");
}

} // namespace
