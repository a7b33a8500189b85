#include "src/luahost/lua_script_loader.h"

#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/base/bytes/lua_dll.h"
#include "src/base/log/script_line.h"
#include "src/luahost/require_all_pre_loader.h"
#include "src/resource/resource_manager.h"

#include <algorithm>
#include <cctype>

using namespace tessel;

namespace {

// Adds the time that passes until it is destroyed.
class Stopwatch {
public:
    explicit Stopwatch(int64_t& total) : m_Total(total) {}
    ~Stopwatch()
    {
        if (ResourceConfig::s_SpeedStatistics)
            m_Total += Clock::Nanoseconds() - m_Start;
    }

private:
    int64_t& m_Total;
    const int64_t m_Start = Clock::Nanoseconds();
};

Callable Host(int (*function)(Stack&))
{
    return std::make_shared<const std::function<int(Stack&)>>(function);
}

std::string Argument(Stack s, int i)
{
    std::string_view text;
    s.m_Loose = true; // a number will do
    if (!s.m_Do->ToText(s, i, text))
        throw std::runtime_error("a text is expected, not " + std::string(NameOf(s.m_Do->Kind(s, i))));
    return std::string(text);
}

Script LoadChunk(Stack& s)
{
    const std::string module = Argument(s, 0);
    std::string file;
    auto bytes = LuaScriptLoader::LoadLua(module, file);
    if (!bytes)
        throw std::runtime_error(LuaScriptLoader::CannotOpen(module));
    return LuaState::Load(s, *bytes, file);
}

// The searcher: the module's chunk, or the text that "require" adds to its message.
int Loader(Stack& s)
{
    const std::string module = Argument(s, 0);
    std::string file = LuaScriptLoader::ScriptFile(module);
    auto bytes = RequireAllPreLoader::GetLuaBuffer(module);
    if (!bytes)
        bytes = LuaScriptLoader::LoadLua(module, file);
    if (bytes)
        PushResult(s, LuaState::Load(s, *bytes, "@" + file));
    else
        PushResult(s, ResourceManager::Instance()->FindFileError(module));
    return s.m_Results;
}

int DoFile(Stack& s)
{
    for (const Value& result : LoadChunk(s)->Call({}))
        PushResult(s, result);
    return s.m_Results;
}

int LoadFile(Stack& s)
{
    try {
        PushResult(s, LoadChunk(s));
    } catch (const ScriptError& error) { // of the chunk's text; a missing chunk raises
        PushResult(s, Value());
        PushResult(s, std::string_view(error.what()));
    }
    return s.m_Results;
}

// By its name or its path. The entry of a script that came from a folder has that path among its files.
bool IsExcluded(const std::string& file, const std::string& place, const std::vector<std::string>& parts)
{
    const auto manifest = ResourceManager::Instance()->LocalManifest();
    const FileMetaPtr meta = manifest && !parts.empty() ? manifest->GeFileMetaByName(place) : nullptr;
    const std::string names = Lower(file + "*" + place + "*" + std::string(meta ? meta->m_Files : ""));
    return std::ranges::any_of(parts, [&](auto& part) { return names.find(Lower(part)) != names.npos; });
}

// Files are found in any letter case, so "ShopView" and "shopview" must be one module. But "Table" is a script: the
// machine's library is "table" alone.
constexpr const char* kModulesInAnyCase = R"lua(
    local lower, upper, rawget, rawset, type, libraries = string.lower, string.upper, rawget, rawset, type, {}
    for name in pairs(package.loaded) do libraries[name] = true end
    local function key(name)
        if type(name) ~= "string" then return name end
        return libraries[lower(name)] and upper(name) or lower(name)
    end
    setmetatable(package.loaded, {
        __index = function(loaded, name) return rawget(loaded, key(name)) end,
        __newindex = function(loaded, name, module) rawset(loaded, key(name), module) end })
)lua";

