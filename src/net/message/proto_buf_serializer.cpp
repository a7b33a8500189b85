/*
 * Holds the parts of the serializer that do not depend on a field's type: decoding whole numbers,
 * passing over values and reporting oddities. The templates in the header call these while they
 * walk a record.
 */
#include "src/net/message/proto_buf_serializer.h"

#include "engine/core/type.h"
#include "src/net/transport/log_net.h"

namespace BaseUtil {

int64_t ProtoBufSerializer::from_var_int(NetInStream& ins)
{
    uint64_t bits = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        uint8_t byte = 0;
        ins.Read(byte);
        // Undoes the seven-bit groups and then the zigzag: D8 04 gives 0x58 + (4 << 7) = 600,
        // hence 300, and 05 gives -3. Of a tenth byte only the lowest bit still fits.
        bits |= static_cast<uint64_t>(byte & 0x7F) << shift;
        if (byte < 0x80)
            return static_cast<int64_t>(bits >> 1 ^ (0 - (bits & 1)));
    }
    throw std::range_error("number without end");
}

void ProtoBufSerializer::skip_buffer(WireType wire, NetInStream& ins)
{
    // Building a Part moves the reader behind the value. Wire types 4 to 7 match no branch and
    // take no bytes.
    if (wire == WireType::LengthDelimited)
        Part{ins};
    else if (wire == WireType::VarInt)
        from_var_int(ins);
    else if (wire == WireType::Data32)
        ins.Skip(4);
    else if (wire == WireType::Data64)
        ins.Skip(8);
}

// Runs before the constructor asks for the offset, which is why that subtracts the length to find
// the start.
int32_t ProtoBufSerializer::Part::Pass(NetInStream& ins)
{
    int32_t length = 0;
    ins.Read(length);
    return ins.Skip(length);
}

ProtoBufSerializer::WireType ProtoBufSerializer::ItemWire(NetInStream& ins)
{
    uint8_t wire = 0;
    ins.Read(wire);
    return static_cast<WireType>(wire);
}

int32_t ProtoBufSerializer::LeastBytes(WireType wire)
{
    // A delimited value has at least its four length bytes. LoadItems divides by this to refuse
    // impossible counts before it reserves memory.
    return wire == WireType::VarInt ? 1 : wire == WireType::Data64 ? 8 : 4;
}

void ProtoBufSerializer::WarnSkipped(const std::type_info& type, int index)
{
    // A known field with an unfit wire type gets here too, after WarnMismatch.
    LogNet::Warning("LoadItemFromStream {0}[{1}] skiped!", tessel::ClassName(type), index);
}

void ProtoBufSerializer::WarnTooLong(const std::type_info& type, int32_t count)
{
    LogNet::Warning("a list of {0} {1}: only its begin is read", count, tessel::ClassName(type));
}

void ProtoBufSerializer::WarnMismatch(const std::type_info& type, WireType wire)
{
    // In the order of WireType, whose value is the index.
    static constexpr std::string_view names[] = {"LengthDelimited", "VarInt", "Data32", "Data64"};
    const auto number = static_cast<size_t>(wire); // up to 7
    LogNet::Warning("type does not match {0} vs {1}", tessel::ClassName(type),
                    number < std::size(names) ? names[number] : std::string_view("none"));
}

} // namespace BaseUtil
