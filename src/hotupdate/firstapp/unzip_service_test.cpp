/*
 * Checks the unzip service with real zips in a temporary folder, and the text form of ZipInfo.
 * Make builds a zip under the name by which the service looks for it, Prepare creates a service
 * whose callbacks write into m_Trace, and RunToEnd drives Update until the service leaves the
 * Started state. Most expectations are therefore one string that shows which callbacks came and in
 * what order. Files below the target folder are counted to show that nothing extra is left.
 */
#include "engine/data/zip.h"
#include "src/hotupdate/download/download_test_base.h"
#include "src/hotupdate/firstapp/unzip_service.h"
#include "tests/fixtures/deadline.h"

namespace HotUpdate {
namespace {

using UnZipState = UnZipService::UnZipServiceState;

class UnZipServiceTest : public testing::Test {
protected:
    ~UnZipServiceTest() override { tessel::Files::DeleteFolder(m_Root); }

    static std::string LongName(const std::string& name, const std::string& content)
    {
        return tessel::Digest::Md5Hex(content) + "@" + name;
    }
    std::string Target(const std::string& longName) const
    {
        // The first two characters of the digest name the folder: "01ab...@x" lies in abs/01.
        return m_Root + "/abs/" + longName.substr(0, 2) + "/" + longName;
    }

    // A zip of files "<zip>.<number>", registered under its own digest. `more`: further entries, by exact name.
    UnZippablePtr Make(const std::string& name, int files,
                       const std::vector<std::pair<std::string, std::string>>& more = {})
    {
        const std::string path = m_Root + "/" + name;
        tessel::Files::MakeFolder(m_Root + "/zips");
        tessel::ZipWriter zip(path);
        for (int i = 0; i < files; ++i) {
            // The zip's name is part of the content, so files with the same number in two zips
            // have different digests and do not share a target.
            const std::string content = TestBytes(3000, i) + name;
            zip.AddBytes(LongName(name + "." + std::to_string(i), content), content);
        }
        for (auto& [entry, content] : more)
            zip.AddBytes(entry, content);
        EXPECT_TRUE(zip.Close()) << zip.Error();
        // The 1 marks the zip as downloaded and not unzipped, as the ZipInfo test below shows.
        auto info =
            std::make_shared<ZipInfo>(name, MD5UInt(*tessel::Digest::Md5OfFile(path)),
                                      uint32_t(tessel::Files::Size(path)), uint8_t(1), files + int(more.size()));
        // The long name contains the digest of the zip, which is known only once the zip is
        // closed. Hence the plain name first and the rename after.
        EXPECT_EQ(std::rename(path.c_str(), (m_Root + "/zips/" + info->GetLongName()).c_str()), 0);
        return info;
    }
    void Prepare(int workers = 4)
    {
        // Three tries with 1 ms of rest between them keep the failing cases fast.
        m_Service = std::make_shared<UnZipService>(workers, 3, 1, m_Root + "/zips/", m_Root + "/abs/");
        m_Service->OnFinishCallback = [this](bool did) { m_Trace += did ? "finish " : "nothing "; };
        m_Service->OnFailCallback = [this] { m_Trace += "fail "; };
        m_Service->OnUnZippedOneCallback = [this](const UnZippablePtr& file) {
            m_Trace += file->Name() + ":" + std::to_string(file->m_FileNamesInZip.size()) + " ";
            // A zip of this name plays one that the owner could not take over.
            return file->Name() != "refused";
        };
    }
    std::string RunToEnd()
    {
        // The limit keeps a hanging service from blocking the run. The trace then lacks its last
        // word and the comparison fails.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (m_Service->State() == UnZipState::Started && std::chrono::steady_clock::now() < end) {
            m_Service->Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return std::exchange(m_Trace, "");
    }

