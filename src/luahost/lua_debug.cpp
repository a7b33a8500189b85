/*
 * Copies Lua tables into text that a component can show, numbers the names of profiler samples,
 * and registers both types for scripts.
 */
#include "src/luahost/lua_debug.h"

#include "src/base/log/log_wrapper.h"

#include <stdexcept>

namespace {
std::string TextOf(const tessel::Value& value)
{
    // None has no text of its own here and becomes an empty one before substr is reached.
    return value.IsNone() ? "" : LogWrapper::Args2Str({value}).substr(1); // without the blank that parts it from others
}
} // namespace

void ShowLuaComponent::RefreshComponent(const tessel::Script& luaVal)
{
    if (!luaVal)
        throw std::invalid_argument("RefreshComponent needs a table");
    // Keys become text too: the number 1 is stored as "1". Set replaces the value of a key that is
    // already there.
    luaVal->Each(
        [&](const tessel::Value& key, const tessel::Value& value) { memberValue.Set(TextOf(key), TextOf(value)); });
}

int32_t LuaProfiler::GetID(const std::string& name)
{
    // Appends without looking for the name, so asking twice gives two ids. The first id after
    // Clear is 0.
    list.Add(name);
    return list.Count() - 1;
}

void DescribeLuaDebug()
{
    tessel::Describe<ShowLuaComponent, tessel::Component>("ShowLuaComponent")
        .Data("componentName", &ShowLuaComponent::componentName)
        .Data("memberValue", &ShowLuaComponent::memberValue)
        .Method("SetComponentName", &ShowLuaComponent::SetComponentName)
        .Method("RefreshComponent", &ShowLuaComponent::RefreshComponent);
    tessel::Describe<LuaProfiler>("LuaProfiler")
        .StaticData("list", &LuaProfiler::list)
        .Static("Clear", &LuaProfiler::Clear)
        .Static("GetID", &LuaProfiler::GetID)
        .Static("BeginSample", &LuaProfiler::BeginSample)
        .Static("TesselBeginSample", &LuaProfiler::TesselBeginSample)
        .Static("EndSample", &LuaProfiler::EndSample);
}
