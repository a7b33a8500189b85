/*
 * Runs the zip helper on real files below the temporary folder and compares what comes out. One
 * test makes the round trip with a password, a filter and a stream, then tries inputs that must
 * fail; the other damages a stored entry. The process id in the folder names keeps simultaneous
 * runs apart.
 */
#include "engine/data/files.h"
#include "src/for_native_callers/zip_helper.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace {

// One object serves both directions: its OnFinished overrides that of both bases.
struct SkipFolder : ZipHelper::ZipCallback, ZipHelper::UnzipCallback {
    // Folder entries end in a slash, so the name must have one here to match.
    bool OnPreZip(const std::string& entry) override { return entry != "content/skipped/"; }
    void OnFinished(bool result) override { m_Result = result; }
    bool m_Result = false;
};

TEST(ZipHelper, PacksFoldersAndUnpacksThem)
{
    using tessel::Files;
    const std::string root =
        std::filesystem::temp_directory_path() / ("nalvora-ziphelper-" + std::to_string(::getpid()));
    // Each file contains its own path, so a mix-up of contents would show.
    for (const char* file : {"/content/a.txt", "/content/deep/er/b.txt", "/content/skipped/c.txt", "/d.txt"})
        Files::WriteAtomic(root + file, file);
    EXPECT_EQ(ZipHelper::GetDirName(root + "/content"), "content/");
    EXPECT_EQ(ZipHelper::GetDirName(root + "/content/"), "content/");
    EXPECT_EQ(ZipHelper::GetDirName(root + "/d.txt"), "");

    SkipFolder callback;
    EXPECT_TRUE(ZipHelper::Zip({root + "/content/", root + "/d.txt"}, root + "/a.zip", "secret", &callback, 9));
    EXPECT_TRUE(callback.m_Result);
    EXPECT_TRUE(ZipHelper::UnzipFile(root + "/a.zip", root + "/out", "secret"));
    EXPECT_THAT(Files::List(root + "/out"), testing::ElementsAre("content/a.txt", "content/deep/er/b.txt", "d.txt"));
    EXPECT_EQ(Files::Read(root + "/out/content/deep/er/b.txt"), "/content/deep/er/b.txt");

    // m_Result is still true from the packing, so the false below proves that the failed unpacking
    // called OnFinished too.
    EXPECT_FALSE(ZipHelper::UnzipFile(root + "/a.zip", root + "/out2", "wrong", &callback));
    EXPECT_FALSE(callback.m_Result);
    EXPECT_FALSE(ZipHelper::Zip(root + "/none", root + "/b.zip"));
    EXPECT_TRUE(ZipHelper::Zip(root + "/d.txt", root + "/one.zip"));
    std::ifstream stream(root + "/one.zip", std::ios::binary);
    EXPECT_TRUE(ZipHelper::UnzipFile(stream, root + "/streamed"));
    EXPECT_EQ(Files::Read(root + "/streamed/d.txt"), "/d.txt");
    // The first call read the stream to its end, so this one gets no bytes and fails as an empty
    // zip.
    EXPECT_FALSE(ZipHelper::UnzipFile(stream, root + "/streamed")); // nothing is left in it
    tessel::ZipWriter bad(root + "/bad.zip");
    // Below out3 this name would lead to root + "/escaped", the path tested afterwards.
    bad.AddBytes("../escaped", "x");
    EXPECT_TRUE(bad.Close());
    EXPECT_FALSE(ZipHelper::UnzipBytes(*Files::Read(root + "/bad.zip"), root + "/out3"));
    EXPECT_FALSE(Files::Exists(root + "/escaped"));
    Files::DeleteFolder(root);
}

TEST(ZipHelper, ADamagedEntryLeavesNoHalfFile)
{
    using tessel::Files;
    const std::string root = std::filesystem::temp_directory_path() / ("nalvora-halfzip-" + std::to_string(::getpid()));
    Files::WriteAtomic(root + "/out/a", "old");
    tessel::ZipWriter zip(root + "/a.zip");
    // Level 0 stores the bytes as they are, so offset 150,000 lies inside the data of "a", beyond
    // two full buffers of 65,536. Changing it spoils the content and not the zip's structure.
    zip.AddBytes("a", std::string(200'000, 'a'), 0);
    ASSERT_TRUE(zip.Close());
    std::string bytes = *Files::Read(root + "/a.zip");
    bytes[150'000] = 'b';
    EXPECT_FALSE(ZipHelper::UnzipBytes(bytes, root + "/out"));
    // The exact list also proves that no "a.unzipping" was left behind.
    EXPECT_THAT(Files::List(root + "/out"), testing::ElementsAre("a"));
    EXPECT_TRUE(Files::Read(root + "/out/a") == "old");
    Files::DeleteFolder(root);
}

} // namespace
