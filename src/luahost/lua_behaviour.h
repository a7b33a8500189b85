// A component whose behaviour is a script: it makes an instance of a global script class, gives it the values that the
// template sets, and calls its Start, OnEnable, OnDisable and OnDestroy. A component that is created before the scripts
// run stays without an instance. Further events reach the instance through the components of lua_behaviour_ex.h.
//
// The instance gets four fields: "__ex" (the template's values), "__cs" (this component), "gameObject" and "transform".
#pragma once
#include "engine/core/value.h"
#include "engine/scene/component.h"

#include <string>
#include <vector>

struct LuaBehaviourValue {
    std::string type = "String", key, jsonStr; // as of LuaBehaviour::ValueToJson
};
struct LuaBehaviourObjValue {
    std::string key; // "name", or "name[n]" for place n of a table
    tessel::Ref<tessel::Object> value;
};

class LuaBehaviour : public tessel::Component {
public:
    /// @calls LuaBehaviour:New() -> table: of the class `globalLuaClass`; its answer is the instance that gets the
    /// other calls.
    /// @calls LuaBehaviour:Start(), :OnEnable(), :OnDisable(), :OnDestroy(): of the instance, where it has them.
    void OnCreate() override { InitLuaInstance(); }
    void OnStart() override { Call("Start"); }
    void OnEnable() override { Call("OnEnable"); }
    void OnDisable() override { Call("OnDisable"); }
    void OnDestroy() override;

    const tessel::Script& GetLuaInstance() const { return luaInstance; }
    void SetLuaInstance(tessel::Script instance) { luaInstance = std::move(instance); }

    // { "obj": value }. Types are "String", "Bool", "Char" (its number), "Byte", "Short", "UShort", "Int", "UInt",
    // "Long", "ULong", "Float", "Double", "LayerMask" (its bits), the name of a described record or enumeration
    // ("Color32", "Vector2Int", "Curve"), and lists of each with "[]" behind it. An unknown type gives none, a text
    // that is no JSON the type's empty value, both with an error entry.
    static tessel::Value JsonToValue(const std::string& json, const std::string& type);
    static std::string ValueToJson(const tessel::Value& value);

    std::string globalLuaClass; // its name
    tessel::SharedList<tessel::SharedRecord<LuaBehaviourValue>> serializedValues;
    // A plain value of the same key goes before these.
    tessel::SharedList<tessel::SharedRecord<LuaBehaviourObjValue>> serializedObjValues;

private:
    void InitLuaInstance();
    tessel::Script MakeInstance(const tessel::Script& luaClass);
    void FillEx();
    void Call(const char* method);

    tessel::Script luaInstance, m_Ex;
    bool m_SelfBehaviourInitialized = false, m_Destroyed = false;
};

void DescribeLuaBehaviour();
