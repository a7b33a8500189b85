// The records of the SDK's answers and requests, and their way to and from JSON.
//
//   struct QOVAToolsResult : QOVABaseResult {
//       QOVA_RECORD(QOVAToolsResult, QOVABaseResult)
//       Text Link, Url;
//   };
//   const Properties QOVAToolsResult::s_Properties = {Prop<&QOVAToolsResult::Link>("Link", "link"), …};
//
// The table serves the mapper and the scripts. A value that json_mapper.h cannot convert fails the whole record.
#pragma once
#include "src/sdk/adapter/json_mapper.h"

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace QOVA {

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

    // Fill throws when the JSON is no object or a value does not fit. Absent keys leave their property as it is.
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
        if constexpr (std::is_class_v<T>) // lists of numbers are the engine's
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
    description.template New<>().template New<std::string /*json*/>().template New<tessel::Value /*json*/>();
    for (const Property& property : T::s_Properties)
        property.m_Describe(&description, property.m_Name);
    return description;
}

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
