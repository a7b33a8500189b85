/*
 * Makes, sends and describes the tokens that name a peer by type, serial and a 64-bit id. For a
 * service the id is itself a short text, the service name and a number, packed one character to a
 * byte; for a client it is a plain number. Tokens are written and read field by field in one fixed
 * order, and the last part offers all this to scripts.
 */
#include "src/net/transport/connections/net_token.h"

#include "engine/data/text.h"

#include <stdexcept>

namespace BaseUtil {

namespace {
// The macro takes the enumerator and its text from one word, so the two cannot differ. ToString()
// and the script constants both use this table: a type that is not listed prints as its number and
// is unknown to scripts.
constexpr std::pair<NetTokenType, const char*> kTypes[] = {
#define TYPE(name)                                                                                                     \
    {                                                                                                                  \
        NetTokenType::name, #name                                                                                      \
    }
    TYPE(TOKEN_UNKNOW),      TYPE(TOKEN_OUTER_BEGIN), TYPE(TOKEN_CLIENT),   TYPE(TOKEN_OUTER_END),
    TYPE(TOKEN_INNER_BEGIN), TYPE(TOKEN_TRANSMIT),    TYPE(TOKEN_GATEWAY),  TYPE(TOKEN_DB),
    TYPE(TOKEN_GAME),        TYPE(TOKEN_MISC),        TYPE(TOKEN_UNIQUE),   TYPE(TOKEN_THIRD),
    TYPE(TOKEN_MATCH),       TYPE(TOKEN_ROOM),        TYPE(TOKEN_BULLETIN), TYPE(TOKEN_MATCH_QUEUE),
    TYPE(TOKEN_AUTH),        TYPE(TOKEN_INNER_END),   TYPE(TOKEN_OTHER),    TYPE(TOKEN_GMTOOL),
    TYPE(TOKEN_TEST),
#undef TYPE
};
} // namespace

std::string ToString(NetTokenType type)
{
    for (auto& [known, name] : kTypes)
        if (known == type)
            return name;
    return std::to_string(static_cast<int32_t>(type));
}

NetToken& NetToken::CtorFromArg(NetTokenType newType, int16_t newSerial, int64_t id)
{
    type = static_cast<int16_t>(newType);
    serial = newSerial;
    token_id = id;
    return *this;
}

NetToken& NetToken::CtorFromSvr(NetTokenType newType, const std::string& svc, int64_t id)
{
    // The serial is 0, as the name and number alone tell services apart. "db" with 12 becomes
    // "db0012" and is packed into the id.
    return CtorFromArg(newType, 0, GenTokenID(MakeTokenDesc(svc, id)));
}

NetToken& NetToken::CtorFromToken(const NetToken& token)
{
    return CtorFromArg(token.Type(), token.serial, token.token_id);
}

std::string NetToken::MakeTokenDesc(const std::string& svc, int64_t id)
{
    // The number is padded to four digits at least. Since GenTokenID() takes eight bytes, four
    // remain for the name, and fewer once the number passes 9999.
    return svc + tessel::Format("{0:D4}", id);
}

// Puts the first character into the highest byte and leaves unused low bytes zero: "AB" gives
// 0x4142000000000000. A text of more than eight bytes throws, as cutting it could make two
// services share an id.
int64_t NetToken::GenTokenID(const std::string& text)
{
    if (text.size() > sizeof(int64_t))
        throw std::length_error("token descriptor too long: " + text);
    uint64_t id = 0;
    // The step through uint8_t keeps a negative char from spreading its sign over the bytes above
    // it.
    for (size_t i = 0; i < text.size(); ++i)
        id |= uint64_t(uint8_t(text[i])) << (56 - 8 * i);
    return static_cast<int64_t>(id);
}

std::string NetToken::TokenDesc() const
{
    // A client's id was never packed from text, so it is shown as a decimal number.
    if (IsType(NetTokenType::TOKEN_CLIENT))
        return std::to_string(token_id);
    std::string text(8, '\0');
    for (size_t i = 0; i < 7; ++i) {
        const auto byte = static_cast<uint8_t>(uint64_t(token_id) >> (56 - 8 * i));
        text[i] = byte < 0x80 ? static_cast<char>(byte) : '?'; // a peer may send anything
    }
    return text;
}

void NetToken::ToStream(NetOutStream& outs) const
{
    // FromStream() must read the same fields in the same order and widths; a change here needs one
    // there and in every peer.
    outs.Write(type);
    outs.Write(serial.load());
    outs.Write(token_id);
}

void NetToken::FromStream(NetInStream& ins)
{
    // The serial cannot be read in place, so it goes through a plain number first.
    int16_t number = 0;
    ins.Read(type);
    ins.Read(number);
    serial = number;
    ins.Read(token_id);
}

int32_t NetToken::GetHashCode() const
{
    // Type and serial share 32 bits, type on top: type 1 with serial 2 gives 0x00010002. Without
    // the unsigned casts a negative serial would overwrite the type's half. The value depends on
    // the library's std::hash, so it is not one to store or send.
    return static_cast<int32_t>(std::hash<int64_t>()(token_id) ^ (uint16_t(type) << 16 | uint16_t(serial.load())));
}

std::string NetToken::ToString() const
{
    std::string desc = TokenDesc();
    // Short texts are filled up with zero bytes, which would otherwise end up in logs.
    std::erase(desc, '\0');
    return "type " + BaseUtil::ToString(Type()) + ", desc " + desc;
}

void DescribeNetToken()
{
    auto types = tessel::Describe<NetTokenType>("BaseUtil.NetTokenType");
    for (auto& [type, name] : kTypes)
        types.Constant(name, type);
    // Scripts may hand a stream on, but neither make nor read one.
    tessel::Describe<NetInStream>("BaseUtil.NetInStream");
    tessel::Describe<NetOutStream>("BaseUtil.NetOutStream");
    // Equals comes in two forms, so that a script may compare a token with anything: null and
    // values of other kinds answer false. NewBySerial takes a wide number because scripts may hold
    // the serial unsigned; 65535 becomes -1.
    tessel::Describe<NetToken>("BaseUtil.NetToken")
        .New<>()
        .New<NetTokenType, int16_t, int64_t>()
        .New<NetTokenType, std::string, int64_t>()
        .New<NetToken>()
        .Method("ResetSelf", &NetToken::ResetSelf)
        .Method("CtorFromArg", &NetToken::CtorFromArg)
        .Method("CtorFromSvr", &NetToken::CtorFromSvr)
        .Method("CtorFromToken", &NetToken::CtorFromToken)
        .Static(
            "NewBySerial", // of a serial the lower 16 bits count
            +[](NetTokenType type, int64_t serial, int64_t id) { return NetToken(type, int16_t(serial), id); })
        .Static("GenTokenID", &NetToken::GenTokenID)
        .Static("MakeTokenDesc", &NetToken::MakeTokenDesc)
        .Method(
            "ToStream", +[](NetToken& self, NetOutStream* outs) { self.ToStream(Given(outs)); })
        .Method(
            "FromStream", +[](NetToken& self, NetInStream* ins) { self.FromStream(Given(ins)); })
        .Method("IsType", &NetToken::IsType)
        .Method("TokenDesc", &NetToken::TokenDesc)
        .Method("GetHashCode", &NetToken::GetHashCode)
        .Method(
            "Equals", +[](NetToken& self, const NetToken* other) { return other && self == *other; })
        .Method(
            "Equals", +[](NetToken&, tessel::Value /*other*/) { return false; })
        .Method("ToString", &NetToken::ToString)
        .Method("__tostring", &NetToken::ToString)
        .Property("Type", &NetToken::Type)
        .Property("serial", &NetToken::Serial, &NetToken::SetSerial)
        .Data("type", &NetToken::type)
        .Data("token_id", &NetToken::token_id);
}

} // namespace BaseUtil
