// Downloads and unzipping beside curl and unzip, on the same files from the same server in the same run; and what the
// frames of a running game feel of two thousand files that come in the background.
#include "engine/data/zip.h"
#include "src/hotupdate/firstapp/unzip_service.h"
#include "src/hotupdate/hot_update_test_base.h"

#include <cstdio>
#include <fstream>
#include <sys/resource.h>

using Steady = std::chrono::steady_clock;
using tessel::Files;

namespace {

// Times our download and unzip services against curl and unzip started through the shell, then the
// CPU time of game frames while an update arrives. The shell comparisons share one folder, kRoot:
// main makes its server part, the tests fill it, and "theirs" and "ours" below it take the output
// of the two sides. Compare runs both sides through Measure, where our services move on only when
// a loop of sixty steps a second calls Update, until a callback sets a flag. The frame test comes
// last, after kRoot is deleted, and stands on its own fixture.
const std::string kRoot = std::filesystem::temp_directory_path() / ("nalvora-bench-" + std::to_string(::getpid()));
constexpr int kRounds = 3;

double Measure(const std::function<void()>& work) // seconds
{
    ::sync(); // nobody pays for what another one wrote
    // The clock starts after the sync and stops when the work returns, so what the work itself
    // leaves for the system to write later counts for neither side.
    const auto begin = Steady::now();
    work();
    return std::chrono::duration<double>(Steady::now() - begin).count();
}
// The whole run ends if a command fails, since a time for half the work would look like a good
// one. With several commands joined by a semicolon only the status of the last one is seen.
void Shell(const std::string& command)
{
    if (std::system(command.c_str()) != 0)
        std::exit((std::fprintf(stderr, "failed: %s\n", command.c_str()), 1));
}

// Both by turns; the better time of each counts, since other work on the machine only adds.
void Compare(const char* what, const char* otherName, const std::function<void()>& other,
             const std::function<void()>& ours)
{
    // Far above any real time in seconds, so the first round replaces both.
    double theirs = 1e9, own = 1e9;
    for (int round = 0; round < kRounds; ++round) {
        theirs = std::min(theirs, Measure(other));
        own = std::min(own, Measure(ours));
    }
    // The last number is their time divided by ours: 3.00 s against 2.00 s prints 1.50, and below
    // 1 we are slower.
    std::printf("%-44s %-18s %6.2f s   ours %6.2f s   %.2f times its speed\n", what, otherName, theirs, own,
                theirs / own);
    std::fflush(stdout);
}

// Takes the VmHWM line, the highest resident size in kB, and then sets that mark back, so each
// call opens a new span. Programs started by Shell are processes of their own and do not count
// here.
long MemoryPeak() // MB since the last call
{
    long peak = 0;
    std::ifstream status("/proc/self/status");
    // The label is 6 characters long and atol skips the blanks after it: "VmHWM:  204800 kB" gives
    // 200.
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:"))
            peak = std::atol(line.c_str() + 6) / 1024;
    // On Linux, writing 5 here lowers the mark to the present resident size.
    std::ofstream("/proc/self/clear_refs") << "5";
    return peak;
}

// As the game does it: sixty frames a second, and nothing but Update on the main thread.
void Download(const std::string& url, const DownloadList& files)
{
    // Clearing the folder lies inside the measured time, as the rm does in the command for the
    // small files.
    Files::DeleteFolder(kRoot + "/ours");
    Files::MakeFolder(kRoot + "/ours");
    HotUpdate::DownloadService service;
    service.Reset(url, kRoot + "/ours/", 0, true, 0, 480);
    bool over = false;
    service.onFinishCallback = [&] { over = true; };
    service.onFailCallback = [] { std::exit((std::fprintf(stderr, "the download failed\n"), 1)); };
    // Only a TestZip has its digest compared here; any other file is accepted at once.
    service.onDownloadedOneCallback = [](const DownloadablePtr& file) {
        return !dynamic_cast<TestZip*>(file.get()) || file->ComputedMd5() == file->Md5();
    };
    service.StartDownload(files);
    // Each deadline is counted from the one before, not from now, so a slow Update does not shift
    // the rhythm. The flag is read after the sleep, which can add up to one frame of about 17 ms
    // to our time.
    for (auto next = Steady::now(); !over;) {
        service.Update(16.7f);
        std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
    }
}

void SmallFiles(const std::string& url)
{
    DownloadList files;
    std::ofstream list(kRoot + "/list");
    for (int i = 0; i < 5000; ++i) {
        auto file = std::make_shared<TestFile>("f" + std::to_string(i), TestBytes(20'000, i));
        // The number in the first four bytes makes every content different. It must go in before
        // the digest is taken, or the digest would not fit the bytes served.
        file->m_Content.replace(0, 4, reinterpret_cast<const char*>(&i), 4);
        file->m_Md5 = tessel::Digest::Md5Of(file->m_Content);
        std::ofstream(kRoot + "/server/" + file->GetLongName(), std::ios::binary) << file->m_Content;
        // Two lines a file in the form curl reads with -K: where to fetch it and where to put it.
        list << "url = \"" << url << file->GetLongName() << "\"\noutput = \"" << kRoot << "/theirs/" << i << "\"\n";
        files.push_back(file);
    }
    // Closing writes out the rest of the list before curl opens it.
    list.close();
    Compare(
        "5,000 files of 20 kB, digests included", "curl --parallel",
        [] {
            Shell("rm -rf " + kRoot + "/theirs; mkdir " + kRoot + "/theirs");
            Shell("curl -sS --parallel --parallel-max 5 -K " + kRoot + "/list 2>/dev/null");
        },
        [&] { Download(url, files); });
}

void BigFile(const std::string& url)
{
    auto file = std::make_shared<TestZip>("big", "");
    const std::string piece = TestBytes(1 << 20), path = kRoot + "/server/big";
    {
        // 1,024 pieces of 1 MB make the 1 GB that Big::Len reports. The inner scope closes the
        // stream before the digest of the file is read.
        std::ofstream out(path, std::ios::binary);
        for (int i = 0; i < 1024; ++i)
            out << piece;
    }
    struct Big : TestZip {
        using TestZip::TestZip;
        // The content is left empty and the length is stated here, so the gigabyte need not lie in
        // memory and spoil the peak.
        int64_t Len() const override { return 1 << 30; }
        int StreamFragmentSize() const override { return HotUpdate::HotUpdateConfig::StreamFragmentSize; }
    };
    auto big = std::make_shared<Big>("big", "");
    big->m_Md5 = *tessel::Digest::Md5OfFile(path);
    std::rename(path.c_str(), (kRoot + "/server/" + big->GetLongName()).c_str());
    // The first call throws away the peak of everything before; the second then returns about what
    // the process holds now.
    MemoryPeak();
    const long before = MemoryPeak();
    Compare(
        "one file of 1 GB, digest included", "curl",
        [&] {
            Shell("mkdir -p " + kRoot + "/theirs; curl -sS -o " + kRoot + "/theirs/big " + url + big->GetLongName());
        },
        [&] {
            // The same object is downloaded in every round, so its state has to be put back first.
            big->Reset();
            Download(url, {big});
        });
    std::printf("%-44s %ld MB more than before\n", "  memory at its highest", MemoryPeak() - before);
    // Reads the file that the last round left in "ours", so it has to come before the folders are
    // deleted.
    const double digest = Measure([&] { tessel::Digest::Md5OfFile(kRoot + "/ours/" + big->GetLongName()); });
    std::printf("%-44s %.2f s: no download with a digest can be quicker\n", "  reading its digest alone", digest);
    Files::DeleteFolder(kRoot + "/ours");
    Files::DeleteFolder(kRoot + "/theirs");
    Files::Delete(kRoot + "/server/" + big->GetLongName());
}

void Unzipping()
{
    std::vector<HotUpdate::UnZippablePtr> jobs;
    Files::MakeFolder(kRoot + "/zips");
    std::string names;
    for (int z = 0; z < 8; ++z) {
        const std::string path = kRoot + "/zips/" + std::to_string(z);
        tessel::ZipWriter zip(path);
        for (int i = 0; i < 150; ++i) {
            std::string content; // half of it can be packed, as bundles are
            for (int part = 0; part < 20; ++part)
                content += part % 2 ? std::string(10'000, char('a' + i % 26)) : TestBytes(10'000, z * 1000 + i + part);
            // The number after the digest keeps the names within one zip apart.
            zip.AddBytes(tessel::Digest::Md5Hex(content) + "@" + std::to_string(i), content);
        }
        zip.Close();
        auto job =
            std::make_shared<HotUpdate::ZipInfo>(std::to_string(z), MD5UInt(uint64_t(z + 1), 1), 1, uint8_t(1), 150);
        const std::string name = kRoot + "/zips/" + job->GetLongName();
        // The service gets only the folder and the jobs, so each file must bear the name its job
        // computes.
        std::rename(path.c_str(), name.c_str());
        names += name + "\n";
        jobs.push_back(job);
    }
    Files::WriteAtomic(kRoot + "/names", names);
    for (int workers : {1, 4})
        Compare(
            workers == 1 ? "8 zips, 240 MB unpacked, 1 worker" : "the same with 4 workers",
            workers == 1 ? "unzip" : "4 unzip at a time",
            [&] {
                // xargs hands each unzip one archive and keeps as many running as we have workers;
                // -o overwrites without a question that would stop the run.
                Shell("rm -rf " + kRoot + "/theirs; xargs -a " + kRoot + "/names -P " + std::to_string(workers) +
                      " -n 1 unzip -q -o -d " + kRoot + "/theirs");
            },
            [&] {
                // Deleting the last output is timed on both sides.
                Files::DeleteFolder(kRoot + "/ours");
                HotUpdate::UnZipService service(workers, 0, 0, kRoot + "/zips/", kRoot + "/ours/");
                bool over = false;
                service.OnFinishCallback = [&](bool) { over = true; };
                service.Start(jobs, {});
                for (auto next = Steady::now(); !over;) {
                    service.Update();
                    std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
                }
            });
}

struct Game : HotUpdateTest {
    Game() : HotUpdateTest(std::vector<SourceFile>{{"files/a.txt", "a"}}) {}
    void TestBody() override
    {
        std::vector<SourceFile> files{{"pack.json", R"({"ResVersion": "1.0.1", "Entries": [{"Necessary": false}]})"}};
        // 2,000 files of 20 kB are 40 MB, or about 40 s over a single connection at the speed set
        // below. The number at the end makes each content different.
        for (int i = 0; i < 2000; ++i)
            files.push_back({"files/f" + std::to_string(i), TestBytes(20'000, i) + std::to_string(i)});
        m_Phone.Publish(files);
        m_Publisher.Content().SetFault("@f", {.m_BytesPerSecond = 1'000'000}); // each connection, as on the road
        HotUpdateManager::Instance()->WaitFor(nullptr);
        (void)Until([] { return HotUpdateManager::Instance()->Ready(); });
        const auto busy = [] { // of this thread alone: what others on the machine take does not count
            timespec time{};
            ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
        };
        std::vector<double> frames; // milliseconds
        for (auto next = Steady::now(); !IsFinished();) {
            const double begin = busy();
            Frame();
            frames.push_back(busy() - begin);
            std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
        }
        // Once sorted, a share of the frames is an index: of 1,000 frames the half is at 500, the
        // 99 % at 989 and the longest at the end.
        std::sort(frames.begin(), frames.end());
        std::printf("%-44s %zu frames: half under %.2f ms, 99 %% under %.2f ms, the longest %.2f ms\n",
                    "2,000 files accepted in the background", frames.size(), frames[frames.size() / 2],
                    frames[size_t(double(frames.size() - 1) * 0.99)], frames.back());
    }
};

} // namespace

int main(int count, char** arguments) // one of the words below measures only that
{
    // Without an argument every part runs; with one, only the part of exactly that name.
    const auto wanted = [&](const char* part) { return count < 2 || std::string(arguments[1]) == part; };
    tessel::Log::s_Print = false;
    Files::MakeFolder(kRoot + "/server");
    {
        // The server lives only within these braces, as unzipping needs files but no server.
        ContentServer server(kRoot + "/server");
        if (wanted("small"))
            SmallFiles(server.Url());
        if (wanted("big"))
            BigFile(server.Url());
    }
    if (wanted("unzip"))
        Unzipping();
    Files::DeleteFolder(kRoot);
    if (wanted("frames"))
        Game().TestBody();
    return 0;
}
