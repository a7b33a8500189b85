// The records of the SDK's answers and requests, and their way to and from JSON.
//
//   struct QOVAToolsResult : QOVABaseResult {
//       QOVA_RECORD(QOVAToolsResult, QOVABaseResult)
//       Text Link, Url;
//   };
//   QOVA_PROPERTIES(QOVAToolsResult, QOVABaseResult) = {Prop<&QOVAToolsResult::Link>("Link", "link"), …};
//
// The table serves the mapper and the scripts. Values are converted leniently (7.5 fills 8, "12" fills 12); what cannot
// be converted, null for a number among it, fails the whole record.
#pragma once
#include "engine/core/type.h"
#include "src/sdk/adapter/adapter.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace QOVA {

// None until an answer or a script fills it; scripts get the list itself.
template <class T>
struct RecordList {
    explicit operator bool() const { return m_List.has_value(); }
    std::vector<T>& operator*() const { return m_List->Items(); }
    std::vector<T>* operator->() const { return &**this; }

    std::optional<tessel::SharedList<T>> m_List;
};

class JsonSerializable;

struct Property {
    const char *m_Name, *m_Key;
    void (*m_Fill)(JsonSerializable& record, const tessel::Value& value);
    bool (*m_Write)(const JsonSerializable& record, bool byName, std::string& to); // false: null, which is left out
    void (*m_Describe)(void* description, const char* name);
};
using Properties = std::vector<Property>;

class JsonSerializable {
public:
    virtual ~JsonSerializable() = default;

    // Both throw when the JSON is no object or a value does not fit. Absent keys leave their property as it is.
    void Fill(const std::string& json);
    void Fill(const tessel::Value& json);
    std::string ToString() const { return Write(false); }    // with the JSON keys: what the adapter reads
    std::string ToJsonString() const { return Write(true); } // with the property names
    std::string Write(bool byName) const;                    // throws when the record holds itself
    tessel::Value TesselJsonDict() const;                    // the same two as a map
    tessel::Value JsonDict() const;

    using PropertyList = std::vector<const Property*>;
    virtual const PropertyList& AllProperties() const { return All(); } // its own first, then its base class's

protected:
    static PropertyList Join(const Properties& own, const PropertyList& inherited);
    static const PropertyList& All()
    {
        static const PropertyList none;
        return none;
    }
};

