/*
 * Drives DownloadService against a local content server and compares callbacks, files on disk and
 * served requests with what a run has to bring. The fixture binds callbacks that append words to
 * m_Trace, and RunUntil or TraceUpTo call Update frame by frame until a state or a word is there.
 * A test publishes files, may set faults for their answers, and starts a run after Prepare or a
 * Reset of its own. Taking the trace or the served requests empties the record, so a later check
 * sees only what came since. Tests of time-outs move tessel's virtual clock by hand and set it
 * back to real time.
 */
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "src/hotupdate/download/download_test_base.h"
#include "tests/fixtures/deadline.h"

#include <gmock/gmock.h>

#include <unordered_set>

namespace HotUpdate {
namespace {

using State = DownloadServiceState;

class DownloadServiceTest : public DownloadTestBase {
protected:
    // Writes down how runs end and which files come.
    void Prepare(const std::string& url = "")
    {
        // The 180'000 is the time in milliseconds for which a redirect is reused;
        // ReusesARedirectForAWhile lets it run out in one frame. The two zeros set no time-outs of
        // their own. m_Trace is not cleared here, so words of an earlier run stay until they are
        // taken.
        m_Service->Reset(url.empty() ? m_Server.Url() : url, m_Root + "/client/", 180'000, true, 0, 0);
        Bind();
    }
    void Bind()
    {
        // Each word ends in a space, so that traces can be compared as whole strings such as "a
        // finish ".
        m_Service->onFinishCallback = [this] { Note("finish "); };
        m_Service->onFailCallback = [this] { Note("fail "); };
        m_Service->onFatalCallback = [this] { Note("fatal "); };
        m_Service->onDownloadedOneCallback = [this](const DownloadablePtr& file) {
            // A refused file is noted too, so a name in the trace means that the file was offered,
            // not that it was accepted.
            Note(file->Name() + " ");
            return !m_Refused.contains(file->Name());
        };
    }
    void Note(const std::string& what)
    {
        // Callbacks have to come on the thread that built the fixture, which is why m_Trace needs
        // no lock.
        EXPECT_EQ(std::this_thread::get_id(), m_Thread);
        m_Trace += what;
    }
    std::string TakeTrace() { return std::exchange(m_Trace, ""); }
    void RunUntil(std::initializer_list<State> states, float frameMs = 1)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        // The state is looked at before the first Update, so a run that ended inside StartDownload
        // costs no frame. The limit uses the steady clock, which goes on while tessel's clock is
        // virtual.
        while (std::find(states.begin(), states.end(), m_Service->State()) == states.end()) {
            // A failed ASSERT leaves only this helper; the calling test goes on with the state it
            // finds.
            ASSERT_LT(std::chrono::steady_clock::now(), end) << int(m_Service->State()) << " " << m_Trace;
            m_Service->Update(frameMs);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void UntilServed()
    {
        // Waits without calling Update, until the server has recorded a request. The record is
        // emptied by looking, so that request is not counted later.
        for (const Deadline deadline; m_Server.TakeServed().empty(); deadline.Check())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    std::string TraceUpTo(const std::string& last)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (std::chrono::steady_clock::now() < end) {
            // At least one frame runs even when the word is already there. The word must be the
            // last one after a frame, since several may arrive in the same Update.
            m_Service->Update(1);
            if (m_Trace.ends_with(last))
                return TakeTrace();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // A time-out comes back as text instead of a failure, so a caller that compares the result
        // shows it, while one that drops it must check something else.
        return "never came: " + last;
    }

    // As a member of the derived class, the service is destroyed before the base class deletes the
    // folder and ends the server.
    std::shared_ptr<DownloadService> m_Service = std::make_shared<DownloadService>();
    std::unordered_set<std::string> m_Refused;
    std::string m_Trace;
    const std::thread::id m_Thread = std::this_thread::get_id();
};

TEST_F(DownloadServiceTest, BringsEveryFileToItsBlockFolder)
{
    DownloadList files;
    // Sizes run from 0 to 14'000 bytes, so the first file is empty. The space, #, % and the umlaut
    // in the names have to survive the way through a URL.
    for (int i = 0; i < 29; ++i)
        files.push_back(Publish<TestFile>("f" + std::to_string(i) + " #%ä", TestBytes(size_t(i) * 500, i)));
    files.push_back(Publish<TestFile>("large", TestBytes(3'000'000)));
    Prepare();
    m_Service->StartDownload(files);
    m_Service->StartDownload(files); // refused: one is running
    TraceUpTo(" finish ");
    EXPECT_EQ(m_Service->State(), State::Idle);
    EXPECT_EQ(m_Service->DownloadedCount(), 30);
    EXPECT_EQ(m_Service->GetProgressByFile(), 1);
    EXPECT_EQ(m_Service->GetDownloadedBytesByFile(), CalculateSize(files));
    EXPECT_EQ(m_Service->GetDeltaDownloadsInByte(), CalculateSize(files));
    // The call before took the whole amount, so nothing is left for a second one.
    EXPECT_EQ(m_Service->GetDeltaDownloadsInByte(), 0u);
    for (auto& file : files)
        EXPECT_TRUE(IsThere(static_cast<TestFile&>(*file))) << file->Name();
    // One file for each entry of the list; a temporary file left behind would raise the count.
    EXPECT_EQ(tessel::Files::List(m_Root + "/client").size(), 30u);
}

// Everything may end inside the call that starts it, and a callback may start the next run, retry, or end the service.
TEST_F(DownloadServiceTest, CallbacksMayDoWhatTheyLike)
{
    const auto a = Publish<TestFile>("a", "content a"), b = Publish<TestFile>("b", "content b");
    Prepare();
    // No Update is needed: an empty list finishes inside StartDownload.
    m_Service->StartDownload({});
    EXPECT_EQ(TakeTrace(), "finish ");

    // Nine bytes at 50 per second keep the second run busy for some frames, so that progress can
    // be told. The "@" before the name in the long name keeps the pattern from matching a hex
    // digit of a digest.
    m_Server.SetFault("@b", {.m_BytesPerSecond = 50});
    // This callback notes nothing for the first run, so the one "finish " in the trace belongs to
    // the second.
    m_Service->onFinishCallback = [this, b] {
        Bind();
        // The flag is shared, so copies of the callback see the same one, and only the first
        // progress call is noted.
        m_Service->onProgressByFileCallback = [this, told = std::make_shared<bool>()](float) {
            if (!std::exchange(*told, true))
                Note("progress ");
        };
        m_Service->StartDownload({b});
    };
    m_Service->StartDownload({a});
    RunUntil({State::Idle}, 1001); // progress is due in every frame: the second run's callbacks were kept
    EXPECT_THAT(TakeTrace(), testing::AnyOf("a progress b finish ", "a b progress finish "));

    m_Server.ClearFaults();
    m_Server.SetFault("@a", {.m_Status = 500, .m_Times = 1});
    Prepare();
    m_Service->onFailCallback = [this] { // while other workers are still at it
        Note("fail ");
        m_Service->RetryDownload();
    };
    m_Service->StartDownload({a, b});
    RunUntil({State::Idle});
    const std::string trace = TakeTrace();
    // The file b may arrive before the failure, or after it on either side of the second try for
    // a. In each order there is one failure and each file is accepted once.
    EXPECT_TRUE(trace == "fail b a finish " || trace == "b fail a finish " || trace == "fail a b finish ") << trace;

    for (bool reset : {true, false}) {
        Prepare();
        // Two files are under way, yet only one may be reported: once the callback has reset or
        // disposed the service, returning true must not bring the other file or a finish.
        m_Service->onDownloadedOneCallback = [this, reset](const DownloadablePtr&) {
            Note("end ");
            reset ? m_Service->Reset("", "", 0, false, 0, 0) : m_Service->Dispose();
            return true;
        };
        m_Service->StartDownload({a, b});
        RunUntil({State::Idle});
        // Further frames give a late callback from the abandoned run the chance to show itself.
        for (int i = 0; i < 100; ++i)
            m_Service->Update(16);
        EXPECT_EQ(TakeTrace(), "end ");
    }
}

TEST_F(DownloadServiceTest, AFailedRunKeepsWhatWasAccepted)
{
    DownloadList files;
    for (int i = 0; i < 20; ++i)
        files.push_back(Publish<TestFile>("f" + std::to_string(i) + ".", TestBytes(2000, i)));
    // Three files cannot be accepted: one is refused by the callback, one gets a 404, and one
    // breaks off after 100 of its 2000 bytes. The dot in the names keeps these patterns from
    // matching digests.
    m_Refused = {"f3."};
    m_Server.SetFault("f7.", {.m_Status = 404});
    m_Server.SetFault("f8.", {.m_CutAfter = 100});
    Prepare();
    m_Service->StartDownload(files);
    RunUntil({State::CanceledDownload});
    const std::string trace = TakeTrace();
    EXPECT_EQ(trace.find("fail"), trace.rfind("fail")) << trace; // once
    const int accepted = m_Service->DownloadedCount();
    // At most 17 of the 20 can be accepted. It may be fewer, as the run can end before all of them
    // were tried.
    EXPECT_LT(accepted, 18);
    EXPECT_FALSE(tessel::Files::Exists(PathOf(*files[7])));
    m_Server.ClearFaults();
    // Drops the requests of the failed run, so that the count below covers the retry alone.
    m_Server.TakeServed();
    m_Refused.clear();
    m_Service->RetryDownload();
    RunUntil({State::Idle});
    // The retry asks once for each file not yet accepted, the refused one included: with 12
    // accepted, 8 requests follow.
    EXPECT_EQ(int(m_Server.TakeServed().size()), 20 - accepted);
    EXPECT_EQ(m_Service->GetProgressByFile(), 1);
    // The fatal callback comes inside this call, since the trace is read without another frame.
    m_Service->RetryDownload(); // nothing to retry
    EXPECT_TRUE(TakeTrace().ends_with("finish fatal "));
}

TEST_F(DownloadServiceTest, AHostThatThrowsFailsTheFile)
{
    const auto file = Publish<TestFile>("a", "content");
    // The exception may be logged. The switch is global, so it has to be turned on again for the
    // tests that follow.
    tessel::Log::s_Print = false;
    Prepare();
    m_Service->onDownloadedOneCallback = [](const DownloadablePtr&) -> bool { throw std::runtime_error("host"); };
    m_Service->StartDownload({file});
    RunUntil({State::CanceledDownload});
    EXPECT_EQ(TakeTrace(), "fail ");
    tessel::Log::s_Print = true;
}

TEST_F(DownloadServiceTest, ABadListOrNameIsNoWayOut)
{
    // Only the first file is on the server. The second has an empty long name, and the third
    // carries a path that climbs out of the download folder.
    const auto good = Publish<TestFile>("good", "x"), unnamed = std::make_shared<TestFile>("", "x"),
               leaving = std::make_shared<TestFile>("/../../../out", "x");
    for (const DownloadablePtr& bad : {DownloadablePtr(), DownloadablePtr(unnamed)}) {
        Prepare();
        m_Service->StartDownload({good, bad});
        RunUntil({State::Error});
        // The good file may or may not have come before, so only the end of the trace is fixed.
        EXPECT_TRUE(TakeTrace().ends_with("fatal "));
    }
    Prepare();
    m_Service->StartDownload({leaving});
    // A name that leads outside makes the run fail, whereas a null entry or an empty name ends it
    // in Error.
    RunUntil({State::CanceledDownload});
    Prepare("nowhere/");
    m_Service->StartDownload({good});
    RunUntil({State::CanceledDownload});
    m_Service->CancelDownload(true); // does not count as a worker, nor call again
    // Neither run cleared the trace: one "fail " is from the leaving file, one from the address
    // without a scheme, and CancelDownload has added none.
    EXPECT_EQ(TakeTrace(), "fail fail ");
}

TEST_F(DownloadServiceTest, TheRightLengthIsNotEnough)
{
    const auto file = Publish<TestFile>("a", "content a");
    // Both texts have nine bytes, and the path still carries the digest of the first, so only the
    // digest can tell that the content is wrong.
    tessel::Files::WriteAtomic(m_Root + "/server/" + file->GetLongName(), "content b");
    Prepare();
    m_Service->StartDownload({file});
    // Waiting for either end lets a wrongly accepted file show up in the trace instead of as a
    // time-out.
    RunUntil({State::Idle, State::CanceledDownload});
    EXPECT_EQ(TakeTrace(), "fail ");
    EXPECT_FALSE(tessel::Files::Exists(PathOf(*file)));
}

// One row of the resume table: what lies on disk before the run, how the first answer is spoiled,
// and which offsets must be requested until the file is whole.
struct ResumeCase {
    friend void PrintTo(const ResumeCase& c, std::ostream* out) { *out << c.name; }
    const char* name;
    int64_t onDisk; // in the temporary file
    bool rightBytes;
    ContentFault fault;         // of the first answer
    std::vector<int64_t> asked; // first bytes of the requests, over all tries
};
class DownloadResume : public DownloadServiceTest, public testing::WithParamInterface<ResumeCase> {};

TEST_P(DownloadResume, EndsWithTheWholeFile)
{
    const ResumeCase& c = GetParam();
    const auto zip = Publish<TestZip>("big.zip", TestBytes(100'000));
    std::string bytes = zip->m_Content.substr(0, size_t(c.onDisk));
    // Only the row with 100'001 bytes grows here: the content gives 100'000, and one 'x' is added.
    bytes.resize(size_t(c.onDisk), 'x');
    // Changes one byte and keeps the length, so the damage shows only in the digest. A row with
    // wrong bytes needs more than ten of them on disk.
    if (!c.rightBytes)
        bytes[10] = char(bytes[10] + 1);
    if (c.onDisk)
        tessel::Files::WriteAtomic(PathOf(*zip) + ".tmp", bytes);
    ContentFault fault = c.fault;
    // Only the first answer is spoiled; a retry gets a plain one.
    fault.m_Times = 1;
    m_Server.SetFault("big", fault);
    Prepare();
    // The service leaves the verdict on the digest of a streamed file to this callback. Deleting
    // the file and returning false makes the run fail, and the retry then starts at byte 0.
    m_Service->onDownloadedOneCallback = [&](const DownloadablePtr& file) {
        if (file->ComputedMd5() == file->Md5())
            return true;
        tessel::Files::Delete(PathOf(*file)); // as a host does with a damaged one
        return false;
    };
    m_Service->StartDownload({zip});
    for (int tries = 0; tries < 4 && m_Service->State() != State::Idle; ++tries) {
        RunUntil({State::Idle, State::CanceledDownload});
        if (m_Service->State() == State::CanceledDownload)
            m_Service->RetryDownload();
    }
    EXPECT_TRUE(IsThere(*zip));
    // Bytes that were already on disk count as well: 60'000 found and 40'000 received also make
    // 100'000.
    EXPECT_EQ(zip->DownloadedLen(), 100'000);
    std::vector<int64_t> asked;
    for (auto& served : m_Server.TakeServed())
        asked.push_back(served.m_FirstByte);
    // Order and number both matter, so one request too many fails the case just as a wrong offset
    // does.
    EXPECT_EQ(asked, c.asked);
    EXPECT_EQ(tessel::Files::List(m_Root + "/client").size(), 1u);
}
// A cut answer keeps what came: 60'000 on disk and 10'001 received make the next request start at
// 70'001. A 500 leaves the part as it is and asks again at 60'000, while a 416 or a part from the
// wrong offset leads back to 0. A server that ignores the range needs no second request, since its
// answer holds the whole file. A complete temporary file with the right bytes needs no request at
// all.
INSTANTIATE_TEST_SUITE_P(
    Cases, DownloadResume,
    testing::Values(
        ResumeCase{"Fresh", 0, true, {}, {0}}, ResumeCase{"GoesOn", 60'000, true, {}, {60'000}},
        ResumeCase{"CompleteButUnnamed", 100'000, true, {}, {}}, ResumeCase{"TooLong", 100'001, true, {}, {0}},
        ResumeCase{"DamagedBegin", 60'000, false, {}, {60'000, 0}},
        ResumeCase{"CompleteButDamaged", 100'000, false, {}, {0}},
        ResumeCase{"ServerIgnoresTheRange", 60'000, true, {.m_IgnoreRange = true}, {60'000}},
        ResumeCase{"FreshWithoutLength", 0, true, {.m_NoLength = true}, {0}},
        ResumeCase{"RestWithoutLength", 60'000, true, {.m_NoLength = true}, {60'000}},
        ResumeCase{"RestEndsEarly", 60'000, true, {.m_CutAfter = 10'001, .m_NoLength = true}, {60'000, 70'001}},
        ResumeCase{"ServerTellsNoLength", 60'000, true, {.m_IgnoreRange = true, .m_NoLength = true}, {60'000}},
        ResumeCase{"ServerSendsAnotherPart", 60'000, true, {.m_Skip = 10}, {60'000, 0}},
        ResumeCase{"ErrorPage", 60'000, true, {.m_Status = 500}, {60'000, 60'000}},
        ResumeCase{"NothingFollows", 60'000, true, {.m_Status = 416}, {60'000, 0}},
        ResumeCase{"ConnectionBreaks", 60'000, true, {.m_CutAfter = 10'001}, {60'000, 70'001}}),
    [](const auto& c) { return std::string(c.param.name); });

TEST_F(DownloadServiceTest, ASignInPageLeavesThePartialFileAlone)
{
    const auto zip = Publish<TestZip>("big.zip", TestBytes(100'000));
    // The page has 20 bytes where the file has 100'000, and it is sent with an ordinary success
    // status.
    tessel::Files::WriteAtomic(m_Root + "/server/" + zip->GetLongName(), "<html>Sign in</html>");
    for (const size_t there : {0, 60'000})
        for (const bool noLength : {false, true}) {
            SCOPED_TRACE(testing::Message() << there << " " << noLength);
            const std::string part = zip->m_Content.substr(0, there);
            tessel::Files::WriteAtomic(PathOf(*zip) + ".tmp", part);
            // Ignoring the range makes the page arrive from its first byte; without a length, the
            // client is not told beforehand how short it is.
            m_Server.SetFault("big", {.m_IgnoreRange = true, .m_NoLength = noLength});
            Prepare();
            m_Service->StartDownload({zip});
            RunUntil({State::CanceledDownload});
            // Compared inside EXPECT_TRUE, so that a failure does not print 60'000 bytes.
            EXPECT_TRUE(tessel::Files::Read(PathOf(*zip) + ".tmp") == part);
            // The counter must match the bytes on disk again, without those of the page.
            EXPECT_EQ(zip->DownloadedLen(), int64_t(there));
        }
}

TEST_F(DownloadServiceTest, TheSchemeMayBeInCapitals)
{
    // Replaces the four letters of the scheme and keeps the rest of the address.
    const std::string url = "HTTP" + m_Server.Url().substr(4);
    Prepare(url);
    m_Service->StartDownload({Publish<TestFile>("a", "content")});
    RunUntil({State::Idle, State::CanceledDownload});
    EXPECT_EQ(TakeTrace(), "a finish ");
    EXPECT_EQ(m_Service->Url(), url); // another spelling is no redirect
}

// Results wait for a frame, and a paused application has none.
TEST_F(DownloadServiceTest, AResultHoldsNoBody)
{
    tessel::HttpClient http;
    TesselEx::NativeNetwork::ThreadCoroutines routines;
    // Works below the service: the test itself pumps the HTTP client and steps the routine.
    DownloadManager manager(http);
    manager.SetDownloadDir(m_Root + "/client/");
    for (const size_t size : {50'000, 1'000'000}) { // written at once; in the background
        const auto file = Publish<TestFile>("a", TestBytes(size));
        const auto request = std::make_shared<DownloadRequest>();
        routines.StartCoroutine(manager.DownloadAsync(m_Server.Url(), file, request));
        for (const Deadline deadline; !request->IsOver(); deadline.Check()) {
            http.Pump(5);
            routines.OnDriver(0);
        }
        EXPECT_TRUE(IsThere(*file));
        // Capacity is checked and not size, because a string that was merely cleared would still
        // hold the memory of the body.
        EXPECT_LT(request->m_HttpRequest->m_Response.capacity(), 100u);
    }
}

TEST_F(DownloadServiceTest, ReusesARedirectForAWhile)
{
    DownloadList files;
    for (int i = 0; i < 3; ++i) {
        files.push_back(Publish<TestFile>("f" + std::to_string(i), TestBytes(100, i)));
        // The same bytes also lie under mirror/, where redirected requests look for them.
        tessel::Files::WriteAtomic(m_Root + "/server/mirror/" + files.back()->GetLongName(), TestBytes(100, i));
    }
    m_Server.SetFault("first/", {.m_Redirect = m_Server.Url() + "mirror/"});
    Prepare(m_Server.Url() + "first/");
    m_Service->MaxConcurrentNum = 1;
    m_Service->StartDownload({files[0]});
    RunUntil({State::Idle});
    EXPECT_EQ(m_Service->Url(), m_Server.Url() + "mirror/");
    m_Server.TakeServed();
    m_Service->StartDownload({files[1]});
    RunUntil({State::Idle});
    EXPECT_EQ(m_Server.TakeServed().size(), 1u); // straight to the mirror
    // The answer stalls before its first byte, so the third run is still going when the redirect
    // expires.
    m_Server.SetFault("f2", {.m_StallAfter = 0});
    m_Service->StartDownload({files[2]});
    // One frame as long as the period given to Reset; afterwards the first address is in use
    // again.
    m_Service->Update(180'000);
    EXPECT_EQ(m_Service->Url(), m_Server.Url() + "first/");
}

TEST_F(DownloadServiceTest, EndsRequestsThatMakeNoProgress)
{
    // The virtual clock counts in nanoseconds and moves only through Advance; the milliseconds
    // given to Update are separate from it.
    tessel::Clock::UseVirtual(0);
    const auto zip = Publish<TestZip>("a.zip", TestBytes(50'000));
    m_Server.SetFault("a.zip", {.m_StallAfter = 20'480, .m_Times = 1});
    // Allows 60 seconds without progress and 480 for a request.
    m_Service->Reset(m_Server.Url(), m_Root + "/client/", 0, true, 60, 480);
    Bind();
    m_Service->StartDownload({zip});
    const Deadline deadline;
    // Adds up the bytes since the last call until all 20'480 before the stall have arrived,
    // without giving the service a frame.
    for (uint64_t received = 0; received < 20'480; received += m_Service->GetDeltaDownloadsInByte()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        deadline.Check();
    }
    m_Service->Update(1001); // sees the progress
    // 59 seconds without a byte are still allowed; the next two make 61 and exceed the limit of
    // 60.
    tessel::Clock::Advance(59'000'000'000);
    m_Service->Update(1001);
    EXPECT_EQ(m_Service->State(), State::Work);
    tessel::Clock::Advance(2'000'000'000);
    m_Service->Update(1001);
    EXPECT_EQ(TraceUpTo("fail "), "fail ");
    // The failure may be reported before the state changes, so the state is waited for separately.
    RunUntil({State::CanceledDownload});
    tessel::Clock::Advance(59'000'000'000); // the player takes his time
    m_Service->Update(1001);
    m_Server.SetFault("a.zip", {.m_StallAfter = 0, .m_Times = 1});
    m_Server.TakeServed();
    m_Service->RetryDownload();
    // The request has to be on its way before the clock moves, or the two seconds would pass
    // before it began.
    UntilServed();
    tessel::Clock::Advance(2'000'000'000);
    m_Service->Update(1001);
    EXPECT_EQ(m_Service->State(), State::Work); // the minute began anew
    tessel::Clock::Advance(61'000'000'000);
    m_Service->Update(1001);
    EXPECT_EQ(TraceUpTo("fail "), "fail ");
    m_Service->RetryDownload(); // also while the worker still ends
    TraceUpTo("finish ");
    EXPECT_TRUE(IsThere(*zip));
    tessel::Clock::UseReal();
}

// "Try again" helps at once: one file failed while others hang, and one still comes.
TEST_F(DownloadServiceTest, ARetryDoesNotWaitForWhatHangs)
{
    const auto a = Publish<TestFile>("a", "content a"), slow = Publish<TestFile>("slow", TestBytes(3000));
    DownloadList files{a, slow};
    for (int i = 0; i < 4; ++i)
        files.push_back(Publish<TestFile>("hangs" + std::to_string(i), TestBytes(1000, i)));
    // The file a fails once, slow needs about three seconds for its 3000 bytes, and the others
    // stop after 10 of 1000 bytes, four times in all.
    m_Server.SetFault("@a", {.m_Status = 500, .m_Times = 1});
    m_Server.SetFault("@slow", {.m_BytesPerSecond = 1000});
    m_Server.SetFault("@hangs", {.m_StallAfter = 10, .m_Times = 4});
    Prepare();
    m_Service->StartDownload(files);
    EXPECT_EQ(TraceUpTo("fail "), "fail ");
    const auto begin = std::chrono::steady_clock::now();
    m_Service->RetryDownload();
    RunUntil({State::Idle});
    // Waiting for the hanging requests to time out after a minute would break this limit.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(20));
    EXPECT_EQ(m_Service->DownloadedCount(), 6);
    EXPECT_FALSE(m_Service->LacksFiles());
    int slowServed = 0;
    for (const auto& served : m_Server.TakeServed())
        slowServed += served.m_Path.ends_with("@slow");
    EXPECT_EQ(slowServed, 1); // what came was left alone
}

// A transfer has died meanwhile, and the network comes back later than we do.
TEST_F(DownloadServiceTest, APhoneThatSleptIsNoFailure)
{
    const auto a = Publish<TestFile>("a", TestBytes(DownloadConfig::SmallDownloadLen + 1)); // it has four minutes
    m_Server.SetFault("@a", {.m_StallAfter = 10});
    tessel::Clock::UseVirtual(0);
    // Sets the clock back first, so that the return to real time looks like a leap forward.
    tessel::Clock::Advance(-70'000'000'000);
    Prepare();
    m_Service->StartDownload({a});
    UntilServed();
    // Set only after the first request was served: that one stalls, and the next gets a 503.
    // Neither may be reported as a failure, and the test never calls RetryDownload.
    m_Server.SetFault("@a", {.m_Status = 503, .m_Times = 1});
    tessel::Clock::UseReal(); // 70 seconds later
    RunUntil({State::Idle, State::CanceledDownload});
    EXPECT_EQ(TakeTrace(), "a finish ");
}

TEST_F(DownloadServiceTest, EachRunHasItsOwnLimits)
{
    tessel::Clock::UseVirtual(0);
    m_Service->Reset(m_Server.Url(), m_Root + "/client/", 0, true, 60, 480); // the zips
    // An empty run under the limit of 60 seconds; the next run must not inherit it.
    m_Service->StartDownload({});
    Prepare();
    m_Server.SetFault("@a", {.m_StallAfter = 0});
    const auto a = Publish<TestFile>("a", TestBytes(DownloadConfig::SmallDownloadLen + 1)); // it has four minutes
    m_Service->StartDownload({a});
    UntilServed();
    // After 200 seconds the file is within its 240; the limit of the run before would have ended
    // it in the first round. The next 100 seconds make 300 and end it.
    for (int i = 0; i < 2; ++i) {
        tessel::Clock::Advance(100'000'000'000);
        m_Service->Update(1001);
        EXPECT_EQ(TakeTrace(), "");
    }
    tessel::Clock::Advance(100'000'000'000);
    EXPECT_EQ(TraceUpTo("fail "), "fail ");
    tessel::Clock::UseReal();
}

// An activity's files, say, and those of the hot update that goes on in the background.
TEST_F(DownloadServiceTest, TwoServicesMayWantTheSameFile)
{
    const auto file = Publish<TestFile>("same", TestBytes(2'000'000));
    DownloadService other;
    std::string trace;
    other.Reset(m_Server.Url(), m_Root + "/client/", 0, false, 0, 0);
    other.onFinishCallback = [&] { trace += "finish "; };
    other.onFailCallback = [&] { trace += "fail "; };
    // Two million bytes take about 0.2 seconds at this speed, so the second service starts while
    // the first transfer is running.
    m_Server.SetFault("same", {.m_BytesPerSecond = 10'000'000});
    Prepare();
    m_Service->StartDownload({file});
    other.StartDownload({file});
    for (const Deadline deadline; other.State() == State::Work; deadline.Check()) {
        other.Update(1);
        // Both services need frames, since the one transfer serves them both.
        m_Service->Update(1);
    }
    RunUntil({State::Idle});
    EXPECT_EQ(trace, "finish ");
    EXPECT_EQ(TakeTrace(), "same finish ");
    EXPECT_EQ(m_Server.TakeServed().size(), 1u);
    EXPECT_TRUE(IsThere(*file));
}

TEST_F(DownloadServiceTest, OneTransferServesTwoEntriesOfOneFile)
{
    const auto file = Publish<TestFile>("same", TestBytes(1000));
    m_Server.SetFault("same", {.m_BytesPerSecond = 10'000});
    Prepare();
    // The copy is a separate object with the same name and digest, so the callback comes twice for
    // a single request.
    m_Service->StartDownload({file, std::make_shared<TestFile>(*file)});
    RunUntil({State::Idle});
    EXPECT_EQ(TakeTrace(), "same same finish ");
    EXPECT_EQ(m_Server.TakeServed().size(), 1u);
}

TEST(DownloadConfig, TimeOutGrowsWithTheFile)
{
    // Neighbouring rows mark the limits: 1'351'680 bytes get 60 seconds and one byte more gets
    // 240; 5'775'360 still get 240 and one byte more gets 245. Above that the workers count: the
    // same length gets 245 seconds with five and 53 with one.
    struct {
        int64_t length;
        int workers, seconds;
    } cases[] = {{1'351'680, 5, 60}, {1'351'681, 5, 240},  {5'775'360, 5, 240}, {5'775'361, 5, 245},
                 {5'775'361, 1, 53}, {10'485'760, 5, 435}, {10'485'760, 0, 240}};
    for (auto& c : cases)
        EXPECT_EQ(DownloadConfig::GetAverageDownloadTime(c.length, c.workers, DownloadConfig::MinimumNetworkSpeed),
                  c.seconds)
            << c.length << " " << c.workers;
}

} // namespace
} // namespace HotUpdate
