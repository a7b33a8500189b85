#include "src/app/local_db.h"
#include "src/base/bytes/lua_dll.h"
#include "src/hotupdate/firstapp/config_service.h"
#include "src/hotupdate/hot_update_test_base.h"

#include <gmock/gmock.h>

namespace HotUpdate {
namespace {

using tessel::Files;

class ZipListTest : public HotUpdateTest {
protected:
    ZipListTest() : HotUpdateTest({{"files/a", "a"}}) { Files::MakeFolder(m_Folder); }

    static std::string Enciphered(std::string text)
    {
        LuaDLL::encry_encrypt(ResourceConfig::s_LuaKey, text, 0, int32_t(text.size()));
        return text;
    }
    static std::string Read(const std::string& text) // and written again
    {
        const auto config = ConfigData::Parse(Enciphered(text));
        return config ? config->ToString() : "none";
    }
    const std::string m_Folder = HotUpdateConfig::HotUpdateCfgDirPath();
    const std::string m_Md5 = "00112233445566778899aabbccddeeff";
};

TEST_F(ZipListTest, ReadsOnlyWholeLists)
{
    const std::string a = "a.zip|" + m_Md5 + "|100|1|3\n", b = "b.zip|" + m_Md5 + "|200|0|4\n";
    EXPECT_EQ(Read("1.2\n2\n" + a + b), "1.2\n2\n" + a + b);
    EXPECT_EQ(Read("1.2.3.4\r\n1\r\n" + b), "1.2.3.4\n1\n" + b);
    EXPECT_EQ(Read("1.2\nmany\n" + a), "1.2\n0\n");
    for (const std::string& bad : {std::string(), std::string("new\n0\n"), "1.2\n2\n" + a, "1.2\n2000000000\n" + a + b})
        EXPECT_EQ(Read(bad), "none") << bad;
    EXPECT_EQ(Read("1.2\n1\na/../../b|" + m_Md5 + "|100|0|3\n"), "none");
    EXPECT_EQ(Read("1.2\n0\n" + std::string(1 << 20, '\n')), "none");
    const auto twice = ConfigData::Parse(Enciphered("1.2\n2\n" + a + "a.zip|" + m_Md5 + "|300|0|4\n"));
    EXPECT_EQ(twice->GetAllZipFiles().size(), 2u);
    EXPECT_EQ(twice->GetZipInfoByName("a.zip")->Len(), 100);
}

TEST_F(ZipListTest, ComparesItsMarksWithTheDisk)
{
    const auto line = [&](const char* name, int flags) {
        return std::string(name) + "|" + m_Md5 + "|10|" + std::to_string(flags) + "|1\n";
    };
    const auto config = ConfigData::Parse(Enciphered("1.0.0\n6\n" + line("new", 0) + line("part", 0) + line("long", 0) +
                                                     line("there", 0) + line("lost", 1) + line("done", 3)));
    Files::WriteAtomic(m_Folder + m_Md5 + "@part.tmp", "1234");
    Files::WriteAtomic(m_Folder + m_Md5 + "@long.tmp", "12345678901");
    Files::WriteAtomic(m_Folder + m_Md5 + "@there", "1234567890");
    config->Init();
    std::string found;
    for (const ZipInfoPtr& zip : config->CheckLocalAndGetUnDownloadFiles())
        found += zip->Name() + ":" + std::to_string(zip->DownloadedLen()) + (zip->HasFileInDisk() ? "! " : " ");
    EXPECT_EQ(found, "new:0 part:4 long:0 there:10! lost:0 ");
    EXPECT_EQ(config->GetTotalDownloadedSize(), 24u);
    EXPECT_FALSE(Files::Exists(m_Folder + m_Md5 + "@long.tmp"));
}

TEST_F(ZipListTest, NoDamagedByteIsTakenForAnotherList)
{
    const auto config =
        ConfigData::Parse(Enciphered("1.0.0\n2\na|" + m_Md5 + "|1642730|3|250\nb|" + m_Md5 + "|514341|1|30\n"));
    ASSERT_TRUE(config->SaveImmediately());
    const std::string path = HotUpdateConfig::ConfigPath(), good = *Files::Read(path);
    const auto expectSameOrNone = [&](const std::string& damaged) {
        Files::WriteAtomic(path, damaged);
        const auto read = ConfigData::LoadLocal();
        EXPECT_TRUE(!read || read->ToString() == config->ToString()) << read->ToString();
    };
    for (size_t i = 0; i < good.size(); ++i) {
        expectSameOrNone(good.substr(0, i));
        for (const char change : {1, 4}) {
            std::string damaged = good;
            damaged[i] ^= change;
            expectSameOrNone(damaged);
        }
    }
    Files::WriteAtomic(path, Enciphered(config->ToString())); // of an older client
    EXPECT_EQ(ConfigData::LoadLocal()->ToString(), config->ToString());
}

TEST_F(ZipListTest, ASaveReplacesTheWholeFileOrNothing)
{
    const auto config = ConfigData::Parse(Enciphered("1.0.0\n1\na|" + m_Md5 + "|10|0|1\n"));
    EXPECT_TRUE(config->SaveImmediately());
    EXPECT_EQ(ConfigData::LoadLocal()->ToString(), config->ToString());
    EXPECT_FALSE(LocalDB::HasKey(HotUpdateConfig::c_ConfigTmpDBKey));
    EXPECT_EQ(Files::List(m_Folder).size(), 1u);
    Files::Delete(HotUpdateConfig::ConfigPath());
    Files::MakeFolder(HotUpdateConfig::ConfigPath()); // in the way
    EXPECT_FALSE(config->SaveImmediately());
    EXPECT_TRUE(LocalDB::HasKey(HotUpdateConfig::c_ConfigTmpDBKey)); // the next start looks there
}

} // namespace
} // namespace HotUpdate
