/*
 * Keeps the values that shaders are given and reads and writes them through Pass. Texts become
 * small ids in one process-wide table, so a PropertyBlock finds an entry by comparing ints. A
 * ShaderValue holds one alternative of a variant, and To turns a mismatch into a default instead
 * of an error. Values that arrive on a Stack are sorted by kind in Pass<ShaderValue>::Read, and
 * those of a table of names go on through PropertyBlock::Set, which refuses NaN.
 */
#include "engine/render/property_block.h"

#include "engine/core/log.h"
#include "engine/data/text.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <stdexcept>

namespace tessel {

namespace {

// Made at first use: names stand in constants of other files.
struct Names {
    // A deque, because growing at the end leaves its strings where they are, and the keys of m_Ids
    // are views into them. Index 0 is the empty text, which a default PropertyName means.
    std::deque<std::string> m_Texts{""};
    std::unordered_map<std::string_view, int> m_Ids{{"", 0}};
};
Names& AllNames()
{
    static Names s_Names;
    return s_Names;
}

std::string TextOfVector(Vec4 vector)
{
    return Format("({0}, {1}, {2}, {3})", vector.x, vector.y, vector.z, vector.w);
}

// Assigns only after a successful read, so a failed try leaves the target as it was and the next
// type can be tried.
template <class T>
bool ReadAs(Stack& s, int i, ShaderValue& to)
{
    T value{};
    if (!Pass<T>::Read(s, i, value))
        return false;
    to = std::move(value);
    return true;
}

// The length narrows what a table can be, and the first reader that accepts it wins. A list of two
// vectors also has length 2, so the list is tried once Vec2 has refused. Three numbers 1, 2, 3
// become the vector (1, 2, 3, 0). An empty table is refused.
bool ReadTable(Stack& s, int i, ShaderValue& to)
{
    switch (s.m_Do->Length(s, i)) {
    case 0:
        return false;
    case 2:
        return ReadAs<Vec2>(s, i, to) || ReadAs<std::vector<Vec4>>(s, i, to);
    case 3:
        return ReadAs<Vec3>(s, i, to) || ReadAs<std::vector<Vec4>>(s, i, to);
    default:
        return ReadAs<Vec4>(s, i, to) || ReadAs<Matrix>(s, i, to) || ReadAs<std::vector<Vec4>>(s, i, to);
    }
}

} // namespace

PropertyName::PropertyName(std::string_view text)
{
    auto& [texts, ids] = AllNames();
    auto known = ids.find(text);
    if (known == ids.end()) {
        // The id is the index that the text is about to get: the first new name finds one text,
        // the empty one, and gets 1.
        const int id = static_cast<int>(texts.size());
        // The key must view the stored string, not the argument, which may end right after this
        // call.
        known = ids.emplace(texts.emplace_back(text), id).first;
    }
    m_Id = known->second;
}

PropertyName::PropertyName(int id) : m_Id(id)
{
    // Text indexes with the id unchecked, so a bad one has to stop here. 0 passes, as the empty
    // text has it.
    if (id < 0 || id >= std::ssize(AllNames().m_Texts))
        throw std::invalid_argument(Format("No shader property has the id {0}: ask Shader.PropertyId for one.", id));
}

const std::string& PropertyName::Text() const
{
    return AllNames().m_Texts[m_Id];
}

ShaderValue::ShaderValue() = default;
ShaderValue::ShaderValue(const ShaderValue&) = default;
ShaderValue::ShaderValue(ShaderValue&&) noexcept = default;
ShaderValue& ShaderValue::operator=(const ShaderValue&) = default;
ShaderValue& ShaderValue::operator=(ShaderValue&&) noexcept = default;
ShaderValue::~ShaderValue() = default;

ShaderValue::ShaderValue(float number) : m_Data(number) {}
ShaderValue::ShaderValue(Color color) : m_Data(color) {}
ShaderValue::ShaderValue(Vec4 vector) : m_Data(vector) {}
ShaderValue::ShaderValue(std::vector<Vec4> vectors) : m_Data(std::move(vectors)) {}
ShaderValue::ShaderValue(const Matrix& matrix) : m_Data(matrix) {}
// A null texture is still stored as a Ref, not as monostate; IsNone therefore looks at both.
ShaderValue::ShaderValue(Texture* texture) : m_Data(Ref<Texture>(texture)) {}
ShaderValue::ShaderValue(const Value& value) : ShaderValue(value.To<ShaderValue>()) {}

// Only Color and Vec4 convert into each other; any other mismatch gives T{}, or null for a
// texture.
template <class T>
T ShaderValue::As() const
{
    if constexpr (std::is_same_v<T, Texture*>) {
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
// As is defined in this source, so each type that To may ask for needs its instantiation here and
// its extern line in the header.
template float ShaderValue::As() const;
template Color ShaderValue::As() const;
template Vec4 ShaderValue::As() const;
template std::vector<Vec4> ShaderValue::As() const;
template Matrix ShaderValue::As() const;
template Texture* ShaderValue::As() const;

bool ShaderValue::IsNone() const
{
    const auto* texture = std::get_if<Ref<Texture>>(&m_Data);
    return texture ? !*texture : std::holds_alternative<std::monostate>(m_Data);
}

// The kind counts too: a Color and a Vec4 with equal numbers differ, although To reads each as the
// other.
bool ShaderValue::operator==(const ShaderValue& other) const
{
    return m_Data == other.m_Data;
}

std::string ShaderValue::ToText() const
{
    if (IsNone())
        return "none";
    if (const Texture* texture = To<Texture*>())
        return "\"" + texture->GetName() + "\"";
    if (std::holds_alternative<float>(m_Data))
        return Format("{0}", To<float>());
    if (std::holds_alternative<Vec4>(m_Data) || std::holds_alternative<Color>(m_Data))
        return TextOfVector(To<Vec4>());
    // For a matrix this list comes back empty and is filled with the matrix's four vectors, so
    // both kinds print alike: in brackets, one vector after the other with no separator.
    auto vectors = To<std::vector<Vec4>>();
    if (const Matrix* matrix = std::get_if<Matrix>(&m_Data))
        vectors = {(*matrix)[0], (*matrix)[1], (*matrix)[2], (*matrix)[3]};
    std::string text;
    for (Vec4 vector : vectors)
        text += TextOfVector(vector);
    return "[" + text + "]";
}

namespace {

// Asks for every kind in turn, since those the value does not hold come back as defaults. Colours
// are covered by the Vec4 test.
bool HoldsNan(const ShaderValue& value)
{
    // NaN is unequal to itself, so one such component makes the vector differ from itself.
    const auto isNan = [](const Vec4& vector) { return vector != vector; };
    const Matrix matrix = value.To<Matrix>();
    return std::isnan(value.To<float>()) || isNan(value.To<Vec4>()) || matrix != matrix ||
           std::ranges::any_of(value.To<std::vector<Vec4>>(), isNan);
}

} // namespace

PropertyBlock::PropertyBlock() = default;
PropertyBlock::PropertyBlock(const PropertyBlock&) = default;
PropertyBlock::PropertyBlock(PropertyBlock&&) noexcept = default;
PropertyBlock& PropertyBlock::operator=(const PropertyBlock&) = default;
PropertyBlock& PropertyBlock::operator=(PropertyBlock&&) noexcept = default;
PropertyBlock::~PropertyBlock() = default;

void PropertyBlock::Clear()
{
    m_Entries.clear();
}

void PropertyBlock::Set(PropertyName name, ShaderValue value)
{
    // A GPU would spread it over the whole picture. Infinity passes: it compares soundly, and is how a caller says that
    // a distance or a side of a clip has no limit.
    if (HoldsNan(value))
        return Log::Error("The shader value " + name.Text() + " is not a number; it stays as it was");
    // A known name keeps its place and only its value changes; a new one goes to the end. Names
    // thus stay unique, on which Find relies.
    for (auto& [known, stored] : m_Entries)
        if (known == name) {
            stored = std::move(value);
            return;
        }
    m_Entries.emplace_back(name, std::move(value));
}

// Takes the entry away, whereas setting none keeps it, and Has still answers true.
void PropertyBlock::Unset(PropertyName name)
{
    std::erase_if(m_Entries, [&](const auto& entry) { return entry.first == name; });
}

// With A=1, B=2 here and B=3, C=4 in the other, the result is A=1, B=3, C=4.
void PropertyBlock::SetAll(const PropertyBlock& other)
{
    for (auto& [name, value] : other.m_Entries)
        Set(name, value);
}

// The pointer leads into the vector: a Set that adds a name, an Unset or a Clear may end it.
const ShaderValue* PropertyBlock::Find(PropertyName name) const
{
    for (auto& [known, value] : m_Entries)
        if (known == name)
            return &value;
    return nullptr;
}

ShaderValue PropertyBlock::Get(PropertyName name) const
{
    const ShaderValue* value = Find(name);
    return value ? *value : ShaderValue();
}

void SetKeywordIn(Keywords& keywords, const std::string& keyword, bool on)
{
    if (on)
        keywords.insert(keyword);
    else
        keywords.erase(keyword);
}

// A text is entered in the table of names if it is new. An id is checked here first, so a wrong
// one makes the read fail instead of making the constructor throw.
bool Pass<PropertyName>::Read(Stack& s, int i, PropertyName& to)
{
    std::string_view text;
    int id = 0;
    if (s.m_Do->Kind(s, i) == ValueKind::Text && Pass<std::string_view>::Read(s, i, text))
        to = text;
    else if (Pass<int>::Read(s, i, id) && id >= 0 && id < std::ssize(AllNames().m_Texts))
        to = id;
    else
        return false;
    return true;
}

bool Pass<ShaderValue>::Read(Stack& s, int i, ShaderValue& to)
{
    switch (s.m_Do->Kind(s, i)) {
    case ValueKind::None:
    case ValueKind::Object:
        return ReadAs<Texture*>(s, i, to);
    case ValueKind::Bool:
        return ReadAs<bool>(s, i, to);
    case ValueKind::Record:
        // Color comes before Vec4 so that a colour is stored as one. Vec3 and Vec2 are widened
        // with zeros.
        return ReadAs<Color>(s, i, to) || ReadAs<Vec4>(s, i, to) || ReadAs<Vec3>(s, i, to) || ReadAs<Vec2>(s, i, to) ||
               ReadAs<Matrix>(s, i, to);
    case ValueKind::Table:
        return ReadTable(s, i, to);
    default:
        return ReadAs<float>(s, i, to);
    }
}

void Pass<ShaderValue>::Write(Stack& s, const ShaderValue& value)
{
    std::visit(
        [&]<class T>(const T& data) {
            if constexpr (std::is_same_v<T, std::monostate>)
                s.m_Do->PushNone(s);
            else
                Pass<T>::Write(s, data);
        },
        value.m_Data);
}

// An existing block is copied, and a null one reads as an empty block. A table passes through a
// map, so its entries end up sorted by name, not in the table's order. The old content is cleared
// only after the table has been read, so a failure leaves it whole.
bool Pass<PropertyBlock>::Read(Stack& s, int i, PropertyBlock& to)
{
    if (PropertyBlock* block = nullptr; Pass<PropertyBlock*>::Read(s, i, block)) {
        to = block ? *block : PropertyBlock();
        return true;
    }
    std::map<std::string, ShaderValue> values;
    if (!Pass<decltype(values)>::Read(s, i, values))
        return false;
    to.Clear();
    for (auto& [name, value] : values)
        to.Set(name, value);
    return true;
}

void Pass<PropertyBlock>::Write(Stack& s, const PropertyBlock& block)
{
    s.m_Do->PushRecord(s, TypeOf<PropertyBlock>(), &block, nullptr);
}

void DescribePropertyBlock()
{
    Describe<PropertyBlock>("PropertyBlock")
        .New<>()
        .Method("Set", &PropertyBlock::Set)
        .Method("Get", &PropertyBlock::Get)
        .Method("Has", &PropertyBlock::Has)
        .Method("Clear", &PropertyBlock::Clear)
        .Method("IsEmpty", &PropertyBlock::IsEmpty);
}

} // namespace tessel
