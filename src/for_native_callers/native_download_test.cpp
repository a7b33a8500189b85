/*
 * Runs NativeDownloadService against a library that writes the files itself, and checks the
 * coroutine runner, buffer pool, fixed queue and name resolver on their own. The fake library and
 * the service's callbacks append to one trace string, so a single comparison covers both what
 * happened and in which order. A test sets the fake's flags or queues a command, runs frames until
 * the service reaches a state, and then compares the trace.
 */
#include "engine/core/log.h"
#include "src/for_native_callers/http_dns_proxy.h"
#include "src/for_native_callers/native_download_service.h"
#include "src/hotupdate/download/thread_coroutines.h"
#include "src/hotupdate/hot_update_test_base.h"

namespace TesselEx::NativeNetwork {
namespace {

// A library that "downloads" by writing the files.
struct FakeLibrary : NativeDownloadLibDummy {
    void Init(const std::string&, const std::string& folder, const std::string&, bool) override { m_Folder = folder; }
    // Writes the file at once into the folder given to Init; the cast requires that every file
    // handed in is a TestZip. With m_Damage set, the content "a" lands on disk as "ax".
    void FillInDownloadTask(const IDownloadableObj& file, bool isForce) override
    {
        m_Trace += file.Name() + (isForce ? "! " : " ");
        tessel::Files::WriteAtomic(m_Folder + file.GetLongName(),
                                   static_cast<const TestZip&>(file).m_Content + (m_Damage ? "x" : ""));
    }
    void StartRequests() override { m_Commands.push_back({CallBackEvent::Finish, ""}); }
    void Retry() override { m_Trace += "retry "; }
    void Tick() override {}
    uint64_t DownloadedSize() override { return m_Size; }
    uint64_t TotalSize() override { return 9; }
    void UnInit() override {}
    // Leaves the queue empty, so that a command is reported once.
    std::vector<CallBackCommand> TakeCommands() override { return std::exchange(m_Commands, {}); }

