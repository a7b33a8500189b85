// Names an end point behind the router. 12 bytes on the wire: int16 type, int16 serial, int64 token_id.
#pragma once
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <atomic>

namespace BaseUtil {

enum class NetTokenType : int32_t {
    TOKEN_UNKNOW = -1,
    TOKEN_OUTER_BEGIN = 0,
    TOKEN_CLIENT = 1,
    TOKEN_OUTER_END = 2,
    TOKEN_INNER_BEGIN = 50,
    TOKEN_TRANSMIT = 51,
    TOKEN_GATEWAY = 52,
    TOKEN_DB = 53,
    TOKEN_GAME = 54,
    TOKEN_MISC = 56,
    TOKEN_UNIQUE = 57,
    TOKEN_THIRD = 60,
    TOKEN_MATCH = 62,
    TOKEN_ROOM = 63,
    TOKEN_BULLETIN = 66,
    TOKEN_MATCH_QUEUE = 67,
    TOKEN_AUTH = 68,
    TOKEN_INNER_END = 69,
    TOKEN_OTHER = 512,
    TOKEN_GMTOOL = 513,
    TOKEN_TEST = 1000,
};
std::string ToString(NetTokenType type);

class NetToken {
public:
    NetToken() = default;
    NetToken(NetTokenType type, int16_t serial, int64_t token_id) { CtorFromArg(type, serial, token_id); }
    NetToken(NetTokenType type, const std::string& svc, int64_t id) { CtorFromSvr(type, svc, id); }
    NetToken(const NetToken& token) { CtorFromToken(token); }
    NetToken& operator=(const NetToken& token) { return CtorFromToken(token); }

    NetToken& CtorFromArg(NetTokenType type, int16_t serial, int64_t token_id);
    NetToken& CtorFromSvr(NetTokenType type, const std::string& svc, int64_t id);
    NetToken& CtorFromToken(const NetToken& token);
    void ResetSelf() { CtorFromToken(NetToken()); }

    static std::string MakeTokenDesc(const std::string& svc, int64_t id); // "abc" and 1 make "abc0001"
    // The text's bytes from the top of the id down. Throws std::length_error for more than eight.
    static int64_t GenTokenID(const std::string& text);
    std::string TokenDesc() const; // the id of a client; else seven bytes of text and a zero

    bool IsType(NetTokenType other) const { return static_cast<int16_t>(other) == type; }
    NetTokenType Type() const { return static_cast<NetTokenType>(type); }

    void ToStream(NetOutStream& outs) const;
    void FromStream(NetInStream& ins); // throws when the stream is too short
    std::string ToString() const;      // "type TOKEN_GAME, desc abc0001"
    int32_t GetHashCode() const;
    bool operator==(const NetToken& other) const
    {
        return type == other.type && serial == other.serial && token_id == other.token_id;
    }

    int16_t type = -1;
    int64_t token_id = 0;
    int16_t Serial() const { return serial; }
    void SetSerial(int16_t value) { serial = value; }

private:
    std::atomic<int16_t> serial = 0; // the link counts its registrations in it, on the network thread
};

void DescribeNetToken();

} // namespace BaseUtil
