/*
 * Writes real archives into a temporary folder and reads them back through ZipReader, from the
 * file and from memory. One test checks that content, order and passwords survive the round trip.
 * The other changes bytes of a finished archive and expects the reader to report the damage.
 * Contents flattens an archive into one string, in which a "!" marks a failure.
 */
#include "engine/data/files.h"
#include "engine/data/zip.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace tessel {
namespace {

// Each test gets an empty folder and removes it afterwards. The process number in its name keeps
// test programs that run at the same time apart. m_Path is built from m_Folder and must stay
// declared after it.
class ZipTest : public testing::Test {
protected:
    ZipTest() { Files::MakeFolder(m_Folder); }
    ~ZipTest() override { Files::DeleteFolder(m_Folder); }
    // "name=content;" of all entries, in order, read in small pieces.
    static std::string Contents(ZipReader& reader)
    {
        std::string text;
        for (size_t i = 0; i < reader.Entries().size(); ++i) {
            text += reader.Entries()[i].m_Name + "=";
            // Smaller than the contents on purpose: the 24 bytes of "from a file, from a file"
            // need at least four reads.
            char buffer[7];
            if (!reader.Begin(i))
                return text + "!" + reader.Error();
            int64_t got;
            while ((got = reader.Read(buffer, sizeof buffer)) > 0)
                text.append(buffer, size_t(got));
            text += got < 0 ? "!" : ";";
        }
        return text;
    }
    const std::string m_Folder = std::filesystem::temp_directory_path() / ("nalvora-zip-" + std::to_string(::getpid()));
    const std::string m_Path = m_Folder + "/a.zip";
};

TEST_F(ZipTest, GivesBackWhatWasPutIn)
{
    for (const std::string password : {"", "secret"}) {
        SCOPED_TRACE(password);
        Files::WriteAtomic(m_Folder + "/source", "from a file, from a file");
        ZipWriter writer(m_Path, password);
        EXPECT_TRUE(writer.AddBytes("z.txt", "stored", 0));
        EXPECT_TRUE(writer.AddFolder("folder/"));
        EXPECT_TRUE(writer.AddFile("folder/ä", m_Folder + "/source", 9));
        // The name is taken, so this must fail without spoiling the archive: the first z.txt keeps
        // its content and Close still succeeds.
        EXPECT_FALSE(writer.AddBytes("z.txt", "again"));
        EXPECT_TRUE(writer.AddBytes("empty", ""));
        EXPECT_TRUE(writer.Close());
        const std::string expected = "z.txt=stored;folder/=;folder/ä=from a file, from a file;empty=;";
        auto reader = ZipReader::Open(m_Path, password);
        ASSERT_TRUE(reader);
        EXPECT_TRUE(reader->Entries()[1].IsFolder());
        EXPECT_EQ(Contents(*reader), expected);
        const auto bytes = Files::Read(m_Path);
        EXPECT_EQ(Contents(*ZipReader::OpenBytes(*bytes, password)), expected);
        // Opening works with any password. Begin then fails only in the encrypted round, hence the
        // comparison with password.empty().
        EXPECT_EQ(ZipReader::Open(m_Path, "wrong")->Begin(0), password.empty());
    }
}

// An entry that claims 5 bytes and holds a megabyte must not fill the disk, nor may a damaged one pass.
TEST_F(ZipTest, RefusesDamagedAndLyingEntries)
{
    std::string reason;
    EXPECT_FALSE(ZipReader::Open(m_Folder + "/none", "", &reason));
    EXPECT_NE(reason.find("none"), std::string::npos);
    EXPECT_FALSE(ZipReader::OpenBytes("no archive at all", "", &reason));

    const std::string content(1 << 20, 'x');
    for (int level : {0, 6}) {
        ZipWriter writer(m_Path);
        writer.AddBytes("big", content, level);
        ASSERT_TRUE(writer.Close());
        std::string bytes = *Files::Read(m_Path);
        // 1 << 20 is 0x00100000, in little-endian order 00 00 10 00. The length 4 is given because
        // the string would otherwise end at its first zero byte. At level 0 the packed size is the
        // same number and is changed as well.
        const std::string size("\0\0\x10\0", 4); // the unpacked size, in both of its places
        for (size_t at = 0; (at = bytes.find(size, at)) != bytes.npos; at += 4)
            bytes.replace(at, 4, std::string("\5\0\0\0", 4));
        auto reader = ZipReader::OpenBytes(bytes);
        if (!reader)
            continue; // seen at once
        int64_t got = 0, all = 0;
        std::string buffer(4096, '\0');
        ASSERT_TRUE(reader->Begin(0));
        while ((got = reader->Read(buffer.data(), buffer.size())) > 0)
            all += got;
        EXPECT_EQ(got, -1);
        // Bytes beyond the declared 5 must not be counted before the failure shows.
        EXPECT_LE(all, 5);
    }
    ZipWriter writer(m_Path);
    // Stored, so that the text can be found in the file as it is. Flipping one bit makes "bontent"
    // of it; the sizes still fit and only the checksum can tell.
    writer.AddBytes("a", "content", 0);
    ASSERT_TRUE(writer.Close());
    std::string bytes = *Files::Read(m_Path);
    bytes[bytes.find("content")] ^= 1;
    auto reader = ZipReader::OpenBytes(bytes);
    EXPECT_EQ(Contents(*reader).back(), '!');
}

} // namespace
} // namespace tessel
