// Writes and reads the records of message bodies by their field tables.
//
// A record on the wire is its int32 length and its class levels, the most derived first, with 0xFEFE between them.
// A level is its fields in ascending order, each a uint16 (number << 3 | wire type) and a value:
//
//   VarInt           whole numbers, bools and times: zigzag, seven bits a byte, lowest first, 0x80 on all but the last
//   Data32, Data64   float, double; a peer may send whole numbers so, too
//   LengthDelimited  an int32 length and so many bytes: a text with its zero byte, raw bytes, the levels of a record,
//   or
//                    a container: int32 count and, unless that is 0, a byte with the wire type of its elements (two
//                    bytes: of keys and of values), then the elements
//
// Fields that a record does not know are passed over.
#pragma once
#include "src/base/time/time_util.h"
#include "src/net/message/proto_buf_fields.h"
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <algorithm>
#include <stdexcept>

namespace BaseUtil {

class ProtoBufSerializer {
public:
    enum class WireType : uint8_t { LengthDelimited, VarInt, Data32, Data64 };
    static constexpr uint16_t InheritFlag = 0xFEFE; // between two levels; no field has it
    // Off: whole numbers and times are written with a fixed width. Readers take both forms. Set before anything is
    // sent.
    inline static bool USE_VAR_INT32 = true, USE_VAR_INT64 = true;

    template <class T>
    static void SaveStream(const T& obj, NetOutStream& outs)
    {
        Save(obj, outs);
    }
    // Reads into an object that stands: fields that are absent keep their values. Records and containers inside it are
    // replaced. Throws when the bytes do not hold what they promise; the fields before stay read.
    template <class T>
    static void LoadStream(T& obj, NetInStream& ins)
    {
        Part part(ins);
        LoadLevels<typename T::Fields>(obj, part);
    }

    // One field with its head, whatever its number. Another wire type is passed over with a warning.
    template <class V>
    static V& DecodeItem(V& value, int32_t /*index*/, NetInStream& ins)
    {
        uint16_t head = 0;
        ins.Read(head);
        if (const auto wire = static_cast<WireType>(head & 7); !Replace(value, wire, ins))
            skip_buffer(wire, ins);
        return value;
    }

    static uint8_t* to_var_int(int64_t value, uint8_t* to) // answers where it ends
    {
        uint64_t bits = static_cast<uint64_t>(value) << 1 ^ static_cast<uint64_t>(value >> 63);
        for (; bits >= 0x80; bits >>= 7)
            *to++ = static_cast<uint8_t>(bits | 0x80);
        *to++ = static_cast<uint8_t>(bits);
        return to;
    }
    static int64_t from_var_int(NetInStream& ins); // at most 10 bytes
    static void skip_buffer(WireType wire, NetInStream& ins);

private:
    // Exactly the bytes of one length-delimited value, where they lie.
    class Part : private NetBuffer, public NetInStream {
    public:
        explicit Part(NetInStream& ins) : Part(ins, Pass(ins)) {}

    private:
        Part(NetInStream& ins, int32_t length)
            : NetBuffer(ins.Buffer().bytes() + ins.Offset() - length, length, length),
              NetInStream(static_cast<NetBuffer&>(*this))
        {
        }
        static int32_t Pass(NetInStream& ins);
    };

    template <class V>
    static constexpr bool kIsRecord = requires
    {
        typename V::Fields;
    };
    template <class V>
    static constexpr bool kIsMap = requires
    {
        typename V::mapped_type;
    };
    template <class V>
    static constexpr bool kIsSet = requires
    {
        typename V::key_type;
    }
    &&!kIsMap<V>;
    template <class V>
    static WireType WireOf()
    {
        if constexpr (std::is_floating_point_v<V>)
            return sizeof(V) == 8 ? WireType::Data64 : WireType::Data32;
        else if constexpr (std::is_integral_v<V> && sizeof(V) < 8)
            return USE_VAR_INT32 ? WireType::VarInt : WireType::Data32;
        else if constexpr (std::is_integral_v<V> || std::is_same_v<V, time_t>)
            return USE_VAR_INT64 ? WireType::VarInt : WireType::Data64;
        else
            return WireType::LengthDelimited;
    }

