// What people look at while scripts run: a table's fields on a scene object, and the names that scripts profile under.
#pragma once
#include "engine/core/value.h"
#include "engine/scene/component.h"

#include <map>

class ShowLuaComponent : public tessel::Component {
public:
    void SetComponentName(const std::string& name) { componentName = name; }
    // Copies the table's fields as texts. What is no longer in the table stays. Throws without a table.
    void RefreshComponent(const tessel::Script& luaVal);

    std::string componentName;
    tessel::SharedMap<std::string, std::string> memberValue;
};

struct LuaProfiler {
    inline static tessel::SharedList<std::string> list; // the place of a name is its id

    static void Clear() { list.Clear(); }
    static int32_t GetID(const std::string& name);
    static void BeginSample(int32_t id) { tessel::CheckIndex(id, list.Count()); } // throws for an id that nobody got
    static void TesselBeginSample(const std::string& /*name*/) {}
    static void EndSample() {}
};

void DescribeLuaDebug();