namespace mapper {

[[noreturn]] void Unfit(const tessel::Value& value, const char* wanted);
void To(const tessel::Value& value, bool& to);
void To(const tessel::Value& value, double& to);
void To(const tessel::Value& value, Text& to);
int64_t ToInteger(const tessel::Value& value, int64_t least, uint64_t most);
template <class T>
requires std::is_integral_v<T>
void To(const tessel::Value& value, T& to)
{
    to = static_cast<T>(ToInteger(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}
template <class T>
void To(const tessel::Value& value, std::shared_ptr<T>& to)
{
    to = std::make_shared<T>(value);
}
template <class T>
void To(const tessel::Value& value, RecordList<T>& to)
{
    auto* list = value.As<tessel::List>();
    if (!list || to)
        return;
    to.m_List.emplace();
    for (const tessel::Value& item : *list) {
        T element{};
        if constexpr (requires { element.get(); }) {
            if (!item.IsNone())
                To(item, element);
        } else {
            To(item, element);
        }
        to->push_back(std::move(element));
    }
}

void Put(std::string& to, const std::string& text); // quoted; everything but printable ASCII as \uXXXX
void Put(std::string& to, double number);
template <class T>
bool Add(std::string& to, const T& value, bool byName)
{
    if constexpr (std::is_same_v<T, bool>) {
        to += value ? "true" : "false";
    } else if constexpr (std::is_integral_v<T>) {
        to += std::to_string(value);
    } else if constexpr (std::is_floating_point_v<T>) {
        Put(to, value);
    } else if constexpr (std::is_same_v<T, Text>) {
        if (!value)
            return false;
        Put(to, *value);
    } else if constexpr (requires { value->AllProperties(); }) {
        if (!value)
            return false;
        to += value->Write(byName);
    } else {
        if (!value)
            return false;
        to += '[';
        for (auto& item : *value) {
            to += to.back() == '[' ? "" : ",";
            if (!Add(to, item, false)) // records in a list always have their keys
                to += "null";
        }
        to += ']';
    }
    return true;
}

template <class T>
struct Member;
template <class C, class F>
struct Member<F C::*> {
    using Class = C;
    static void DescribeField() {}
};
template <class C, class T>
struct Member<RecordList<T> C::*> {
    using Class = C;
    static void DescribeField()
    {
        if constexpr (std::is_integral_v<T>)
            tessel::DescribeSharedList<T>("IntList");
        else
            tessel::DescribeSharedList<T>((tessel::ClassName(typeid(typename T::element_type)) + "List").c_str());
    }
};

} // namespace mapper

template <auto M>
Property Prop(const char* name, const char* key)
{
    using C = typename mapper::Member<decltype(M)>::Class;
    return {name, key,
            [](JsonSerializable& record, const tessel::Value& value) { mapper::To(value, static_cast<C&>(record).*M); },
            [](const JsonSerializable& record, bool byName, std::string& to) {
                return mapper::Add(to, static_cast<const C&>(record).*M, byName);
            },
            [](void* description, const char* label) {
                mapper::Member<decltype(M)>::DescribeField();
                static_cast<tessel::Description<C>*>(description)->Data(label, M);
            }};
}

#define QOVA_RECORD(Class, Base)                                                                                       \
    Class() = default;                                                                                                 \
    explicit Class(const std::string& json)                                                                            \
    {                                                                                                                  \
        Fill(json);                                                                                                    \
    }                                                                                                                  \
    explicit Class(const tessel::Value& json)                                                                          \
    {                                                                                                                  \
        Fill(json);                                                                                                    \
    }                                                                                                                  \
    static const Properties s_Properties;                                                                              \
    static const PropertyList& All()                                                                                   \
    {                                                                                                                  \
        static const PropertyList all = Join(s_Properties, Base::All());                                               \
        return all;                                                                                                    \
    }                                                                                                                  \
    const PropertyList& AllProperties() const override                                                                 \
    {                                                                                                                  \
        return All();                                                                                                  \
    }

// For scripts: constructors, properties, text form.
template <class T, class Base = JsonSerializable>
tessel::Description<T> DescribeRecord(const char* name)
{
    auto description = tessel::Describe<T, Base>(name);
    description.template New<>().template New<std::string>().template New<tessel::Value>();
    for (const Property& property : T::s_Properties)
        property.m_Describe(&description, property.m_Name);
    return description;
}

// The parameters of a report. Scripts may give numbers and truth values, too: { level = 12 }.
// They are sent in the order of their first writing.
struct TextMap : std::vector<std::pair<std::string, std::string>> {
    using vector::vector;
    std::string& operator[](const std::string& key); // adds an empty text when absent
    const_iterator find(const std::string& key) const;

    bool m_IsNone = false; // a script gave nil: the adapter reads null
};
std::string WriteJson(const TextMap& texts);

// A request's text for the adapter; throws for none.
template <class T>
std::string TextOf(const std::shared_ptr<T>& record)
{
    if (!record)
        throw std::invalid_argument("the record is missing");
    return record->ToString();
}

void DescribeJsonSerializable();

} // namespace QOVA

template <class T>
inline constexpr tessel::Form tessel::kForm<QOVA::RecordList<T>> = kForm<std::optional<SharedList<T>>>;
template <class T>
struct tessel::Pass<QOVA::RecordList<T>> {
    using Inner = Pass<std::optional<SharedList<T>>>;
    static bool Read(Stack& s, int i, QOVA::RecordList<T>& to) { return Inner::Read(s, i, to.m_List); }
    static void Write(Stack& s, const QOVA::RecordList<T>& value) { Inner::Write(s, value.m_List); }
};

template <>
inline constexpr tessel::Form tessel::kForm<QOVA::TextMap> = Word("table or StringMap");
template <>
struct tessel::Pass<QOVA::TextMap> {
    static bool Read(Stack& s, int i, QOVA::TextMap& to)
    {
        to.m_IsNone = s.m_Do->Kind(s, i) == ValueKind::None;
        Map given;
        if (!Pass<Map>::Read(s, i, given))
            return false;
        for (auto& [name, value] : given.Entries()) {
            QOVA::Text text;
            QOVA::mapper::To(value, text);
            to.emplace_back(name, text.value_or(""));
        }
        std::sort(to.begin(), to.end()); // a script's table has no order
        return true;
    }
    static void Write(Stack& s, const QOVA::TextMap& value)
    {
        Map map;
        for (auto& [name, text] : value)
            map.Add(name, text);
        Pass<Map>::Write(s, map);
    }
};