/// @gives requireall({text}): requires every script in order of their names, but those whose name or path holds such a
/// text.
int RequireAll(const Script& loaded, Stack& s)
{
    const int64_t start = Clock::Nanoseconds();
    std::vector<std::string> excluded, files;
    if (!Pass<std::vector<std::string>>::Read(s, 0, excluded))
        throw std::runtime_error("requireall takes a list of texts");
    std::map<std::string, std::string> places;
    ResourceManager::Instance()->GetNames(LuaScriptLoader::ScriptFile(""), places);
    for (auto& [file, place] : places) // in byte order
        if (!IsExcluded(file, place, excluded))
            files.push_back(file);

    const Script require = loaded->Get("_G").To<Script>()->Get("require").To<Script>();
    if (!require)
        throw std::runtime_error("requireall needs the function 'require'");
    RequireAllPreLoader preLoader(files);
    for (const std::string& file : files) {
        if (ResourceConfig::s_LoaderLogSwitch)
            LogWrapper::LogKey("res", [&] { return "RequireAll " + file; });
        std::string module = file.substr(0, file.rfind('.'));
        preLoader.Expect(module);
        if (loaded->Get(module).Kind() == ValueKind::Table) // a library, perhaps, whose name the script has
            module[0] = static_cast<char>(std::toupper(uint8_t(module[0])));
        try {
            require->Invoke<void>(module);
        } catch (const std::exception& error) {
            LogWrapper::LogError(error.what());
        }
    }
    if (ResourceConfig::s_SpeedStatistics)
        LogWrapper::LogProf(
            [&] { return "RequireAll " + NumberText(float(Clock::Nanoseconds() - start) / 1e9f) + "s"; });
    return 0;
}

template <void (*Log)(const std::string&), LogWrapper::Level L>
int Write(Stack& s)
{
    const ScriptLine writing;
    if (BaseUtil::LogHelper::EnableLevel(L))
        Log(LuaScriptLoader::ArgsToStr(s, 0));
    return 0;
}

int LogAssert(Stack& s)
{
    if (!s.m_Do->ToBool(s, 0))
        LogWrapper::LogAssert(false, [&] { return LuaScriptLoader::ArgsToStr(s, 1); });
    return 0;
}

int LogException(const Script& traceback, Stack& s)
{
    const auto calls = traceback->Invoke<std::string>(); // that led here
    LogWrapper::LogException(std::make_exception_ptr(ScriptError(LuaScriptLoader::ArgsToStr(s, 0), calls)));
    return 0;
}

int LogKey(Stack& s)
{
    LogWrapper::LogKey(Argument(s, 0), [&] { return LuaScriptLoader::ArgsToStr(s, 1); });
    return 0;
}

int LogProf(Stack& s)
{
    LogWrapper::LogProf([&] { return LuaScriptLoader::ArgsToStr(s, 0); });
    return 0;
}

} // namespace

std::string LuaScriptLoader::ScriptFile(const std::string& module)
{
    return module + (ResourceConfig::s_UseLuaBytes ? ".luac" : ".lua");
}

std::string LuaScriptLoader::GetLaunchFile()
{
    return ScriptFile("launch");
}

std::string LuaScriptLoader::CannotOpen(const std::string& module)
{
    return "cannot open " + module + ": No such file or directory" + ResourceManager::Instance()->FindFileError(module);
}

std::optional<std::string> LuaScriptLoader::LoadLua(const std::string& module, std::string& file)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogKey("res", [&] { return "load " + module; });
    file = ScriptFile(module);
    auto* manager = ResourceManager::Instance();
    std::optional<std::string> bytes;
    {
        Stopwatch watch(s_LoadTime);
        const bool isChunk = ResourceConfig::s_UseLuaBytes;
        if (auto request = manager->SyncLoadAsset(file, isChunk ? LoadType::LuaBytes : LoadType::Lua)) {
            if (auto* loaded = request->Obj().As<std::string>())
                bytes = *loaded;
            request->Dispose();
        }
    }
    if (!bytes)
        return std::nullopt;
    Stopwatch watch(s_DecodeTime);
    if (Open(file, SealOf(file), *bytes))
        return bytes;
    if (auto manifest = manager->LocalManifest())
        manifest->DelDamaged(manifest->GetPath(file), true); // it is fetched again
    return std::nullopt;
}

