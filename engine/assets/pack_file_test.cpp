/*
 * Writes small packs to a folder of its own and opens them again: plain, behind other bytes,
 * inside a package, damaged at random, and replaced between two reads. The fixture makes the
 * folder and a bundle of two entries for each test and deletes the folder afterwards. The last
 * test goes through PackageReader, which asks for the package anew at each call.
 */
#include "engine/assets/pack_file.h"

#include "engine/assets/package_reader.h"
#include "engine/data/files.h"
#include "engine/device/application.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>

namespace tessel {
namespace {

class PackFileTest : public testing::Test {
protected:
    PackFileTest() { std::filesystem::create_directories(m_Folder); }
    ~PackFileTest() override { Files::DeleteFolder(m_Folder); }
    std::string Place(const std::string& name, const std::string& bytes)
    {
        EXPECT_TRUE(Files::WriteAtomic(m_Folder + "/" + name, bytes));
        return m_Folder + "/" + name;
    }
    // The process id keeps runs at the same time out of each other's folder. It must be declared
    // before the constructor's body can use it.
    const std::string m_Folder = testing::TempDir() + "pack_file_" + std::to_string(::getpid());
    const std::string m_Bundle =
        PackFile::Write({{AssetKind::Text, "assets/a.txt", "first"}, {AssetKind::Data, "b", ""}});
};

TEST_F(PackFileTest, OpensFromAnOffsetAndInsideAPackage)
{
    // The entry holds three bytes before the bundle, so the offset 3 below counts from the entry's
    // content, not from the package's begin.
    const std::string package = Place("game.apk", PackFile::Write({{AssetKind::Any, "x@a.bundle", "123" + m_Bundle}}));
    for (auto& [path, offset] :
         std::vector<std::pair<std::string, int>>{{Place("plain", m_Bundle), 0},
                                                  {Place("moved", "12345" + m_Bundle), 5},
                                                  {"jar:file://" + package + "!/assets/x@a.bundle", 3}}) {
        std::string reason;
        auto pack = PackFile::Open(path, offset, &reason);
        ASSERT_TRUE(pack) << reason;
        ASSERT_EQ(pack->Entries().size(), 2u);
        EXPECT_EQ(pack->Entries()[0].m_Kind, AssetKind::Text);
        EXPECT_EQ(pack->Find("assets/a.txt")->m_Bytes, "first");
        EXPECT_EQ(pack->Find("b")->m_Bytes, "");
        EXPECT_FALSE(pack->Find("B"));
        EXPECT_EQ(pack->Bytes(), m_Bundle);
    }
    std::string reason;
    EXPECT_FALSE(PackFile::Open("jar:file://" + package + "!/assets/other", 0, &reason));
    EXPECT_NE(reason.find("other"), std::string::npos);
    // One byte too early, the mark does not match; far beyond the end, nothing is left to read.
    EXPECT_FALSE(PackFile::Open(m_Folder + "/moved", 4));
    EXPECT_FALSE(PackFile::Open(m_Folder + "/moved", 4'000'000'000));
}

TEST_F(PackFileTest, DamageIsRefusedOrReadsWithinTheFile)
{
    std::minstd_rand random(7);
    int refused = 0;
    for (int round = 0; round < 2000; ++round) {
        std::string bytes = m_Bundle;
        for (int change = 0; change < 3; ++change)
            bytes[random() % bytes.size()] = static_cast<char>(random());
        // Cuts to at most 71 of 72 bytes, so the end lies before offset 72, where the table puts
        // "b".
        if (random() % 4 == 0)
            bytes.resize(random() % bytes.size());
        std::ofstream(m_Folder + "/damaged") << bytes; // 2000 files flushed to disk would take half a minute
        auto pack = PackFile::Open(m_Folder + "/damaged");
        refused += !pack;
        // The copy touches every byte of a content, so a view must lie within the mapping. Damage
        // to the contents alone is not refused, as the CRC covers just the table.
        for (size_t i = 0; pack && i < pack->Entries().size(); ++i)
            EXPECT_LE(std::string(pack->Entries()[i].m_Bytes).size(), bytes.size());
    }
    EXPECT_GT(refused, 1000);
}

TEST_F(PackFileTest, ThePackageReaderNoticesANewPackage)
{
    char buffer[8];
    Application::SetPaths(m_Folder + "/app", m_Folder);
    EXPECT_FALSE(PackageReader::HasAsset("manifest"));
    Place("app", PackFile::Write({{AssetKind::Any, "manifest", "12345678"}}));
    EXPECT_TRUE(PackageReader::HasAsset("manifest"));
    EXPECT_EQ(PackageReader::ReadAsset("manifest", buffer, 8), 8);
    EXPECT_EQ(PackageReader::ReadAsset("manifest", buffer, 7), 0);
    // The pack shrinks from 51 to 46 bytes, so the remembered one counts as outdated even if both
    // files had the same time.
    Place("app", PackFile::Write({{AssetKind::Any, "manifest", "new"}}));
    EXPECT_EQ(PackageReader::ReadAsset("manifest", buffer, 8), 3);
    EXPECT_EQ(std::string(buffer, 3), "new");
    EXPECT_EQ(PackageReader::ReadAsset("other", buffer, 8), 0);
}

} // namespace
} // namespace tessel