    // Numbers and texts, most of every message, go to the stream in one step together with the head of their field: its
    // bookkeeping for every single byte would take longer than all the rest.
    template <class V>
    static constexpr bool kIsPlain =
        std::is_arithmetic_v<V> || std::is_same_v<V, time_t> || std::is_same_v<V, std::string>;
    template <class V>
    static size_t MostBytes(const V& value)
    {
        if constexpr (std::is_same_v<V, std::string>)
            return 4 + value.size() + 1;
        return 10;
    }
    template <class V>
    static uint8_t* Put(const V& value, uint8_t* to)
    {
        if constexpr (std::is_integral_v<V>) {
            const auto whole = static_cast<int64_t>(value);
            return WireOf<V>() == WireType::VarInt ? to_var_int(whole, to)
                                                   : PutBytes(&whole, sizeof(V) < 8 ? 4 : 8, to);
        } else if constexpr (std::is_same_v<V, time_t>)
            return Put<int64_t>(value.AsLong(), to);
        else if constexpr (std::is_floating_point_v<V>)
            return PutBytes(&value, sizeof value, to);
        else {
            const auto length = static_cast<int32_t>(value.size() + 1); // with the zero byte
            return PutBytes(value.c_str(), length, PutBytes(&length, 4, to));
        }
    }
    static uint8_t* PutBytes(const void* from, size_t count, uint8_t* to)
    {
        std::memcpy(to, from, count);
        return to + count;
    }

    template <class V>
    static void Save(const V& value, NetOutStream& outs)
    {
        if constexpr (kIsPlain<V>) {
            outs.WriteUpTo(MostBytes(value), [&](uint8_t* to) { return Put(value, to); });
        } else {
            const int32_t start = outs.Offset();
            outs.Skip(4);
            SaveContent(value, outs);
            const int32_t end = outs.Offset();
            outs.SetOffset(start);
            outs.Write(end - start - 4);
            outs.SetOffset(end);
        }
    }

    template <class V>
    static void SaveContent(const V& value, NetOutStream& outs)
    {
        if constexpr (kIsRecord<V>)
            SaveLevels<typename V::Fields>(value, outs);
        else if constexpr (requires { outs.Write(value, false); }) // raw bytes
            outs.Write(value, false);
        else {
            outs.Write(static_cast<int32_t>(value.size()));
            if (value.empty())
                return;
            if constexpr (kIsMap<V>) {
                outs.Write(static_cast<uint8_t>(WireOf<typename V::key_type>()));
                outs.Write(static_cast<uint8_t>(WireOf<typename V::mapped_type>()));
                for (const auto& [key, item] : value) {
                    Save(key, outs);
                    Save(item, outs);
                }
            } else {
                outs.Write(static_cast<uint8_t>(WireOf<typename V::value_type>()));
                for (const auto& item : value)
                    Save(item, outs);
            }
        }
    }

    template <class L, class T>
    static void SaveLevels(const T& obj, NetOutStream& outs)
    {
        static_assert(L::kInOrder);
        [&]<size_t... I>(std::index_sequence<I...>)
        {
            (SaveField<L, I>(obj, outs), ...);
        }
        (typename L::Slots());
        if constexpr (!std::is_void_v<typename L::Base>) {
            outs.Write(InheritFlag);
            SaveLevels<typename L::Base::Fields>(obj, outs);
        }
    }
    template <class L, size_t I, class T>
    static void SaveField(const T& obj, NetOutStream& outs)
    {
        const auto& value = obj.*L::template Member<I>;
        using V = std::remove_cvref_t<decltype(value)>;
        const uint16_t head = L::template Index<I> << 3 | int(WireOf<V>());
        if constexpr (kIsPlain<V>) {
            outs.WriteUpTo(2 + MostBytes(value), [&](uint8_t* to) { return Put(value, PutBytes(&head, 2, to)); });
        } else {
            outs.Write(head);
            Save(value, outs);
        }
    }

