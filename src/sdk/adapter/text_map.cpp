/*
 * Turns script values into an ordered list of name and text pairs, and that list into JSON or back
 * into a script map. An argument comes in through Read, either as a ParamsDic, whose order of
 * writing is kept, or as a table, whose entries are converted to texts and sorted. WriteJson then
 * makes the text for the adapter. A flag travels with the list, so that nil and an empty table
 * stay distinct until then.
 */
#include "src/sdk/adapter/text_map.h"

#include "engine/core/log.h"
#include "src/sdk/adapter/json_mapper.h"

#include <algorithm>
#include <tuple>

namespace QOVA {

std::string& TextMap::operator[](const std::string& key)
{
    // An index survives the growth of the vector, an iterator would not. The returned reference
    // points into the vector too, so adding another name may leave it dangling.
    const auto place = static_cast<size_t>(find(key) - cbegin());
    return (place < size() ? at(place) : emplace_back(key, "")).second;
}

TextMap::const_iterator TextMap::find(const std::string& key) const
{
    return std::find_if(begin(), end(), [&](const auto& entry) { return entry.first == key; });
}

TextMap TextMap::OrEmpty() const
{
    TextMap texts = *this;
    texts.m_IsNone = false;
    return texts;
}

std::string WriteJson(const TextMap& texts)
{
    // The flag alone is not enough: a list that was nil but has been filled since is written as an
    // object.
    if (texts.m_IsNone && texts.empty())
        return "null";
    std::string json = "{";
    for (auto& [key, value] : texts) {
        json += json.size() > 1 ? "," : "";
        mapper::Put(json, key);
        json += ':';
        mapper::Put(json, value);
    }
    return json + "}";
}

namespace {

Text Get(ParamsDic& dic, std::string key)
{
    const auto found = dic.m_Texts.find(key);
    return found == dic.m_Texts.end() ? std::nullopt : Text(found->second);
}

bool Remove(ParamsDic& dic, std::string key)
{
    return std::erase_if(dic.m_Texts, [&](const auto& entry) { return entry.first == key; }) > 0;
}

// A name already present keeps its place; one removed and set again moves to the end.
void Set(ParamsDic& dic, std::string key, tessel::Value value) // none takes the entry out, as in a table
{
    Text text;
    mapper::To(value, text);
    if (text)
        dic.m_Texts[key] = *text;
    else
        Remove(dic, key);
}

} // namespace

void DescribeParamsDic()
{
    tessel::Describe<ParamsDic>("ParamsDic")
        .Property(
            "Count", +[](ParamsDic& dic) { return static_cast<int>(dic.m_Texts.size()); })
        .Method("Get", Get)
        .Method("Set", Set)
        .Method("Add", Set)
        .Method(
            "ContainsKey", +[](ParamsDic& dic, std::string key) { return Get(dic, std::move(key)).has_value(); })
        .Method("Remove", Remove)
        .Method(
            "Clear", +[](ParamsDic& dic) { dic.m_Texts.clear(); })
        .Method(
            "ToTable", +[](ParamsDic& dic) { return dic.m_Texts; })
        .Method("__get", Get)
        .Method("__set", Set);
}

} // namespace QOVA

bool tessel::Pass<QOVA::TextMap>::Read(Stack& s, int i, QOVA::TextMap& to)
{
    to.m_IsNone = s.m_Do->Kind(s, i) == ValueKind::None;
    // A ParamsDic is tried first and copied whole, its flag included, since the sorting below
    // would lose its order.
    if (std::shared_ptr<QOVA::ParamsDic> dic; Pass<decltype(dic)>::Read(s, i, dic) && dic) {
        to = dic->m_Texts;
        return true;
    }
    Map given;
    if (!Pass<Map>::Read(s, i, given))
        return false;
    if (s.m_Do->Kind(s, i) == ValueKind::Table && s.m_Do->Length(s, i) > 0)
        Log::Once(LogKind::Warning, "A parameter without a name is not sent: { item = \"sword\" } has one");
    for (auto& [name, value] : given.Entries()) {
        QOVA::Text text;
        try {
            QOVA::mapper::To(value, text);
        } catch (const std::exception& e) {
            // The name goes in front of the reason, so that the error tells which entry could not
            // be converted.
            throw std::invalid_argument(name + ": " + e.what());
        }
        to.emplace_back(name, text.value_or(""));
    }
    // A script's table has no order: by name, "param_2" before "param_10".
    std::ranges::sort(to, {}, [](const auto& entry) {
        // Compares the name without its trailing digits, then the length, then the name itself: x9
        // gives ("x", 2) and x10 gives ("x", 3), so x9 comes first. A name of digits alone has an
        // empty stem, as npos + 1 is 0.
        const std::string_view name = entry.first;
        return std::tuple(name.substr(0, name.find_last_not_of("0123456789") + 1), name.size(), name);
    });
    return true;
}

void tessel::Pass<QOVA::TextMap>::Write(Stack& s, const QOVA::TextMap& value)
{
    Map map;
    for (auto& [name, text] : value)
        map.Add(name, text);
    Pass<Map>::Write(s, map);
}
