// The client of the publisher's data-reporting library. A missing library or entry throws.
#pragma once
#include "src/for_native_callers/rvq_buffer.h"
#include "src/for_native_callers/t_log.h"

#include <mutex>

namespace RVQ {

enum class UserGender : int32_t { Unknow, Male, Female, Other };

struct UserInfo : TBufferBase {
    void WriteTo(TBufferWriter& writer) const override;
    void ReadFrom(TBufferReader& reader) override;

    Text UserID = "", NickName = "", Region = "";
    int32_t AccountType = 0;
    UserGender Gender = UserGender::Unknow;
    int32_t Age = 0, Level = 0;
};

struct CustomInfo : TBufferBase {
    explicit CustomInfo(std::map<std::string, Text> info) : KVInfo(std::move(info)) {}
    void WriteTo(TBufferWriter& writer) const override { writer.Write(KVInfo); }
    void ReadFrom(TBufferReader& reader) override { reader.Read(KVInfo); }

    std::map<std::string, Text> KVInfo;
};

class IRivquel {
public:
    static IRivquel& Instance();
    virtual ~IRivquel() = default;

    virtual bool Initialize(const std::string& appId, const std::string& appChannel, bool isTest) = 0;
    virtual void ReleaseInstance() = 0;
    virtual void EnableReport(bool enable) = 0;
    virtual void EnableDeviceInfo(bool enable) = 0;
    virtual void SetLogLevel(TLogPriority level) = 0;
    virtual void SetRouterAddress(bool isTest, const std::string& url) = 0;

    virtual void ReportEvent(int32_t srcId, const std::string& eventName,
                             const CustomInfo& eventInfo) = 0; // any thread
    virtual void ReportBinary(int32_t srcId, const std::string& eventName, std::string_view data) = 0;
    virtual void ReportLogin(int32_t platform, const std::string& openid) = 0;

    virtual std::string GetRVQUID() = 0; // a number as text
    virtual Text GetSessionID() = 0;
    virtual Text GetSDKVersion() = 0;
    virtual Text GetStringDeviceInfo(const std::string& key) = 0;
    virtual int64_t GetLongDeviceInfo(const std::string& key) = 0;
    virtual bool GetBoolDeviceInfo(const std::string& key) = 0;
    virtual int32_t SetStringDeviceInfo(const std::string& key, const std::string& value) = 0;
    virtual int32_t SetStringDeviceInfo(const std::string& key, int64_t value) = 0;
    virtual int32_t SetStringDeviceInfo(const std::string& key, bool value) = 0;
    int32_t SetStringDeviceInfo(const std::string& key, const char* value) // else it would pass for a truth value
    {
        return SetStringDeviceInfo(key, std::string(value));
    }
    int32_t SetStringDeviceInfo(const std::string& key, int32_t value) // fits a truth value and int64_t alike
    {
        return SetStringDeviceInfo(key, int64_t(value));
    }
};

class Rivquel : public IRivquel {
public:
    bool Initialize(const std::string& appId, const std::string& appChannel, bool isTest) override;
    void ReleaseInstance() override;
    void EnableReport(bool enable) override;
    void EnableDeviceInfo(bool enable) override;
    void SetLogLevel(TLogPriority level) override;
    void SetRouterAddress(bool isTest, const std::string& url) override;

    void ReportEvent(int32_t srcId, const std::string& eventName, const CustomInfo& eventInfo) override;
    void ReportBinary(int32_t srcId, const std::string& eventName, std::string_view data) override;
    void ReportLogin(int32_t platform, const std::string& openid) override;

    std::string GetRVQUID() override;
    Text GetSessionID() override;
    Text GetSDKVersion() override;
    Text GetStringDeviceInfo(const std::string& key) override;
    int64_t GetLongDeviceInfo(const std::string& key) override;
    bool GetBoolDeviceInfo(const std::string& key) override;
    int32_t SetStringDeviceInfo(const std::string& key, const std::string& value) override;
    int32_t SetStringDeviceInfo(const std::string& key, int64_t value) override;
    int32_t SetStringDeviceInfo(const std::string& key, bool value) override;
    using IRivquel::SetStringDeviceInfo;

private:
    std::mutex m_Lock; // guards the writer, which serves every event
    TBufferWriter m_Writer;
};

} // namespace RVQ