LuaScriptLoader::Seal LuaScriptLoader::SealOf(const std::string& file)
{
    auto* manager = ResourceManager::Instance();
    if (manager->HasManualFile(Lower(file))) // files are found by their names in lower case
        return {.m_IsByHand = true};
    auto manifest = manager->LocalManifest();
    const std::string entry = manifest ? manifest->GetPath(file) : "";
    const FileMetaPtr meta = entry.empty() ? nullptr : manifest->GeFileMetaByName(entry);
    return {.m_Digest = meta ? std::optional(meta->Md5()) : std::nullopt};
}

bool LuaScriptLoader::Open(const std::string& file, const Seal& seal, std::string& bytes)
{
    const char* refusal = nullptr;
    if (seal.m_IsByHand && bytes.starts_with('\x1b') && !Application::IsDevelopmentBuild())
        refusal = " was put there by hand and is compiled: it does not run.";
    else if (seal.m_Digest && Digest::Md5Of(bytes) != *seal.m_Digest)
        refusal = " is not the one of the manifest and does not run.";
    if (refusal)
        LogWrapper::LogError("The script " + file + refusal);
    else if (ResourceConfig::s_UseLuaBytes && !seal.m_IsByHand)
        LuaDLL::encry_decrypt(ResourceConfig::s_LuaKey, bytes, 0, static_cast<int32_t>(bytes.size()));
    return !refusal;
}

void LuaScriptLoader::OpenLibs(LuaState& lua)
{
    // Scripts come from the resource system only: the machine's own searchers have no folder to look in.
    const Script package = lua.Global("package").To<Script>();
    package->Set("path", "");
    package->Set("cpath", "");
    lua.Global("table.insert").To<Script>()->Call({package->Get("searchers"), 2, Host(Loader)});
    lua.Run(kModulesInAnyCase, "=modules");

    using L = LogWrapper;
    using Level = L::Level;
    /// @gives print(…), logtrace(…), logdebug(…), loginfo(…), logwarn(…), logerror(…), logfatal(…): write their
    /// arguments into the log, if its level lets them; print is logdebug. Vectors need tostring(v).
    /// @gives logassert(condition, …): an error line when the condition doesn't hold; the script goes on.
    /// @gives logexception(…): an exception with the calls that led there, as if the script had failed; it goes on.
    /// @gives logkey(key, …): a line of one subject. None comes before LogWrapper.SetKey(key, true).
    /// @gives logprof(…): the same for "profile", which is on at first.
    /// @gives dofile(name), loadfile(name): as in Lua, with a script's bare name, like require.
    const std::pair<const char*, int (*)(Stack&)> globals[] = {
        {"print", Write<L::LogDebug<std::string>, Level::Debug>},
        {"logtrace", Write<L::LogTrace<std::string>, Level::Trace>},
        {"logdebug", Write<L::LogDebug<std::string>, Level::Debug>},
        {"loginfo", Write<L::LogInfo<std::string>, Level::Info>},
        {"logwarn", Write<L::LogWarning<std::string>, Level::Warning>},
        {"logerror", Write<L::LogError<std::string>, Level::Error>},
        {"logfatal", Write<L::LogFatal<std::string>, Level::Fatal>},
        {"logassert", LogAssert},
        {"logkey", LogKey},
        {"logprof", LogProf},
        {"dofile", DoFile},
        {"loadfile", LoadFile},
    };
    for (auto& [name, function] : globals)
        lua.SetGlobal(name, Host(function));
    auto setGlobal = [&](const char* name, int (*function)(const Script&, Stack&), const char* needs) {
        lua.SetGlobal(
            name, Callable(std::make_shared<const std::function<int(Stack&)>>(
                      [function, needed = lua.Global(needs).To<Script>()](Stack& s) { return function(needed, s); })));
    };
    setGlobal("logexception", LogException, "debug.traceback");
    setGlobal("requireall", RequireAll, "package.loaded");
}

std::string LuaScriptLoader::ArgsToStr(Stack& stack, int pos)
{
    std::string text;
    for (int i = std::max(pos, 0); i < stack.m_Count; ++i) {
        if (i > 0)
            text += ' ';
        text += LuaState::TextOf(stack, i);
    }
    return text;
}
