#include "src/for_native_callers/rivquel.h"

#include "src/sdk/adapter/adapter.h"

namespace RVQ {

namespace {
template <class R = void, class... A>
R Call(const char* entry, A... arguments)
{
    static auto* library = new tessel::NativeLibrary("Rivquel");
    return library->Entry<R(A...)>(entry)(arguments...);
}
Text TextOf(char* text) // the library's gift
{
    Text copy = text ? Text(text) : std::nullopt;
    std::free(text);
    return copy;
}
} // namespace

bool TBufferBase::Encode(TBufferWriter& writer) const
{
    try {
        writer.Write(this);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

std::optional<std::string> TBufferBase::Encode() const
{
    TBufferWriter writer;
    return Encode(writer) ? std::optional(std::string(writer.GetBufferData())) : std::nullopt;
}

bool TBufferBase::Decode(std::string_view data)
{
    TBufferReader reader(data);
    return Decode(reader);
}

bool TBufferBase::Decode(TBufferReader& reader)
{
    try {
        BeforeDecode(reader);
        ReadFrom(reader);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

void UserInfo::WriteTo(TBufferWriter& writer) const
{
    for (const Text* text : {&UserID, &NickName, &Region})
        writer.Write(*text);
    for (int32_t number : {AccountType, static_cast<int32_t>(Gender), Age, Level})
        writer.Write(number);
}

void UserInfo::ReadFrom(TBufferReader& reader)
{
    for (Text* text : {&UserID, &NickName, &Region})
        reader.Read(*text);
    int32_t gender = static_cast<int32_t>(Gender);
    for (int32_t* number : {&AccountType, &gender, &Age, &Level})
        reader.Read(*number);
    Gender = static_cast<UserGender>(gender);
}

IRivquel& IRivquel::Instance()
{
    static Rivquel instance;
    return instance;
}

bool Rivquel::Initialize(const std::string& appId, const std::string& appChannel, bool isTest)
{
    return Call<int32_t>("rvq_initialize", appId.c_str(), appChannel.c_str(), int32_t(isTest)) != 0;
}
void Rivquel::ReleaseInstance()
{
    Call("rvq_release_instance");
}
void Rivquel::EnableReport(bool enable)
{
    Call("rvq_enable_report", int32_t(enable));
}
void Rivquel::EnableDeviceInfo(bool enable)
{
    Call("rvq_enable_device_info", int32_t(enable));
}
void Rivquel::SetLogLevel(TLogPriority level)
{
    TLog::Level = level;
    Call("rvq_set_log", static_cast<int32_t>(level));
}
void Rivquel::SetRouterAddress(bool isTest, const std::string& url)
{
    Call("rvq_set_router_address", int32_t(isTest), url.c_str());
}

void Rivquel::ReportEvent(int32_t srcId, const std::string& eventName, const CustomInfo& eventInfo)
{
    std::lock_guard lock(m_Lock);
    m_Writer.Reset();
    const std::string_view data = eventInfo.Encode(m_Writer) ? m_Writer.GetBufferData() : "";
    if (!data.empty())
        Call("rvq_report_event", srcId, eventName.c_str(), static_cast<const void*>(data.data()), int32_t(data.size()),
             int32_t(0));
}

void Rivquel::ReportBinary(int32_t srcId, const std::string& eventName, std::string_view data)
{
    if (data.data())
        Call("rvq_report_event", srcId, eventName.c_str(), static_cast<const void*>(data.data()), int32_t(data.size()),
             int32_t(1));
}

void Rivquel::ReportLogin(int32_t platform, const std::string& openid)
{
    Call("rvq_report_login", platform, openid.c_str());
}

std::string Rivquel::GetRVQUID()
{
    return std::to_string(Call<intptr_t>("rvq_get_uid"));
}
Text Rivquel::GetSessionID()
{
    return TextOf(Call<char*>("rvq_get_session_id"));
}
Text Rivquel::GetSDKVersion()
{
    return TextOf(Call<char*>("rvq_get_sdk_version"));
}
Text Rivquel::GetStringDeviceInfo(const std::string& key)
{
    return TextOf(Call<char*>("rvq_get_string_device_info", key.c_str()));
}
int64_t Rivquel::GetLongDeviceInfo(const std::string& key)
{
    return Call<int64_t>("rvq_get_long_device_info", key.c_str());
}
bool Rivquel::GetBoolDeviceInfo(const std::string& key)
{
    return Call<int32_t>("rvq_get_bool_device_info", key.c_str()) != 0;
}
int32_t Rivquel::SetStringDeviceInfo(const std::string& key, const std::string& value)
{
    return Call<int32_t>("rvq_set_string_device_info", key.c_str(), value.c_str());
}
int32_t Rivquel::SetStringDeviceInfo(const std::string& key, int64_t value)
{
    return Call<int32_t>("rvq_set_long_device_info", key.c_str(), value);
}
int32_t Rivquel::SetStringDeviceInfo(const std::string& key, bool value)
{
    return Call<int32_t>("rvq_set_bool_device_info", key.c_str(), int32_t(value));
}

} // namespace RVQ
