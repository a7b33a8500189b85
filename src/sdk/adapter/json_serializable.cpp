#include "src/sdk/adapter/json_serializable.h"

#include "engine/data/json.h"
#include "engine/data/text.h"

#include <stdexcept>

using tessel::Value;

namespace QOVA {

void JsonSerializable::Fill(const std::string& json)
{
    auto value = tessel::Json::Parse(json);
    if (!value) // a name cut inside a character must not cost the whole answer
        value = tessel::Json::Parse(tessel::ToUtf8(tessel::ToUtf16(json)));
    Fill(value.value_or(Value()));
}

void JsonSerializable::Fill(const Value& json)
{
    if (json.As<tessel::Script>()) // a script's table
        return Fill(tessel::Json::Write(json));
    if (json.IsNone())
        throw std::invalid_argument("json cannot be null");
    auto* map = json.As<tessel::Map>();
    if (!map)
        throw std::invalid_argument("we take Dictionary<string,object> only");
    for (const Property* property : AllProperties())
        if (const Value* value = map->Find(property->m_Key)) {
            try {
                property->m_Fill(*this, *value);
            } catch (const std::exception& e) {
                throw std::invalid_argument(std::string(property->m_Key) + ": " + e.what());
            }
        }
}

JsonSerializable::PropertyList JsonSerializable::Join(const Properties& own, const PropertyList& inherited)
{
    PropertyList all;
    for (const Property& property : own)
        all.push_back(&property);
    all.insert(all.end(), inherited.begin(), inherited.end());
    return all;
}

std::string JsonSerializable::Write(bool byName) const
{
    thread_local int s_Level = 0;
    struct Inside {
        ~Inside() { --s_Level; }
    } inside;
    if (++s_Level > tessel::Json::kMostLevels)
        throw std::runtime_error("a record holds itself");
    std::string text = "{";
    for (const Property* property : AllProperties()) {
        const size_t before = text.size();
        if (before > 1)
            text += ',';
        text += '"';
        text += byName ? property->m_Name : property->m_Key;
        text += "\":";
        if (!property->m_Write(*this, byName, text))
            text.resize(before);
    }
    return text + "}";
}

Value JsonSerializable::TesselJsonDict() const
{
    return tessel::Json::Parse(ToString()).value_or(Value());
}
Value JsonSerializable::JsonDict() const
{
    return tessel::Json::Parse(ToJsonString()).value_or(Value());
}

void DescribeJsonSerializable()
{
    using J = JsonSerializable;
    tessel::Describe<J>("QOVA.JsonSerializable")
        .Property("JsonDict", &J::JsonDict)
        .Property("TesselJsonDict", &J::TesselJsonDict)
        .Method("ToString", &J::ToString)
        .Method("ToJsonString", &J::ToJsonString)
        .Method<void, J, const std::string&>("Fill", &J::Fill)
        .Method<void, J, const Value&>("Fill", &J::Fill)
        .Method("__tostring", &J::ToString);
}

} // namespace QOVA
