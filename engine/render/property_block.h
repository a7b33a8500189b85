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

// None, a number, a colour, a vector, a list of vectors, a matrix or a texture.
class ShaderValue {
public:
    ShaderValue(std::nullptr_t = nullptr) {}
    template <class T>
    requires std::is_arithmetic_v<T> ShaderValue(T number) : m_Data(static_cast<float>(number)) {}
    ShaderValue(Color color) : m_Data(color) {}
    ShaderValue(Vec2 vector) : m_Data(Vec4(vector, 0, 0)) {}
    ShaderValue(Vec3 vector) : m_Data(Vec4(vector, 0)) {}
    ShaderValue(Vec4 vector) : m_Data(vector) {}
    ShaderValue(std::vector<Vec4> vectors) : m_Data(std::move(vectors)) {}
    ShaderValue(const Matrix& matrix) : m_Data(matrix) {}
    ShaderValue(Texture* texture) : m_Data(Ref<Texture>(texture)) {}
    template <class T>
    ShaderValue(const Ref<T>& texture) : m_Data(Ref<Texture>(texture))
    {
    }
    ShaderValue(const Value& value); // none when it is nothing of the above

    bool IsNone() const; // a destroyed texture too
    // float, int, Color, Vec4, std::vector<Vec4>, Matrix or Texture*; T{} when it is something else. Colours and
    // vectors read as each other.
    template <class T>
    T To() const;
    std::string ToText() const;

private:
    friend struct Pass<ShaderValue>;
    std::variant<std::monostate, float, Color, Vec4, std::vector<Vec4>, Matrix, Ref<Texture>> m_Data;
};

// Values by name, in the order of their first writing.
class PropertyBlock {
public:
    void Set(PropertyName name, ShaderValue value);
    void SetAll(const PropertyBlock& other); // its values go before those that are here
    ShaderValue Get(PropertyName name) const;
    bool Has(PropertyName name) const { return Find(name) != nullptr; }
    const ShaderValue* Find(PropertyName name) const;
    void Clear() { m_Entries.clear(); }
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

template <class T>
T ShaderValue::To() const
{
    if constexpr (std::is_arithmetic_v<T>) {
        const float* number = std::get_if<float>(&m_Data);
        return number ? static_cast<T>(*number) : T{};
    } else if constexpr (std::is_same_v<T, Texture*>) {
        const auto* texture = std::get_if<Ref<Texture>>(&m_Data);
        return texture ? texture->Get() : nullptr;
    } else {
        if constexpr (std::is_same_v<T, Color>)
            if (const Vec4* vector = std::get_if<Vec4>(&m_Data))
                return {vector->x, vector->y, vector->z, vector->w};
        if constexpr (std::is_same_v<T, Vec4>)
            if (const Color* color = std::get_if<Color>(&m_Data))
                return {color->r, color->g, color->b, color->a};
        const T* value = std::get_if<T>(&m_Data);
        return value ? *value : T{};
    }
}

} // namespace tessel
