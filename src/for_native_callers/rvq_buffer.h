// The record format of data reports: fields one after another in a fixed order, big-endian, without ids, tags or a
// header.
//
//   truth value, byte        1 byte
//   int16, int32, int64      2, 4, 8 bytes
//   text, bytes              int32 length, then the bytes; none is written as length 0
//   list, map                int32 count, then the items (of a map: key, value), each as a generic value
//   record                   its fields, inline; none writes nothing
//
// A generic value widens unsigned numbers: uint16 takes 4 bytes, uint32 takes 8. They are read at their own
// width, so a reader asks for int32 and int64 there. A value that is none has no generic form.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace RVQ {

using Text = std::optional<std::string>;

class TBufferWriter;
class TBufferReader;

struct TBufferBase {
    virtual ~TBufferBase() = default;
    virtual void WriteTo(TBufferWriter& writer) const = 0;
    virtual void ReadFrom(TBufferReader& reader) = 0;
    // A prefix, for records that have one.
    virtual void BeforeEncode(TBufferWriter&) const {}
    virtual void BeforeDecode(TBufferReader&) {}

    bool Encode(TBufferWriter& writer) const;  // false when a value has no encoding
    std::optional<std::string> Encode() const; // none then
    bool Decode(TBufferReader& reader);        // false for damaged data
    bool Decode(std::string_view data);
};

class TBufferWriter {
public:
    explicit TBufferWriter(size_t capacity = 128) { m_Bytes.reserve(capacity); }

    template <class T>
    requires std::is_integral_v<T>
    void Write(T value)
    {
        for (size_t i = sizeof(T); i-- > 0;)
            m_Bytes += static_cast<char>(
                static_cast<std::make_unsigned_t<std::conditional_t<std::is_same_v<T, bool>, char, T>>>(value) >>
                (8 * i));
    }
    void Write(const Text& text)
    {
        Write(static_cast<int32_t>(text ? text->size() : 0));
        m_Bytes += text.value_or("");
    }
    void Write(const TBufferBase* record)
    {
        if (!record)
            return;
        record->BeforeEncode(*this);
        record->WriteTo(*this);
    }
    template <class T>
    void Write(const std::vector<T>& list)
    {
        Write(static_cast<int32_t>(list.size()));
        for (const T& item : list)
            WriteGeneric(item);
    }
    template <class K, class V>
    void Write(const std::map<K, V>& map)
    {
        Write(static_cast<int32_t>(map.size()));
        for (auto& [key, value] : map) {
            WriteGeneric(key);
            WriteGeneric(value);
        }
    }

    void Reset() { m_Bytes.clear(); } // the memory stays
    std::string_view GetBufferData() const { return m_Bytes; }
    int32_t
    GetBufferData(std::span<char> buffer) const // how many bytes were copied; -1, and none, when it is too short
    {
        return buffer.size() < m_Bytes.size() ? -1 : static_cast<int32_t>(m_Bytes.copy(buffer.data(), buffer.size()));
    }
    void Reserve(size_t len) // room for so many more
    {
        if (m_Bytes.capacity() - m_Bytes.size() < len)
            m_Bytes.reserve((m_Bytes.capacity() + len) * 2);
    }

private:
    template <class T>
    void WriteGeneric(const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            Write(static_cast<int32_t>(value));
        else if constexpr (std::is_same_v<T, uint16_t>)
            Write(static_cast<int32_t>(value));
        else if constexpr (std::is_same_v<T, uint32_t>)
            Write(static_cast<int64_t>(value));
        else if constexpr (requires { *value; }) // a text or a record that may be none
            value ? WriteGeneric(*value) : throw std::invalid_argument("a missing value has no place in a list or map");
        else if constexpr (std::is_same_v<T, std::string>)
            Write(Text(value));
        else if constexpr (std::is_base_of_v<TBufferBase, T>)
            Write(&value);
        else
            Write(value);
    }

    std::string m_Bytes;
};

// At the end numbers read as 0 and leave their destination; a value that is only partly there throws.
class TBufferReader {
public:
    explicit TBufferReader(std::string_view bytes = {}) : m_Bytes(bytes) {} // not copied
    void Reset() { *this = TBufferReader(); }

    template <class T>
    requires std::is_integral_v<T> T Read(T& to)
    {
        if (m_Position >= m_Bytes.size()) {
            if constexpr (std::is_same_v<T, bool>)
                to = false;
            return 0;
        }
        uint64_t number = 0;
        for (char byte : Take(sizeof(T)))
            number = number << 8 | static_cast<uint8_t>(byte);
        return to = static_cast<T>(number);
    }
    void Read(TBufferBase& to) { to.Decode(*this); } // a damaged one ends where it broke off; what follows is read on
    bool Read(Text& to)                              // false, and the destination stays, for an empty one
    {
        int32_t length = 0;
        if (Read(length) <= 0)
            return false;
        to = std::string(Take(static_cast<size_t>(length)));
        return true;
    }
    template <class K, class V>
    bool Read(std::map<K, V>& to) // false, and the destination stays, for an empty one
    {
        int32_t count = 0;
        if (Read(count) <= 0)
            return false;
        std::map<K, V> map;
        for (int32_t i = 0; i < count; ++i) {
            if (m_Position >= m_Bytes.size()) // a count from outside must not go on without bytes
                throw std::out_of_range("the map ends before its count");
            K key = ReadGeneric<K>();
            bool isMissing = false;
            if constexpr (std::is_same_v<K, std::string> || std::is_same_v<K, Text>)
                isMissing = key == K();
            if (isMissing || !map.emplace(std::move(key), ReadGeneric<V>()).second)
                throw std::invalid_argument("a key is missing or stands twice");
        }
        to = std::move(map);
        return true;
    }
    template <class T>
    void Read(std::vector<T>& to)
    {
        int32_t count = 0;
        Read(count);
        to.clear();
        for (int32_t i = 0; i < count; ++i) {
            const size_t before = m_Position;
            to.push_back(ReadGeneric<T>());
            if (m_Position == before) // also behind a damaged record, which does not throw
                throw std::out_of_range("the list ends before its count");
        }
    }

private:
    template <class T>
    T ReadGeneric()
    {
        if constexpr (std::is_enum_v<T>) {
            return static_cast<T>(ReadGeneric<int32_t>());
        } else if constexpr (std::is_same_v<T, std::string>) {
            return ReadGeneric<Text>().value_or("");
        } else if constexpr (requires { typename T::element_type; }) {
            return T(new typename T::element_type(ReadGeneric<typename T::element_type>()));
        } else {
            T value{};
            Read(value);
            return value;
        }
    }

    std::string_view Take(size_t size)
    {
        if (size > m_Bytes.size() - m_Position)
            throw std::out_of_range("the data ends inside a value");
        m_Position += size;
        return m_Bytes.substr(m_Position - size, size);
    }

    std::string_view m_Bytes;
    size_t m_Position = 0;
};

} // namespace RVQ
