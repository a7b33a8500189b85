// One request to the publisher's account-deletion service:
//
//   POST
//   <DSRUrl>/data/v1/dsr/query?channelid=4&gameid=7&os=1&seq=12374abc&source=0&timezone=8&ts=123&version=1.2.3&sig=…
//   {"openid":"abc"}
//
// `ts` counts seconds from 1970 to the device's local time; `seq` is ts, game id, channel id and open id in a row;
// `sig` is the MD5 of the path with its "?", the query before "&sig", the body, and the SDK's key.
#pragma once
#include "engine/core/routine.h"

#include <cstdint>
#include <optional>
#include <string>

enum class DSRStatus : int32_t { NoRecord, SilentPeriod, DeletSucc, DeletIng, DeletFail };

struct DSRRespCancelInfo {
    int32_t ret = 0; // 0: done
    std::string msg;
};

struct DSRResponseInfo : DSRRespCancelInfo {
    int32_t status = 0;                                      // DSRStatus
    std::string created_at, target_destroy_at, destroyed_at; // seconds, in decimal
    std::string seq;
};

class DSRRequest {
public:
    static constexpr const char *kQuery = "/data/v1/dsr/query?", *kCancel = "/data/v1/dsr/cancel?";

    DSRRequest(const std::string& path, int32_t channelId, const std::string& openId);

    tessel::Routine HttpReqDSR(); // at most five seconds; the request outlives the routine
    // The reply as one of the two records; none when there was none, or it is no such record.
    template <class T>
    std::optional<T> LoadBuffer() const;

private:
    std::string m_Url; // up to the signature
    std::string m_Signature, m_Body, m_Reply;
};

void DescribeDSRReplies();
