// The values that shaders are given, and the names under which they are given.
#pragma once
#include "engine/assets/texture.h"
#include "engine/core/value.h"

#include <set>

namespace tessel {

// A text, or the id that Shader::PropertyId gave for it. Keep one in a constant where it is used every frame.
class PropertyName {
public:
    PropertyName() = default; // the empty text
    PropertyName(std::string_view text);
    PropertyName(const char* text) : PropertyName(std::string_view(text)) {}
    PropertyName(const std::string& text) : PropertyName(std::string_view(text)) {}
    PropertyName(int id); // throws when no name has it

    int Id() const { return m_Id; } // the same for as long as the process lives
    const std::string& Text() const;
    bool operator==(const PropertyName&) const = default;

private:
    int m_Id = 0;
};

// None, a number, a colour, a vector, a list of vectors, a matrix or a texture. As with Value, what makes or ends one
// stands in the source.
class ShaderValue {
public:
    ShaderValue();
    ShaderValue(const ShaderValue&);
    ShaderValue(ShaderValue&&) noexcept;
    ShaderValue& operator=(const ShaderValue&);
    ShaderValue& operator=(ShaderValue&&) noexcept;
    ~ShaderValue();

    ShaderValue(std::nullptr_t) : ShaderValue() {}
    ShaderValue(float number);
    template <class T>
    requires std::is_arithmetic_v<T> ShaderValue(T number) : ShaderValue(static_cast<float>(number)) {}
    ShaderValue(Color color);
    ShaderValue(Vec2 vector) : ShaderValue(Vec4(vector, 0, 0)) {}
    ShaderValue(Vec3 vector) : ShaderValue(Vec4(vector, 0)) {}
    ShaderValue(Vec4 vector);
    ShaderValue(std::vector<Vec4> vectors);
    ShaderValue(const Matrix& matrix);
    ShaderValue(Texture* texture);
    template <class T>
    ShaderValue(const Ref<T>& texture) : ShaderValue(static_cast<Texture*>(texture.Get()))
    {
    }
    ShaderValue(const Value& value); // none when it is nothing of the above

    bool IsNone() const; // a destroyed texture too
    // float, int, Color, Vec4, std::vector<Vec4>, Matrix or Texture*; T{} when it is something else. Colours and
    // vectors read as each other.
    template <class T>
    T To() const
    {
        if constexpr (std::is_arithmetic_v<T>)
            return static_cast<T>(As<float>());
        else
            return As<T>();
    }
    std::string ToText() const;
    bool operator==(const ShaderValue& other) const;

private:
    friend struct Pass<ShaderValue>;
    template <class T>
    T As() const;

    std::variant<std::monostate, float, Color, Vec4, std::vector<Vec4>, Matrix, Ref<Texture>> m_Data;
};
extern template float ShaderValue::As() const;
extern template Color ShaderValue::As() const;
extern template Vec4 ShaderValue::As() const;
extern template std::vector<Vec4> ShaderValue::As() const;
extern template Matrix ShaderValue::As() const;
extern template Texture* ShaderValue::As() const;

// Values by name, in the order of their first writing.
class PropertyBlock {
public:
    PropertyBlock();
    PropertyBlock(const PropertyBlock&);
    PropertyBlock(PropertyBlock&&) noexcept;
    PropertyBlock& operator=(const PropertyBlock&);
    PropertyBlock& operator=(PropertyBlock&&) noexcept;
    ~PropertyBlock();

    void Set(PropertyName name, ShaderValue value);
    void Unset(PropertyName name);
    void SetAll(const PropertyBlock& other); // its values go before those that are here
    ShaderValue Get(PropertyName name) const;
    bool Has(PropertyName name) const { return Find(name) != nullptr; }
    const ShaderValue* Find(PropertyName name) const;
    void Clear();
    bool IsEmpty() const { return m_Entries.empty(); }
    const auto& Entries() const { return m_Entries; }

private:
    std::vector<std::pair<PropertyName, ShaderValue>> m_Entries;
};

using Keywords = std::set<std::string, std::less<>>;
void SetKeywordIn(Keywords& keywords, const std::string& keyword, bool on);

void DescribePropertyBlock();

template <>
struct Pass<PropertyName> {
    static bool Read(Stack& s, int i, PropertyName& to);
    static void Write(Stack& s, PropertyName name) { s.m_Do->PushText(s, name.Text()); }
};
// Files write a vector or a colour as up to four numbers, a matrix as sixteen.
template <>
struct Pass<ShaderValue> {
    static bool Read(Stack& s, int i, ShaderValue& to);
    static void Write(Stack& s, const ShaderValue& value);
};
// Also a table of values by name.
template <>
struct Pass<PropertyBlock> {
    static bool Read(Stack& s, int i, PropertyBlock& to);
    static void Write(Stack& s, const PropertyBlock& block);
};

template <>
inline constexpr Form kForm<PropertyName> = Word("text or id");
template <>
inline constexpr Form kForm<ShaderValue> = Word("shader value");
template <>
inline constexpr Form kForm<PropertyBlock> = Word("PropertyBlock or table");

} // namespace tessel
