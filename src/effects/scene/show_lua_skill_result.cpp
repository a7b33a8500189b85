/*
 * Copies what scripts report about a skill into shared records, which scripts can read back
 * through the component. Targets and ranges are stored directly, while an effect value passes
 * through HandleLuaEffectResult, which turns Lua tables into maps, lists and nested records. A
 * failure on that way is an exception, which AddEffectResultData catches and logs, so that the
 * calling script goes on.
 */
#include "src/effects/scene/show_lua_skill_result.h"

#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <stdexcept>

using tessel::Value;
using ResultRecord = tessel::SharedRecord<SkillEffectResultTemplate>;

namespace {

constexpr int kMostLevels = 32; // far beyond any result; a table that contains itself ends here

using Entries = std::vector<std::pair<Value, Value>>;

std::optional<Entries> EntriesOf(const Value& value) // none: it is no table
{
    const auto* table = value.As<tessel::Script>();
    if (!table || (*table)->Kind() != tessel::ScriptKind::Table)
        return std::nullopt;
    Entries entries;
    (*table)->Each([&](const Value& key, const Value& item) { entries.emplace_back(key, item); });
    return entries;
}

// The number 5 becomes "5": substr drops the character that Args2Str puts in front of the
// argument.
std::string TextOfKey(const Value& key)
{
    const auto* text = key.As<std::string>();
    return text ? *text : LogWrapper::Args2Str({key}).substr(1);
}

// The items under 1, 2, 3… up to the first gap.
tessel::List ArrayPart(const Entries& entries)
{
    // An unbroken run from 1 cannot be longer than the number of entries, so larger indices can be
    // ignored. With the keys 1, 2, 4 and "x" there are four slots; the third stays empty, and the
    // cut below leaves the items 1 and 2.
    tessel::List items(entries.size());
    for (const auto& [key, item] : entries)
        if (const auto index = key.As<std::string>() ? 0 : key.To<int64_t>(); index >= 1 && index <= std::ssize(items))
            items[index - 1] = item;
    items.erase(std::ranges::find_if(items, &Value::IsNone), items.end());
    return items;
}

// A plain value is stored as it is, at any depth. A table is first built up completely in a map of
// its own and only then set, so an exception from deeper down leaves the record unchanged.
void HandleLuaEffectResult(const std::string& key, const Value& objValue, const ResultRecord& effectRes, int level)
{
    const auto entries = EntriesOf(objValue);
    if (!entries)
        return effectRes->effectValue.Set(key, objValue);
    if (level > kMostLevels)
        throw std::runtime_error("the table \"" + key + "\" contains itself, or lies more than " +
                                 std::to_string(kMostLevels) + " levels deep");
    tessel::Map plain;
    for (const auto& [entryKey, item] : *entries) {
        const std::string name = TextOfKey(entryKey);
        const auto nested = EntriesOf(item);
        if (!nested) {
            // A table with an item under 1 counts as a list, and its other keys are dropped: { 2,
            // 3, x = 1 } becomes 2, 3. Tables inside such a list are stored without being
            // converted.
            plain.Add(name, item);
        } else if (tessel::List array = ArrayPart(*nested); !array.empty()) {
            plain.Add(name, std::move(array));
        } else {
            // The nested call stores the table under its own name again, so a field d of c is
            // found at c.effectValue.c.d. An empty table comes this way too and gives a record
            // with an empty map.
            const ResultRecord record;
            HandleLuaEffectResult(name, item, record, level + 1);
            plain.Add(name, Value::From(record));
        }
    }
    effectRes->effectValue.Set(key, std::move(plain));
}

} // namespace

void ShowLuaSkillResult::SetTargetIDList(const std::vector<int32_t>& idList)
{
    for (int32_t id : idList)
        scopeResult->targetIDList.Add(id);
}

void ShowLuaSkillResult::SetScopeRange(const std::vector<tessel::Vec2>& posList)
{
    for (int32_t i = 0; i < std::ssize(posList); ++i)
        scopeResult->attackRange.Set(i, posList[i]);
}

void ShowLuaSkillResult::AddEffectResultData(int32_t effectType, int32_t effectResIndex, const std::string& key,
                                             const Value& objValue)
{
    // This is a handle to the shared list, so a record added through it also appears in the
    // dictionary.
    const auto results = skillResult->effectResultDic.Items()[effectType];
    try {
        if (effectResIndex < 1)
            throw std::out_of_range("effectResIndex counts from 1, and is " + std::to_string(effectResIndex));
        // At most one record is added, however large the number is. With an empty list and number
        // 3, the count becomes 1 and the value goes into the record at 0.
        if (results.Count() < effectResIndex)
            results.Add({});
        HandleLuaEffectResult(key, objValue, results.Get(std::min(effectResIndex, results.Count()) - 1), 1);
    } catch (const std::exception& error) {
        LogWrapper::LogDebug("exception message:", error.what());
    }
}

void DescribeShowLuaSkillResult()
{
    using Scope = SkillScopeResultForEditor;
    using Effects = SkillEffectResultForEditor;
    tessel::DescribeSharedList<ResultRecord>("SkillEffectResultList");
    tessel::DescribeSharedMap<int32_t, tessel::Vec2>("Vector2ByInt");
    tessel::DescribeSharedMap<int32_t, Effects::Results>("SkillEffectResultsByType");
    tessel::DescribeSharedMap<std::string, Value>("ValueMap");
    tessel::Describe<Scope>("SkillScopeResultForEditor")
        .Data("attackRange", &Scope::attackRange)
        .Data("targetIDList", &Scope::targetIDList)
        .Data("center", &Scope::center);
    tessel::Describe<SkillEffectResultTemplate>("SkillEffectResultTemplate")
        .Data("effectValue", &SkillEffectResultTemplate::effectValue);
    tessel::Describe<Effects>("SkillEffectResultForEditor").Data("effectResultDic", &Effects::effectResultDic);
    using S = ShowLuaSkillResult;
    // Both records have getters only. Scripts can change what is in them but cannot put others in
    // their place.
    tessel::Describe<S, tessel::Component>("ShowLuaSkillResult")
        .Property(
            "scopeResult", +[](S& self) { return self.scopeResult; })
        .Property(
            "skillResult", +[](S& self) { return self.skillResult; })
        .Method("SetCenterPos", &S::SetCenterPos)
        .Method("SetTargetIDList", &S::SetTargetIDList)
        .Method("SetScopeRange", &S::SetScopeRange)
        .Method("AddEffectResultData", &S::AddEffectResultData);
}
