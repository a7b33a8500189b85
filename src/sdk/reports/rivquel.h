// The client of the publisher's data-reporting library. A missing library or entry throws.
#pragma once
#include "src/sdk/reports/rvq_buffer.h"

#include <mutex>

namespace RVQ {

// Numbered from 0 for Debug to 4 for None. A new level in the middle would shift the numbers after
// it.
enum class TLogPriority : int32_t { Debug, Info, Warning, Error, None };
enum class UserGender : int32_t { Unknow, Male, Female, Other };

// A fresh object describes an unknown user: empty texts, zeros, and Unknow, which is 0, as the
// gender.
struct UserInfo : TBufferBase {
    void WriteTo(TBufferWriter& writer) const override;
    void ReadFrom(TBufferReader& reader) override;

    Text UserID = "", NickName = "", Region = "";
    int32_t AccountType = 0;
    UserGender Gender = UserGender::Unknow;
    int32_t Age = 0, Level = 0;
};

// An event's free key and value pairs. Writing and reading both handle KVInfo alone, so a further
// field has to be added to both, in the same order.
struct CustomInfo : TBufferBase {
    explicit CustomInfo(std::map<std::string, Text> info) : KVInfo(std::move(info)) {}
    void WriteTo(TBufferWriter& writer) const override { writer.Write(KVInfo); }
    void ReadFrom(TBufferReader& reader) override { reader.Read(KVInfo); }

    std::map<std::string, Text> KVInfo;
};

// Cannot be copied because of its mutex, so hold what Instance() returns by reference.
class Rivquel {
public:
    static Rivquel& Instance();

    bool Initialize(const std::string& appId, const std::string& appChannel, bool isTest);
    void ReleaseInstance();
    void EnableReport(bool enable);
    void EnableDeviceInfo(bool enable);
    void SetLogLevel(TLogPriority level);
    void SetRouterAddress(bool isTest, const std::string& url);

    void ReportEvent(int32_t srcId, const std::string& eventName, const CustomInfo& eventInfo); // any thread
    void ReportBinary(int32_t srcId, const std::string& eventName, std::string_view data);
    void ReportLogin(int32_t platform, const std::string& openid);

    std::string GetRVQUID(); // a number as text
    Text GetSessionID();
    Text GetSDKVersion();
    Text GetStringDeviceInfo(const std::string& key);
    int64_t GetLongDeviceInfo(const std::string& key);
    bool GetBoolDeviceInfo(const std::string& key);
    // The overload follows the type of the value. Pass an exact std::string, int64_t or bool: a
    // plain int fits the last two equally well and does not compile.
    int32_t SetStringDeviceInfo(const std::string& key, const std::string& value);
    int32_t SetStringDeviceInfo(const std::string& key, int64_t value);
    int32_t SetStringDeviceInfo(const std::string& key, bool value);

private:
    std::mutex m_Lock; // guards the writer, which serves every event
    TBufferWriter m_Writer;
};

} // namespace RVQ
