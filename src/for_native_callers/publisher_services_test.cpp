/*
 * Tests the byte format of data reports, the sign-in files of the desktop and the defaults of
 * remote values. Records are written to a TBufferWriter and read back, or compared as hex where
 * the exact bytes matter. Calls that leave for an SDK are answered by Script and checked through
 * TakeTrace. Several inputs are cut short or claim more than they hold, and decoding has to answer
 * false for them.
 */
#include "engine/data/text.h"
#include "src/for_native_callers/qova_editor_data.h"
#include "src/for_native_callers/remote_config.h"
#include "src/for_native_callers/rivquel.h"
#include "src/sdk/sdk_test_base.h"

namespace {

class PublisherServicesTest : public SdkTest {};

using Pairs = std::map<std::string, RVQ::Text>;

// Goes through unsigned char, since a plain char may be signed and 0xFF would then become -1 in
// the conversion to int.
std::string Hex(std::string_view bytes)
{
    std::string text;
    for (unsigned char byte : bytes)
        text += tessel::Format("{0:X2}", int(byte));
    return text;
}

// Fields carry no names in the bytes, so ReadFrom has to read in just the order in which WriteTo
// writes, and the prefix likewise.
struct Team : RVQ::TBufferBase { // of records, behind a prefix
    void BeforeEncode(RVQ::TBufferWriter& writer) const override { writer.Write(uint8_t(1)); }
    void BeforeDecode(RVQ::TBufferReader& reader) override { reader.Read(m_Version); }
    void WriteTo(RVQ::TBufferWriter& writer) const override
    {
        writer.Write(&m_Leader);
        // A null record writes no byte at all, which is why ReadFrom has no counterpart to this
        // line.
        writer.Write(static_cast<const RVQ::UserInfo*>(nullptr)); // leaves no trace
        writer.Write(m_Members);
    }
    void ReadFrom(RVQ::TBufferReader& reader) override
    {
        reader.Read(m_Leader);
        reader.Read(m_Members);
    }
    uint8_t m_Version = 0;
    RVQ::UserInfo m_Leader;
    std::vector<RVQ::UserInfo> m_Members;
};

TEST_F(PublisherServicesTest, DataReportsHoldOtherRecords)
{
    Team team, back;
    team.m_Leader.Level = 7;
    team.m_Members.resize(2);
    team.m_Members[1].NickName = "n";
    RVQ::TBufferWriter writer;
    ASSERT_TRUE(team.Encode(writer));
    // The prefix, a blank leader, the count of members, a blank member and one whose name adds a
    // single byte: 90 bytes.
    EXPECT_EQ(writer.GetBufferData().size(), 1u + 28 + 4 + 28 + 29);
    ASSERT_TRUE(back.Decode(writer.GetBufferData()));
    EXPECT_EQ(back.m_Version, 1);
    EXPECT_EQ(back.m_Leader.Level, 7);
    EXPECT_EQ(back.m_Members.at(1).NickName, "n");
    // A valid prefix and a blank leader, then a count of 2,147,483,647 with five bytes behind it.
    // The literal is split because the letters a to e are hex digits and would be taken into the
    // last escape.
    EXPECT_FALSE(back.Decode("\1" + std::string(28, '\0') +
                             "\x7f\xff\xff\xff"
                             "abcde")); // members without an end
}

template <class T>
void ExpectReadBack(const T& written)
{
    RVQ::TBufferWriter writer;
    writer.Write(written);
    T read;
    RVQ::TBufferReader(writer.GetBufferData()).Read(read);
    EXPECT_EQ(read, written);
}

TEST_F(PublisherServicesTest, WhatADataReportHoldsCanBeRead)
{
    ExpectReadBack(std::map<int32_t, std::string>{{0, "none"}, {7, "seven"}});
    // std::vector<bool> hands out proxies instead of real bool elements, so it needs its own
    // check.
    ExpectReadBack(std::vector{true, false, true});
    ExpectReadBack(std::vector{RVQ::UserGender::Other, RVQ::UserGender::Male});
    ExpectReadBack(std::vector<std::string>{"a", "", "c"});
    RVQ::TBufferWriter writer;
    // A lone null record can be left out, but inside a list the count would no longer match the
    // elements, so this throws.
    EXPECT_THROW(writer.Write(std::vector<const RVQ::UserInfo*>{nullptr}), std::invalid_argument);
    char small[3];
    EXPECT_EQ(writer.GetBufferData(small), -1);

    Script("{}", "Rivquel");
    RVQ::IRivquel::Instance().SetStringDeviceInfo("key", "text");
    // The overload follows the argument's type: a number ends in the long function, not in the
    // string one.
    RVQ::IRivquel::Instance().SetStringDeviceInfo("key", 12);
    EXPECT_EQ(TakeTrace(), "rvq_set_string_device_info(\"key\", \"text\")\nrvq_set_long_device_info(\"key\", 12)\n");
}

TEST_F(PublisherServicesTest, DataReportsAreBigEndianAndPositional)
{
    RVQ::TBufferWriter writer;
    writer.Write(int16_t(-2));
    writer.Write(true);
    writer.Write(RVQ::Text("abc"));
    writer.Write(std::vector<uint16_t>{7});
    // In turn: FFFE for -2, 01 for true, length 3 with "abc", count 1, and 7. The uint16_t in the
    // list takes four bytes, whereas the int16_t at the front takes two.
    EXPECT_EQ(Hex(writer.GetBufferData()), "FFFE010000000361626300000001"
                                           "00000007");

    Script("{}", "Rivquel");
    RVQ::Rivquel::Instance().ReportEvent(7, "e", RVQ::CustomInfo(Pairs{{"k", "v"}}));
    // One pair, then length and text of key and value: 4 + 4 + 1 + 4 + 1 = 14 bytes, the length
    // passed along.
    EXPECT_EQ(TakeTrace(), "rvq_report_event(7, \"e\", 00000001000000016B0000000176, 14, 0)\n");
    RVQ::Rivquel::Instance().ReportEvent(7, "e", RVQ::CustomInfo(Pairs{{"k", {}}})); // has no encoding
    EXPECT_EQ(TakeTrace(), "");

    RVQ::UserInfo user;
    user.UserID = "u";
    user.Level = 3;
    // The writer still holds the bytes from above, which would otherwise be counted in the size.
    writer.Reset();
    ASSERT_TRUE(user.Encode(writer));
    EXPECT_EQ(writer.GetBufferData().size(), 29u);
    RVQ::UserInfo back;
    EXPECT_TRUE(back.Decode(writer.GetBufferData()));
    EXPECT_EQ(back.Level, 3);
    // The text claims nine bytes but two follow. The size is given because the literal starts with
    // zeros, at which a plain C string would end.
    EXPECT_FALSE(back.Decode(std::string_view("\0\0\0\x09"
                                              "ab",
                                              6)));
    RVQ::CustomInfo info(Pairs{});
    EXPECT_FALSE(info.Decode("\x7f\xff\xff\xff"
                             "abcd")); // a count of two thousand millions ends with the bytes
}

TEST_F(PublisherServicesTest, ADesktopSignsInFromFiles)
{
    using Data = QOVA::QOVAEditorData;
    const auto before = std::filesystem::current_path();
    // The sign-in files are found relative to the working folder, so the test moves into its own
    // and goes back at the end.
    std::filesystem::current_path(m_Folder);
    EXPECT_EQ(Data::GetLoginData(102, "Garena", "VK"), "");
    // Garena is the channel whose file name includes the sub-channel.
    EXPECT_TRUE(tessel::Files::Exists("QOVA/simulator/GarenaVKLoginData.txt")); // to be filled in
    tessel::Files::WriteAtomic("QOVA/simulator/GarenaVKLoginData.txt", R"({"openid":"o","token":"t"})");
    const QOVA::QOVAAuthResult login(Data::GetLoginData(102, "Garena", "VK"));
    EXPECT_EQ(login.MethodId, 102);
    EXPECT_EQ(login.OpenId, "o");
    // The file says "t"; for channels other than Guest the token is replaced.
    EXPECT_EQ(login.Token, "LOGINMOCKER");
    EXPECT_EQ(QOVA::QOVAAuthResult(Data::GetLoginData(101, "", "")).OpenId, "o"); // the last one again
    tessel::Files::WriteAtomic("QOVA/simulator/GuestLoginData.txt", "no JSON");
    // Text that cannot be parsed comes back unchanged instead of failing.
    EXPECT_EQ(Data::GetLoginData(102, "Guest", ""), "no JSON");
    std::filesystem::current_path(before);
}

TEST_F(PublisherServicesTest, RemoteValuesHaveDefaults)
{
    Script(
        R"({ "remoteconfig_GetInt": { "results": { "speed": 7 } }, "remoteconfig_GetString": { "results": { "name": "x" } } })",
        "cirrelcore");
    using Cirrel::RemoteConfig;
    EXPECT_EQ(RemoteConfig::GetInt("speed", 1), 7);
    EXPECT_EQ(RemoteConfig::GetInt("other", 1), 1);
    EXPECT_EQ(RemoteConfig::GetString("name", "d"), "x");
    // No answer is scripted for this getter at all, and the default still comes back.
    EXPECT_EQ(RemoteConfig::GetDouble("other", 0.5), 0.5);
}

} // namespace
