/*
 * Asks the account-deletion service about one account, or to cancel its deletion, and reads the
 * reply. The constructor fixes URL, body and signature, HttpReqDSR sends them and keeps the reply,
 * and LoadBuffer turns that into a record. LoadBuffer therefore has something to read only after
 * HttpReqDSR has been awaited to its end. DescribeDSRReplies ties the JSON names to the fields of
 * the two records.
 */
#include "src/login/account/dsr_request.h"

#include "engine/data/digest.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/system_info.h"
#include "engine/http/http_client.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/app/platform_tool.h"
#include "src/base/log/log_wrapper.h"

using tessel::DateTime, tessel::Format, tessel::Json;

namespace {

constexpr double kTimeout = 5;          // seconds
constexpr size_t kMostReply = 64 << 10; // bytes; a true one has a few hundred

// Percent-encodes by byte, so "a b" becomes "a%20b" and a UTF-8 "é" becomes "%C3%A9". The bytes
// are unsigned because std::isalnum is undefined for negative values, and the limit of 128 keeps
// the locale from letting other letters through.
std::string Escaped(const std::string& value)
{
    std::string text;
    for (unsigned char byte : value)
        if (byte < 128 && (std::isalnum(byte) || byte == '-' || byte == '.' || byte == '_' || byte == '~'))
            text += char(byte);
        else
            text += Format("%{0:X2}", int(byte));
    return text;
}

int32_t GetDSROS()
{
    return PlatformTool::IsAndroid() ? 1 : PlatformTool::IsIos() ? 2 : 5;
}

std::string GetDSRCommonQUERY(int32_t channelId, const std::string& openId)
{
    // Read once, so that `ts` and the start of `seq` name the same second.
    const int64_t now = (DateTime::Now().m_Ticks - DateTime::kUnixEpoch) / DateTime::kTicksPerSecond;
    const std::string gameId = AppConfig::GameID();
    const std::string sequence = Format("{0}{1}{2}{3}", now, gameId, channelId, openId);
    // The signature covers this very text, so a change to the order, the names or the escaping
    // changes the signature too.
    return Format("channelid={0}&gameid={1}&os={2}&seq={3}&source=0&timezone={4}&ts={5}&version={6}", channelId,
                  Escaped(gameId), GetDSROS(), Escaped(sequence), tessel::SystemInfo::GetBaseUtcOffset() / 60, now,
                  Escaped(EngineGameHelper::CurrentAppVersion()));
}

} // namespace

DSRRequest::DSRRequest(const std::string& path, int32_t channelId, const std::string& openId)
    : m_Body("{\"openid\":" + Json::Write(openId) + "}")
{
    // The signed text starts at the path: neither the host nor "&sig=" belongs to it. m_Body is
    // part of it and is ready by now, since the initializer list runs before this block.
    const std::string target = path + GetDSRCommonQUERY(channelId, openId);
    m_Url = AppConfig::DSRUrl() + target + "&sig=";
    m_Signature = tessel::Digest::Md5Hex(target + m_Body + AppConfig::QOVASDKKey());
}

tessel::Routine DSRRequest::HttpReqDSR()
{
    // With its signature, anybody who reads the log could send the request again.
    LogWrapper::LogInfo("[QOVA] HttpReqDSR:", "headInfo=" + m_Url + "***, bodyInfo=" + m_Body);
    // The complete URL comes together only here, after the log line has been written.
    const auto request = std::make_shared<tessel::HttpRequest>(m_Url + m_Signature);
    request->m_Method = "POST";
    request->m_Headers = {"Content-Type: application/json", "Transfer-Encoding: UTF-8, chunked"};
    request->m_Body = m_Body;
    request->m_Timeout = kTimeout;
    request->m_MostBytes = kMostReply;
    tessel::HttpClient::Shared().Send(request);
    co_await request;
    // On failure m_Reply stays empty, which LoadBuffer reports as no record. When the client gives
    // no error text, the HTTP status is logged in its place, as in "status 503".
    if (request->Succeeded())
        m_Reply = request->m_Response;
    else
        LogWrapper::LogError("[QOVA] HttpReqDSR:",
                             request->m_Error.empty() ? Format("status {0}", request->m_Status) : request->m_Error);
    LogWrapper::LogInfo("[QOVA] HttpReqDSR:", "result=" + m_Reply);
}

template <class T>
std::optional<T> DSRRequest::LoadBuffer() const
{
    // HttpReqDSR has already logged why there is no reply, so this adds no second error.
    if (m_Reply.empty())
        return std::nullopt;
    // "{}" must not pass for `ret` 0, which says that the deletion was cancelled.
    const auto parsed = Json::Parse(m_Reply);
    // `members` points into `parsed`, which has to live as long as it is used. A reply such as
    // "[]" leaves it null.
    const tessel::Map* members = parsed ? parsed->template As<tessel::Map>() : nullptr;
    std::string reason = "the reply is no JSON object with a \"ret\"";
    const auto record = members && members->Find("ret") ? Json::Read<T>(m_Reply, &reason) : std::nullopt;
    if (!record)
        LogWrapper::LogError("[QOVA] LoadBuffer:", reason);
    return record;
}
// The template's body is in this source file, so another record type needs its own line here, or
// its callers will not link.
template std::optional<DSRResponseInfo> DSRRequest::LoadBuffer() const;
template std::optional<DSRRespCancelInfo> DSRRequest::LoadBuffer() const;

void DescribeDSRReplies()
{
    tessel::Describe<DSRRespCancelInfo>("DSRRespCancelInfo")
        .Data("ret", &DSRRespCancelInfo::ret)
        .Data("msg", &DSRRespCancelInfo::msg);
    // Names its base as the second type and lists only its own fields; `ret` and `msg` are
    // described with the base.
    tessel::Describe<DSRResponseInfo, DSRRespCancelInfo>("DSRResponseInfo")
        .Data("status", &DSRResponseInfo::status)
        .Data("created_at", &DSRResponseInfo::created_at)
        .Data("target_destroy_at", &DSRResponseInfo::target_destroy_at)
        .Data("destroyed_at", &DSRResponseInfo::destroyed_at)
        .Data("seq", &DSRResponseInfo::seq);
}
