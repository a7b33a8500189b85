/*
 * Fills a fresh script machine with what the scripts may use: a loader that reads chunks from the
 * bundles, the listed classes, the procedures of QOVAGameNativeToLua and a few functions written
 * here. Classes are looked up by name in the engine's type descriptions, and functions get their
 * arguments from the Lua stack and push their results onto it. Script output ends up in
 * QOVAGNLogger. The procedures hold the machine weakly, so they neither keep it alive nor act once
 * it is gone.
 */
#include "src/gamenative/scripts/lua_bindings.h"

#include "engine/core/class_argument.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/scene_object.h"
#include "src/gamenative/runtime/asset_manager.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/scripts/qova_game_native_to_lua.h"
#include "src/sdk/modules/qova_api.h"

using tessel::LuaState, tessel::Script, tessel::Stack, tessel::Value, tessel::ValueKind;

namespace {

// clang-format off
constexpr const char* kEngineClasses[] = {
    "Object", "SceneObject", "Component", "Transform", "UiTransform", "Canvas", "CanvasGroup",
    "Application", "Screen", "SystemInfo", "Preferences", "BuiltinStore",
    "Material", "ClipPlayer", "Animator",
    "Color", "Vector2", "Vector3", "Vector4", "Quaternion", "Rect",
    "PlainEvent", "BoolEvent", "IntEvent", "FloatEvent", "TextEvent", "Vector2Event"};
constexpr const char* kUiClasses[] = {
    "Selectable", "ColorBlock", "Button", "Dropdown", "DropdownOption", "Graphic", "Raycaster",
    "Image", "FillMethod", "FillOrigin", "InputField", "ContentType", "CharacterFilter", "RawImage",
    "Scrollbar", "ScrollRect", "ScrollEnds", "BarMode", "Slider", "Text", "FontStyle", "Toggle", "ToggleGroup",
    "CanvasScaler", "ScreenMatch", "ContentFitter", "FitMode", "LayoutElement", "StackLayout",
    "GridLayout", "GridConstraint", "Padding", "LayoutQueue"};
constexpr const char* kRuntimeClasses[] = {
    "QOVABaseResult", "QOVALBSIPInfoResult", "QOVAComplianceResult", "QOVAAccountResult", "QOVAAuthResult",
    "AccountProfile", "RewardsItem", "EventsInfoItem", "BindRewardResult", "ComplianceParentCertificateStatus",
    "QOVAErrorCode", "QOVAChannel", "QOVAMethodID", "VerifyCodeType", "QOVAAPI", "QOVAAPIUtils",
    "HyperlinkText", "HrefClickEvent", "NormalTextClickEvent", "DropdownOptionList"};
// clang-format on

// Scripts come from the bundles only: the machine's own searchers have no folder to look in.
constexpr const char* kLoader = R"lua(
local chunk_of = ...
package.path, package.cpath = "", ""
table.insert(package.searchers, 2, function(name)
    return chunk_of(name) or "\n\tno chunk '" .. name .. "' in the loaded bundles"
end)
function loadfile(name)
    local found, chunk = pcall(chunk_of, name)
    if found and chunk then return chunk end
    return nil, chunk or "没有找到Lua文件： " .. tostring(name)
end
function dofile(name)
    return assert(loadfile(name))()
end
)lua";

Value Host(std::function<int(Stack&)> function)
{
    return tessel::Callable(std::make_shared<const std::function<int(Stack&)>>(std::move(function)));
}

// Counts from 0. An argument that the script left out reads as an empty Value instead of reaching
// past the stack's end.
Value Argument(Stack& s, int i)
{
    return i < s.m_Count ? s.m_Do->ToValue(s, i) : Value();
}

int ChunkOf(Stack& s)
{
    const auto name = Argument(s, 0).To<std::string>();
    // For an unknown name nothing is pushed, and the loader's "or" then supplies its message. The
    // "@" marks the chunk's name as a file name in Lua's error messages and tracebacks.
    if (const auto bytes = AssetManager::GetLuaBytes(name))
        PushResult(s, LuaState::Load(s, *bytes, "@" + name));
    return s.m_Results;
}

Value Printer(void (*write)(const std::string&))
{
    return Host([write](Stack& s) {
        std::string line;
        // Arguments are joined by tabs as in Lua's own print: print("a", 1, nil) gives one line
        // with two tabs.
        for (int i = 0; i < s.m_Count; ++i)
            line += (i ? "\t" : "") + LuaState::TextOf(s, i);
        write(line);
        return 0;
    });
}

