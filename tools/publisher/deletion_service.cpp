/*
 * Answers signed queries and cancellations of account deletions from one played state that holds
 * for all accounts, less those that have cancelled since it was set. Answer checks the signature
 * first, then works out the account's status, then picks the reply by the path. Play and SetKey
 * may change the state between requests, and one lock covers each call as a whole.
 */
#include "tools/publisher/deletion_service.h"

#include "engine/data/digest.h"
#include "engine/data/json.h"

#include <ctime>
#include <map>

using tessel::Json;

namespace {

constexpr int kNoRecord = 0, kPending = 1;
constexpr int64_t kWaitingPeriod = 14 * 86400; // seconds
// "firm" reports the same status as "pending", so Answer tells them apart by name. "nonsense" is
// answered before its status is looked up; its entry lets Play accept the name.
const std::map<std::string, int> kStatusOfPlay{{"none", kNoRecord},    {"pending", kPending}, {"deleted", 2},
                                               {"deleting", 3},        {"failed", 4},         {"firm", kPending},
                                               {"nonsense", kNoRecord}};

tessel::Map Outcome(int ret, const char* msg)
{
    tessel::Map reply;
    reply["ret"] = ret;
    reply["msg"] = msg;
    return reply;
}

} // namespace

void DeletionService::SetKey(std::string sdkKey)
{
    std::lock_guard lock(m_Lock);
    m_Key = std::move(sdkKey);
}

bool DeletionService::Play(const std::string& name, int64_t askedAgo)
{
    if (!kStatusOfPlay.contains(name))
        return false;
    std::lock_guard lock(m_Lock);
    m_Play = name;
    m_AskedAgo = askedAgo;
    m_Cancelled.clear();
    return true;
}

// Reads the key without locking: the caller holds m_Lock, which cannot be taken twice.
std::optional<std::string> DeletionService::SignedAccount(const std::string& target, const std::string& body) const
{
    const std::string mark = "&sig=";
    const size_t at = target.find(mark);
    // The signature must come last in the target, since all that follows the mark is compared. It
    // is the MD5 of the target before the mark, the body and the key, joined in that order.
    if (at == target.npos ||
        target.substr(at + mark.size()) != tessel::Digest::Md5Hex(target.substr(0, at) + body + m_Key))
        return std::nullopt;
    const auto members = Json::Read<std::map<std::string, std::string>>(body);
    return members && members->contains("openid") ? std::optional(members->at("openid")) : std::nullopt;
}

std::string DeletionService::Answer(const std::string& target, const std::string& body)
{
    std::lock_guard lock(m_Lock);
    if (m_Play == "nonsense")
        return "<html>We are moving house.</html>";
    const auto account = SignedAccount(target, body);
    if (!account)
        return Json::Write(Outcome(1, "the signature is wrong, or no account is named"));
    // A cancelled account counts as having no record, so cancelling it a second time is refused.
    const int status = m_Cancelled.contains(*account) ? kNoRecord : kStatusOfPlay.at(m_Play);
    if (target.starts_with("/data/v1/dsr/cancel?")) {
        if (status != kPending || m_Play == "firm")
            return Json::Write(Outcome(2, "this deletion cannot be cancelled"));
        m_Cancelled.insert(*account);
        return Json::Write(Outcome(0, "cancelled"));
    }
    if (!target.starts_with("/data/v1/dsr/query?"))
        return Json::Write(Outcome(3, "no such request"));
    // With m_AskedAgo at 86400 the request was made a day ago, and the deletion falls due 13 days
    // from now.
    const int64_t asked = std::time(nullptr) - m_AskedAgo;
    tessel::Map reply = Outcome(0, "success");
    reply["status"] = status;
    reply["created_at"] = std::to_string(status == kNoRecord ? 0 : asked);
    reply["target_destroy_at"] = std::to_string(status == kNoRecord ? 0 : asked + kWaitingPeriod);
    return Json::Write(reply);
}