    // Into a fresh value. False: it does not travel with this wire type, and nothing was read.
    template <class V>
    static bool Load(V& value, WireType wire, NetInStream& ins)
    {
        if constexpr (std::is_integral_v<V>) {
            using Wide = std::conditional_t<
                sizeof(V) == 8, V,
                std::conditional_t<std::is_signed_v<V> || std::is_same_v<V, bool>, int32_t, uint32_t>>;
            Wide number = 0;
            if (wire == WireType::VarInt)
                number = static_cast<Wide>(from_var_int(ins));
            else if (wire == (sizeof(Wide) == 8 ? WireType::Data64 : WireType::Data32))
                ins.Read(number);
            else
                return false;
            value = static_cast<V>(number);
            if (!std::is_same_v<V, bool> && value != number)
                throw std::range_error("number out of range " + std::to_string(number));
            return true;
        } else if constexpr (std::is_same_v<V, time_t>) {
            int64_t seconds = 0;
            const bool fits = Load(seconds, wire, ins);
            value = time_t(seconds);
            return fits;
        } else if constexpr (std::is_floating_point_v<V>) {
            if (wire == WireOf<V>())
                ins.Read(value);
            return wire == WireOf<V>();
        } else if constexpr (std::is_same_v<V, std::string>) {
            if (wire != WireType::LengthDelimited)
                return false;
            int32_t length = 0;
            ins.Read(length);
            ins.Read(value, std::max(length, 0) - 1);
            return true;
        } else if constexpr (requires { ins.Read(value); }) {
            if (wire == WireType::LengthDelimited)
                ins.Read(value);
            return wire == WireType::LengthDelimited;
        } else {
            Part part(ins);
            if constexpr (kIsRecord<V>)
                LoadLevels<typename V::Fields>(value, part);
            else
                LoadItems(value, part);
            return true;
        }
    }

    template <class V>
    static void LoadItems(V& value, NetInStream& ins)
    {
        int32_t count = 0;
        ins.Read(count);
        if (count < 1)
            return;
        const WireType wire = ItemWire(ins);
        const WireType wire2 = kIsMap<V> ? ItemWire(ins) : wire;
        if (count > ins.BytesLeft() / LeastBytes(wire))
            throw std::length_error("more items than bytes " + std::to_string(count));
        if constexpr (requires { V::value_type::kMostInList; })
            if (count > V::value_type::kMostInList) {
                WarnTooLong(typeid(typename V::value_type), count);
                count = V::value_type::kMostInList; // the rest lies in this part and is passed over with it
            }
        if constexpr (requires { value.reserve(count); })
            value.reserve(count);
        for (; count > 0; --count) {
            if constexpr (kIsMap<V>) {
                typename V::key_type key{};
                typename V::mapped_type item{};
                LoadItem(key, wire, ins);
                LoadItem(item, wire2, ins);
                if (!value.emplace(std::move(key), std::move(item)).second)
                    throw std::invalid_argument("a key twice");
            } else if constexpr (kIsSet<V>) {
                typename V::key_type item{};
                LoadItem(item, wire, ins);
                value.insert(std::move(item));
            } else {
                LoadItem(value.emplace_back(), wire, ins);
            }
        }
    }
    template <class V>
    static void LoadItem(V& item, WireType wire, NetInStream& ins)
    {
        if (!Load(item, wire, ins))
            throw std::invalid_argument("items of another wire type " + std::to_string(int(wire)));
    }
    static WireType ItemWire(NetInStream& ins);
    static int32_t LeastBytes(WireType wire); // that a value takes

    template <class L, class T>
    static void LoadLevels(T& obj, NetInStream& ins)
    {
        while (ins.BytesLeft() >= 2) {
            uint16_t field = 0;
            ins.Read(field);
            if (field == InheritFlag) { // levels that the record does not have are left unread
                if constexpr (!std::is_void_v<typename L::Base>)
                    LoadLevels<typename L::Base::Fields>(obj, ins);
                return;
            }
            const int index = field >> 3;
            const auto wire = static_cast<WireType>(field & 7);
            const bool isLoaded = [&]<size_t... I>(std::index_sequence<I...>)
            {
                return ((index == L::template Index<I> && Replace(obj.*L::template Member<I>, wire, ins)) || ...);
            }
            (typename L::Slots());
            if (!isLoaded) {
                skip_buffer(wire, ins);
                WarnSkipped(typeid(T), index);
            }
        }
    }
    template <class V>
    static bool Replace(V& field, WireType wire, NetInStream& ins)
    {
        V value{}; // what is absent inside it has its start value, not the old one
        const bool fits = Load(value, wire, ins);
        if (fits)
            field = std::move(value);
        else
            WarnMismatch(typeid(value), wire);
        return fits;
    }

    static void WarnSkipped(const std::type_info& type, int index);
    static void WarnTooLong(const std::type_info& type, int32_t count);
    static void WarnMismatch(const std::type_info& type, WireType wire);
};

} // namespace BaseUtil