// (key, default): read as what the default is.
int GetConfig(Stack& s)
{
    using QOVA::QOVAAPI;
    const auto key = Argument(s, 0).To<std::string>();
    const Value fallback = Argument(s, 1);
    // The kind of the default picks the overload, so a stored "1" comes back as 1, "1" or true.
    // Other kinds, such as a table, a fraction or no default, give nil without asking the SDK.
    if (fallback.Kind() == ValueKind::Integer)
        PushResult(s, QOVAAPI::GetConfig(key, fallback.To<int32_t>(), "QOVA"));
    else if (fallback.Kind() == ValueKind::Text)
        PushResult(s, QOVAAPI::GetConfig(key, fallback.To<std::string>(), "QOVA"));
    else if (fallback.Kind() == ValueKind::Bool)
        PushResult(s, QOVAAPI::GetConfig(key, fallback.To<bool>(), "QOVA"));
    else
        PushResult(s, Value());
    return s.m_Results;
}

// (object, class or its name)
int AddComponentIfNotExist(Stack& s)
{
    auto* object = Argument(s, 0).To<tessel::SceneObject*>();
    tessel::ClassArgument named;
    // The count is checked before the second argument is read. The exceptions name the cause for
    // the script, which can catch them with pcall.
    if (!object || s.m_Count < 2 || !tessel::Pass<tessel::ClassArgument>::Read(s, 1, named))
        throw std::invalid_argument("AddComponentIfNotExist takes a scene object and a component class or its name");
    const tessel::Type* type = tessel::Type::Find(named.m_Name);
    // A component of a derived class counts as present: asked for Graphic, an object with an Image
    // returns that Image. So a class that cannot itself be made is still accepted when something
    // on the object matches it.
    tessel::Component* present = type ? object->Get(type->Name()) : nullptr;
    // Only when nothing is present must the type be known, be a component and have a maker. An
    // unknown name leaves the type null, which is tested before it is used.
    if (!present && !(type && type->IsA(tessel::TypeOf<tessel::Component>()) && type->m_Make))
        throw std::invalid_argument(named.m_Name + " is no component that can be made");
    PushResult(s, present ? present : object->Add(type));
    return s.m_Results;
}

// A name without a type description costs a warning and that one class; the remaining names are
// still exported.
template <size_t N>
void Export(LuaState& lua, const char* const (&names)[N])
{
    for (const char* name : names)
        if (const tessel::Type* type = tessel::Type::Find(name))
            lua.Export(type);
        else
            QOVAGNLogger::LogWarning(std::string("The scripts get no class ") + name + ": it is not described");
}

void ExportFunctions(const std::shared_ptr<LuaState>& lua)
{
    const tessel::Type& functions = QOVAGameNativeToLua::Functions();
    for (const auto& procedure : functions.m_Procedures) {
        // A script goes on after the game has closed its machine under it. It must not reach the next one's runtime.
        auto call = [&function = *procedure, machine = std::weak_ptr(lua)](Stack& s) {
            // Returning 0 means no results: to the script, a call after the close yields nothing.
            return machine.expired() ? 0 : function.Call(s, nullptr);
        };
        lua->SetGlobal(functions.Name() + "." + procedure->m_Name, Host(call));
    }
}

} // namespace

void BindGameNativeScripts(const std::shared_ptr<LuaState>& lua)
{
    // The chunk function goes in as the loader's argument and stays a local there, so scripts
    // reach it through require, loadfile and dofile, not as a global.
    lua->Load(kLoader, "=loader")->Call({Host(ChunkOf)});
    Export(*lua, kEngineClasses);
    Export(*lua, kUiClasses);
    // Exported by hand because the script's name for it, IntList, is given here and not taken from
    // the type.
    lua->Export(tessel::TypeOf<tessel::SharedList<int>>(), "IntList");
    Export(*lua, kRuntimeClasses);
    ExportFunctions(lua);
    // Scripts can call this as a method too, object:AddComponentIfNotExist(class), with the object
    // as first argument.
    lua->SetGlobal("SceneObject.AddComponentIfNotExist", Host(AddComponentIfNotExist));
    lua->SetGlobal("QOVA.QOVAAPI.GetConfig", Host(GetConfig));
    // Log and LogError have a second parameter with a default, which a function pointer cannot
    // carry, so lambdas wrap them; LogWarning fits as it is.
    lua->SetGlobal("print", Printer([](const std::string& line) { QOVAGNLogger::Log(line); }));
    lua->SetGlobal("warn", Printer(QOVAGNLogger::LogWarning));
    lua->SetGlobal("printerror", Printer([](const std::string& line) { QOVAGNLogger::LogError(line); }));
}