    std::string m_Folder, m_Trace;
    bool m_Damage = false;
    uint64_t m_Size = 0;
    std::vector<CallBackCommand> m_Commands;
};

class NativeDownloadTest : public HotUpdateTest {
protected:
    NativeDownloadTest() : HotUpdateTest({{"files/a", "a"}})
    {
        m_Service.onFinishCallback = [this] { m_Library.m_Trace += "finish "; };
        m_Service.onFailCallback = [this] { m_Library.m_Trace += "fail "; };
        m_Service.onFatalCallback = [this] { m_Library.m_Trace += "fatal "; };
        EXPECT_TRUE(m_Service.Init("http://x/", m_Folder, "1.0", true));
    }
    ~NativeDownloadTest() override
    {
        // Ends the service's work in every frame before its folder goes.
        m_Service.UnInit();
        tessel::Files::DeleteFolder(m_Folder);
    }
    // Runs frames until the state is reached, none if it holds already. Taking the trace empties
    // it, so the next check sees only what came later.
    std::string Until(NativeDownloadService::State state)
    {
        while (m_Service.GetState() != state)
            tessel::Engine::RunFrame();
        return std::exchange(m_Library.m_Trace, "");
    }
    const std::string m_Folder =
        (std::filesystem::temp_directory_path() / ("nalvora-native-" + std::to_string(::getpid()) + "/")).string();
    FakeLibrary m_Library;
    // Declared after the library because it keeps a reference to it and calls UnInit when
    // destroyed; members die in reverse order.
    NativeDownloadService m_Service{m_Library};
};

TEST_F(NativeDownloadTest, FetchesDamagedFilesWithForce)
{
    using State = NativeDownloadService::State;
    m_Service.StartDownload({});
    m_Service.CancelDownload(true); // nothing runs
    EXPECT_EQ(Until(State::Idle), "finish ");
    HearReports();
    m_Library.m_Damage = true;
    m_Service.StartDownload({std::make_shared<TestZip>("a", "a"), std::make_shared<TestZip>("b", "b")});
    // The library reports a finish, but the damaged files turn it into a failure.
    EXPECT_EQ(Until(State::CanceledDownload), "a b fail ");
    EXPECT_TRUE(Logs("NativeDownloadCalculateMd5"));
    m_Library.m_Damage = false;
    m_Service.RetryDownload();
    // The marks show that both files were asked for again with force, and the library's own Retry
    // was not called, or "retry " would stand here too.
    EXPECT_EQ(Until(State::Idle), "a! b! finish ");
    m_Library.m_Commands.push_back({CallBackEvent::Error, "broken"});
    EXPECT_EQ(Until(State::Error), "fatal ");
}

TEST_F(NativeDownloadTest, NoticesAStandstillAfterAMinute)
{
    for (int i = 0; i < 5; ++i) {
        m_Library.m_Size += 1000;
        m_Service.CheckTimeOut(1000);
    }
    EXPECT_EQ(m_Service.GetDeltaDownloadsInByte(), 1000u);
    // A jump of 2^40 bytes counts as 32 MiB only: four samples of 1000 and one of 33554432 give
    // 33558432 / 5, which is 6711686 rounded down.
    m_Library.m_Size += 1ull << 40;
    m_Service.CheckTimeOut(1000);
    EXPECT_EQ(m_Service.GetDeltaDownloadsInByte(), (4000u + (32u << 20)) / 5);
    for (int i = 0; i < 4; ++i)
        m_Service.CheckTimeOut(1000); // the queue still holds it
    // The first of these calls pushes the jump out of the queue. Sixty still seconds are allowed,
    // the next call answers true, and the one after it false again.
    for (int i = 0; i < 60; ++i)
        EXPECT_FALSE(m_Service.CheckTimeOut(1000)) << i;
    EXPECT_TRUE(m_Service.CheckTimeOut(1000));
    EXPECT_FALSE(m_Service.CheckTimeOut(1000));
}

tessel::Routine Steps(std::string* trace, ThreadCoroutines* runner, std::shared_ptr<ThreadCoroutine> other)
{
    *trace += "1";
    co_await tessel::Seconds(0.5f);
    *trace += "2";
    if (other)
        co_await other;
    *trace += "3";
    if (runner) // a step may start more, on the same object
        runner->StartCoroutine(Steps(trace, nullptr, nullptr));
}
tessel::Routine Throwing()
{
    co_await tessel::NextFrame{};
    throw std::runtime_error("a fault of its own");
}

TEST(ThreadCoroutines, StepsWhatIsDueAndSurvivesErrors)
{
    tessel::Log::s_Print = false;
    ThreadCoroutines runner;
    const auto tick = runner.Initialize();
    std::string trace;
    const auto bad = runner.StartCoroutine(Throwing());
    const auto first = runner.StartCoroutine(Steps(&trace, &runner, bad));
    EXPECT_EQ(trace, "1"); // at once
    tick(0.25f);
    EXPECT_TRUE(bad->finished());
    tick(0.25f);
    EXPECT_EQ(trace, "1"); // the time has to be exceeded
    // After 0.6 seconds the wait of 0.5 is over: "2", then "3" without a pause because the other
    // routine has already ended, then the "1" of the routine started from within.
    tick(0.1f);
    EXPECT_EQ(trace, "1231");
    EXPECT_TRUE(first->finished());
    runner.StopAllCoroutines();
    // Long enough for the inner routine to go on, had it not been stopped.
    tick(9);
    EXPECT_EQ(trace, "1231");
    tessel::Log::s_Print = true;
}

TEST(BufferPool, UsesReleasedBuffersAgain)
{
    BufferPool::Init(16);
    PooledBuffer* buffer = BufferPool::GetBufferFromPool();
    EXPECT_EQ(buffer->Length(), 16u);
    buffer->AddRef();
    // One reference is still held after this, so the pool has to give a different buffer.
    buffer->Release();
    PooledBuffer* other = BufferPool::GetBufferFromPool();
    EXPECT_NE(other, buffer);
    buffer->Release();
    EXPECT_EQ(BufferPool::GetBufferFromPool(), buffer);
    buffer->Release();
    other->Release();
    // Seven numbers for five places: 0 and 1 drop out, which leaves 2 in front.
    FixedQueue<int> queue(5);
    for (int i = 0; i < 7; ++i)
        queue.Enqueue(i);
    EXPECT_EQ(queue.size(), 5u);
    EXPECT_EQ(queue.front(), 2);
}

TEST(HttpDnsProxy, LeavesEveryNameToTheClient)
{
    EXPECT_FALSE(HttpDnsProxy::UseHttpDns());
    EXPECT_TRUE(HttpDnsProxy::ResolveHost("localhost").empty());
    HttpDnsProxy::ResolveHostAsync("localhost", [](const std::string& address) { ADD_FAILURE() << address; });
}

} // namespace
} // namespace TesselEx::NativeNetwork