    const std::string m_Root = std::filesystem::temp_directory_path() / ("nalvora-unzip-" + std::to_string(::getpid()));
    std::shared_ptr<UnZipService> m_Service;
    std::string m_Trace;
};

TEST_F(UnZipServiceTest, UnzipsWhatIsReadyAndWhatComesLater)
{
    const auto a = Make("a", 3), b = Make("b", 2);
    Prepare();
    m_Service->Start({}, {});
    EXPECT_EQ(std::exchange(m_Trace, ""), "nothing ");

    Prepare();
    m_Service->Start({a}, {b});
    for (const Deadline deadline; m_Trace.empty(); deadline.Check())
        m_Service->Update();
    // One of two zips is handed over, which gives 0.5. By files it is 3 of 5, which gives 0.6, as
    // "b" has not been released yet.
    EXPECT_FLOAT_EQ(m_Service->progress(), 0.5f);
    EXPECT_FLOAT_EQ(m_Service->DetailProgress(), 0.6f);
    EXPECT_EQ(m_Service->State(), UnZipState::Started);
    // UnZip may be called from any thread, so it is called from another one here.
    std::thread([&] {
        m_Service->UnZip("b");
        m_Service->UnZip("b"); // only logged
    }).join();
    EXPECT_EQ(RunToEnd(), "a:3 b:2 finish ");
    const std::string content = TestBytes(3000, 1) + "b";
    EXPECT_EQ(tessel::Files::Read(Target(LongName("b.1", content))), content);
    // Three files of "a" and two of "b".
    EXPECT_EQ(tessel::Files::List(m_Root + "/abs").size(), 5u); // no temporary file is left

    Prepare(); // once more: everything is there
    m_Service->Start({a, b}, {});
    // Only the end is compared, because two workers may finish "a" and "b" in either order.
    EXPECT_TRUE(RunToEnd().ends_with("finish "));
}

TEST_F(UnZipServiceTest, ZipsMayShareAnEntryAndWhatAKillLeftOfIt)
{
    // Six zips with one large entry make it likely that several workers want the same target at
    // once. The half-written file stands for a process that ended during the write. One complete
    // file must remain, with no temporary one beside it.
    const std::string content = TestBytes(2'000'000), name = LongName("shared", content);
    std::vector<UnZippablePtr> zips;
    for (const char* zip : {"a", "b", "c", "d", "e", "f"})
        zips.push_back(Make(zip, 0, {{name, content}}));
    tessel::Files::WriteAtomic(Target(name) + ".tmp", "half");
    Prepare();
    m_Service->Start(zips, {});
    EXPECT_TRUE(RunToEnd().ends_with("finish "));
    EXPECT_TRUE(tessel::Files::Read(Target(name)) == content);
    EXPECT_EQ(tessel::Files::List(m_Root + "/abs").size(), 1u);
}

TEST_F(UnZipServiceTest, OneWorkerWaitsForDownloads)
{
    std::vector<UnZippablePtr> waiting;
    // These zips exist only as entries in the list. UnZip is never called for them, so no worker
    // tries to open one.
    for (int i = 0; i < 10; ++i)
        waiting.push_back(std::make_shared<ZipInfo>("none" + std::to_string(i), MD5UInt(1, 1), 1, uint8_t(1), 1));
    Prepare();
    m_Service->Start({}, waiting);
    for (int frame = 0; frame < 3; ++frame) {
        m_Service->Update();
        // The first Update creates the worker. In the later ones the queue of 0 is shorter than
        // the pool of 1, but the last worker is kept.
        EXPECT_EQ(m_Service->WorkerCount(), 1); // one waits
    }
    EXPECT_EQ(m_Service->State(), UnZipState::Started);
    m_Service->Dispose(); // wakes it
    // Disposing is silent: neither a finish nor a failure is reported.
    EXPECT_EQ(m_Trace, "");
}

struct BadZipCase {
    friend void PrintTo(const BadZipCase& c, std::ostream* out) { *out << c.name; }
    const char* name;
    std::string entry, content;
};
class BadZip : public UnZipServiceTest, public testing::WithParamInterface<BadZipCase> {};

TEST_P(BadZip, FailsOnceAndLeavesNothingBehind)
{
    // The entry name is used exactly as given, without LongName, so it can carry a wrong digest or
    // a path.
    const auto bad = Make("bad", 0, {{GetParam().entry, GetParam().content}});
    Prepare();
    m_Service->Start({bad}, {});
    // The exact string also shows that the failure is reported once and that the zip was never
    // handed over.
    EXPECT_EQ(RunToEnd(), "fail ");
    EXPECT_EQ(tessel::Files::List(m_Root), std::vector<std::string>{}); // the zip itself is fetched again
    // Counted from the target folder, "../../escaped" would end up here, two levels up in the
    // temporary directory.
    EXPECT_FALSE(tessel::Files::Exists(std::filesystem::temp_directory_path() / "escaped"));
}
INSTANTIATE_TEST_SUITE_P(
    Cases, BadZip,
    testing::Values(BadZipCase{"OtherContent", "0123456789abcdef0123456789abcdef@x", "not of this digest"},
                    BadZipCase{"LeadsOut", "../../escaped", "x"}, BadZipCase{"Rooted", "/tmp/escaped", "x"}),
    [](const auto& c) { return std::string(c.param.name); });

TEST_F(UnZipServiceTest, WritesOnlyWhatTheManifestAnnounces)
{
    const std::string content = TestBytes(3000), wanted = LongName("wanted", content),
                      large = LongName("large", std::string(5'000'000, 'x'));
    const auto zip = Make("a", 0, {{wanted, content}, {large, std::string(5'000'000, 'x')}});
    // In the first round "large" is unknown to the manifest: it is skipped, and the zip still
    // finishes with one file. In the second it is listed with 10 bytes but holds 5,000,000, so the
    // zip fails. That round comes last because a failure may delete the zip, as BadZip shows.
    for (const bool isListed : {false, true}) { // a few bytes that become megabytes
        Prepare();
        m_Service->m_WantedSizes = [&](const std::string& longName) {
            return longName == wanted ? std::optional<int64_t>(3000)
                   : isListed         ? std::optional<int64_t>(10)
                                      : std::nullopt;
        };
        m_Service->Start({zip}, {});
        EXPECT_EQ(RunToEnd(), isListed ? "fail " : "a:1 finish ");
        // The file is "wanted" in both rounds. The failure does not remove it.
        EXPECT_EQ(tessel::Files::List(m_Root + "/abs").size(), 1u);
    }
}

TEST_F(UnZipServiceTest, ARefusedOrMissingZipFailsAll)
{
    const auto refused = Make("refused", 1), missing = Make("missing", 1);
    Prepare();
    int batches = 0;
    // Returns true each time, so the failure can only come from the refused zip.
    m_Service->OnUnZippedBatchCallback = [&] { return ++batches > 0; };
    m_Service->Start({refused}, {});
    EXPECT_EQ(RunToEnd(), "refused:1 fail ");
    EXPECT_EQ(batches, 1); // what was taken over before is saved
    EXPECT_EQ(m_Service->State(), UnZipState::Disposed);

    // The list still names the zip, but its file is gone. After the retries the service fails
    // without handing anything over.
    tessel::Files::DeleteFolder(m_Root + "/zips");
    Prepare();
    m_Service->Start({missing}, {});
    EXPECT_EQ(RunToEnd(), "fail ");
}

TEST(ZipInfo, ReadsWhatItWrites)
{
    // The fields are name, digest, size, flags and number of files. Flag 1 means downloaded and
    // flag 2 unzipped, so setting the second and clearing the first gives 2.
    const std::string line = "a b.zip|00112233445566778899aabbccddeeff|1048576|1|350";
    const auto zip = ZipInfo::Parse(line);
    ASSERT_TRUE(zip);
    EXPECT_EQ(zip->ToString(), line);
    EXPECT_TRUE(zip->Downloaded() && !zip->UnZipped());
    zip->SetUnZipped(true);
    zip->SetDownloaded(false);
    EXPECT_TRUE(zip->ToString().ends_with("|2|350"));
    // A digest in capitals is written back in small letters, and flags or a file count that cannot
    // be read become 0 instead of spoiling the line.
    EXPECT_EQ(ZipInfo::Parse("a|00112233445566778899AABBCCDDEEFF|5|x|")->ToString(),
              "a|00112233445566778899aabbccddeeff|5|0|0");
    // An empty line, a digest that is too short, and sizes that are negative, too large for 32
    // bits or followed by a letter.
    for (const char* bad : {"", "a|12|5|0|0", "a||-5|0|0", "a||99999999999|0|0", "a||5x|0|0"})
        EXPECT_FALSE(ZipInfo::Parse(bad)) << bad;
}

} // namespace
} // namespace HotUpdate
