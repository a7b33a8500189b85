/*
 * Checks that JSON texts survive the way to Value and back, that described records take their
 * fields from them, and that faulty texts fail with a usable reason. gtest builds the fixture anew
 * for each test, so Server and Zone are described before Json::Read and Json::WriteRecord need
 * them. Tests of plain values go through Json::Parse and Json::Write alone.
 */
#include "engine/data/json.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

struct Server {
    std::string m_Host;
    int m_Port = 80;
    float m_Weight = 0.1f;
    std::vector<std::string> m_Tags;
};
struct Zone : Server {
    std::optional<int> m_Load;
    std::vector<Server> m_Others;
};

class JsonTest : public testing::Test {
protected:
    JsonTest()
    {
        Describe<Server>("Server")
            .Data("host", &Server::m_Host)
            .Data("port", &Server::m_Port)
            .Data("weight", &Server::m_Weight)
            .Data("tags", &Server::m_Tags);
        Describe<Zone, Server>("Zone").Data("load", &Zone::m_Load).Data("others", &Zone::m_Others);
    }
};

TEST_F(JsonTest, KeepsOrderAndKindsOfNumbers)
{
    // Only the exponent changes on the way: 1e+30 comes back as 1E+30.
    const std::string text = R"({"b":1,"a":[1.0,-2.5,1e+30,"x\"\n\u0001",null,true],"c":{}})";
    auto value = Json::Parse(text);
    ASSERT_TRUE(value);
    EXPECT_EQ(Json::Write(*value), R"({"b":1,"a":[1.0,-2.5,1E+30,"x\"\n\u0001",null,true],"c":{}})");
}

TEST_F(JsonTest, ReadsBackATextThatWasCutInsideACharacter)
{
    // The bytes e7 81 begin a character of three bytes whose last one is missing.
    auto value = Json::Parse(Json::Write(std::string("火\xe7\x81")));
    ASSERT_TRUE(value);
    EXPECT_TRUE(value->To<std::string>().starts_with("火"));
}

TEST_F(JsonTest, HalfAPairCostsOnlyItself)
{
    // In this raw string the escapes reach the parser: a high half before a blank, a low half
    // alone, a high half before another high half, then a real pair. The doubled backslash is an
    // escaped backslash, so its ud83d stays plain text.
    auto value = Json::Parse(R"("Ann\ud83d \ude00\ud83d\ud83d\ude00 \\ud83d")");
    ASSERT_TRUE(value);
    EXPECT_EQ(value->To<std::string>(), "Ann\ufffd \ufffd\ufffd\U0001f600 \\ud83d");
}

struct Measures {
    float m_Rough = 0.1f;
    double m_Fine = 11120.828125;
};

TEST_F(JsonTest, ADoubleComesBackAsItWas)
{
    // double(0.1f) differs from 0.1, so a detour through float would show.
    for (double number : {11120.828125, double(0.1f), 0.1, 1e300})
        EXPECT_EQ(Json::Parse(Json::Write(number))->To<double>(), number);
    Describe<Measures>("Measures").Data("rough", &Measures::m_Rough).Data("fine", &Measures::m_Fine);
    EXPECT_EQ(Json::WriteRecord(Measures()), R"({"rough":0.1,"fine":11120.828125})");
}

TEST_F(JsonTest, ReadsAndWritesRecords)
{
    // "new" is described nowhere, and the inner server has no port, so it keeps 80.
    auto zone = Json::Read<Zone>(R"({"port": 7, "new": [], "others": [{"host": "a", "tags": ["x"]}], "load": null})");
    ASSERT_TRUE(zone);
    EXPECT_EQ(zone->m_Port, 7);
    EXPECT_EQ(zone->m_Others[0].m_Port, 80);
    EXPECT_EQ(Json::WriteRecord(*zone), R"({"host":"","port":7,"weight":0.1,"tags":[],"load":null,)"
                                        R"("others":[{"host":"a","port":80,"weight":0.1,"tags":["x"]}]})");
    std::string reason;
    EXPECT_FALSE(Json::Read<Zone>(R"({"host": "a", "port": "seven"})", &reason));
    EXPECT_EQ(reason, "\"port\" has a value of the wrong type");
}

TEST_F(JsonTest, SaysWhereATextIsNoJson)
{
    std::string reason;
    EXPECT_FALSE(Json::Parse("{\n\"a\": 1,\n}", &reason));
    EXPECT_EQ(reason.substr(0, 7), "line 3:") << reason;
    EXPECT_FALSE(Json::Parse("", &reason));
    EXPECT_FALSE(Json::Parse(std::string(100'000, '['), &reason));
    EXPECT_NE(reason.find("200 levels"), std::string::npos);
    // A byte order mark and a comment may stand before the value.
    EXPECT_TRUE(Json::Parse("\xef\xbb\xbf // by hand\n [1]"));
}

} // namespace
} // namespace tessel
