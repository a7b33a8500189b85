/*
 * Publishes the client's speed, memory, loaded resources and diagnostic switches to scripts as the
 * type App. DescribeApp binds the script names to the functions above it, to static fields or to
 * calls into the resource code. App itself keeps just the overlay switch; the profiler, statistics
 * and LOD settings live in ResourceConfig, where other code reads them too. What concerns the
 * scripts' own state goes through Scripts(), which can be null, so those functions have an answer
 * for a client without scripts.
 */
#include "src/boot/app.h"

#include "engine/assets/bundle.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/memory.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/time.h"
#include "src/app/engine_game_helper.h"
#include "src/boot/debug_overlays.h"
#include "src/boot/game_main.h"
#include "src/luahost/script_manager.h"
#include "src/resource/loaders/asset_loader_mgr.h"
#include "src/resource/local_loader.h"
#include "src/resource/settings/resource_config.h"

using tessel::Memory, tessel::Time;

namespace {

// Null while there is no ScriptManager, so callers test the result before use.
tessel::LuaState* Scripts()
{
    return ScriptManager::HasInstance() ? ScriptManager::Instance()->GetLuaState() : nullptr;
}

// The conversion comes before the division, so fractions survive: 1536 bytes give 1.5.
float Kib(int64_t bytes)
{
    return float(bytes) / 1024;
}

std::vector<std::string> OpenBundleNames() // "ui.bundle", without folder and digest
{
    std::vector<std::string> names = tessel::Bundle::OpenNames();
    for (std::string& name : names) {
        name.erase(0, name.rfind('/') + 1);
        name.erase(0, name.find('@') + 1);
    }
    return names;
}

// With the profiler off the result is an empty optional and not an empty map, so "not recorded"
// differs from "nothing requested". The requests are asked for even then, for the sake of the
// message.
std::optional<std::map<int32_t, std::string>> LiveRequests()
{
    auto names = ResourceManager::Instance()->GetResRequests(); // says so when the profiler is off
    return ResourceConfig::s_Profiler ? std::optional(std::move(names)) : std::nullopt;
}

} // namespace

bool App::Profiler()
{
    return ResourceConfig::s_Profiler;
}
void App::SetProfiler(bool on)
{
    ResourceConfig::s_Profiler = on;
}

// std::exchange stores the new state and returns the old one, so the overlay is added just on a
// change from off to on. GameMain must exist by then, since its object carries the overlay.
void App::SetShowFps(bool on)
{
    if (std::exchange(showFps, on) != on && on)
        GameMain::Instance()->GetOwner()->Add<ShowFPS>();
}

bool App::SpeedStatistics()
{
    return ResourceConfig::s_SpeedStatistics;
}
// The switch is stored before GameMain is called, so code that runs from there already sees it on.
void App::SetSpeedStatistics(bool on)
{
    if (std::exchange(ResourceConfig::s_SpeedStatistics, on) != on && on)
        GameMain::Instance()->SpeedStatistics(); // all others look at the switch
}

// The inverse of the last frame's length: 0.02 s gives 50. A frame without length gives 0 instead
// of a division by zero.
float App::Fps()
{
    return Time::Delta() > 0 ? 1 / Time::Delta() : 0;
}
float App::CMem()
{
    return Kib(Memory::GetUsed());
}
float App::CReservedMem()
{
    return Kib(Memory::GetReserved());
}
float App::ProcessMem()
{
    return Kib(Memory::GetProcess());
}
float App::LuaMem()
{
    const tessel::LuaState* scripts = Scripts();
    return scripts ? Kib(int64_t(scripts->BytesInUse())) : 0;
}

// The scripts' garbage is collected before the trim, so that memory freed by the collection is
// already free when the heap is trimmed.
void App::ClearMemory()
{
    if (tessel::LuaState* scripts = Scripts())
        scripts->Collect();
    Memory::Trim();
}

// The loader comes back as a general type, hence the cast. Without a loader, or with one of
// another class, the result is an empty set of times.
ResourceManager::LoadTimes App::GetGameObjectLoadTimes()
{
    auto* loader = dynamic_cast<GameObjectLoader*>(AssetLoaderMgr::GetLoader(LoadType::SceneObject));
    return loader ? loader->LoadTimes() : ResourceManager::LoadTimes();
}

// One line for each living object, its type and its name, such as "SceneObject hero". A type that
// is not described shows as "Object".
std::string App::GetObjects()
{
    std::string text;
    if (const tessel::LuaState* scripts = Scripts())
        scripts->Objects([&](int32_t, tessel::Object* object) {
            // Scripts can still hold a reference whose object was destroyed; it has no name to
            // read.
            if (!object)
                return;
            const tessel::Type* type = tessel::Type::Of(*object);
            text += (type ? type->Name() : "Object") + " " + object->GetName() + "\n";
        });
    return text;
}

// Unlike GetObjects, this keeps destroyed objects in the list. With hero under 3 and a destroyed
// object under 4 it ends in "reference 3 hero", "reference 4 null" and "null object 1". Without
// scripts even the heading is left out.
std::string App::GetBackUpObjects()
{
    const tessel::LuaState* scripts = Scripts();
    if (!scripts)
        return "";
    std::string text = "objectsBackMap data\n";
    int destroyed = 0;
    scripts->Objects([&](int32_t id, tessel::Object* object) {
        text += tessel::Format("reference {0} {1}\n", id, object ? object->GetName() : "null");
        destroyed += !object;
    });
    return text + tessel::Format("null object {0}", destroyed);
}

// The count is captured by value, so the message does not depend on when, or whether, the log
// builds it.
void App::ClearNullObjects()
{
    if (tessel::LuaState* scripts = Scripts()) {
        const int count = scripts->ForgetDestroyed();
        LogWrapper::LogDebug([count] { return tessel::Format("Clear {0} null objects", count); });
    }
}

void DescribeApp()
{
    using M = ResourceManager;
    // Of a resource's versions, as the script "cfg_lod" names them. LODManager's quality level is another one.
    tessel::Describe<LodLevel>("LodLevel")
        .Constant("low", LodLevel::low)
        .Constant("normal", LodLevel::normal)
        .Constant("high", LodLevel::high);
    // A unary plus turns a lambda into a plain function pointer, whose type spells out its
    // arguments and result. Gcmem repeats CMem and TotalMem repeats CReservedMem, because there is
    // one native heap to measure. Properties given a single function have no setter.
    tessel::Describe<App>("App")
        .StaticData("LodLevel", &ResourceConfig::s_LodLevel)
        .StaticData("CacheFont", &ResourceConfig::s_CacheFont)
        .StaticProperty(
            "ShaderABName", +[] { return ResourceConfig::s_ShaderABName; })
        .StaticProperty("Profiler", &App::Profiler, &App::SetProfiler)
        .StaticProperty("ShowFps", &App::ShowFps, &App::SetShowFps)
        .StaticProperty("SpeedStatistics", &App::SpeedStatistics, &App::SetSpeedStatistics)
        .StaticProperty("StoragePath", &EngineGameHelper::StoragePath)
        .StaticProperty("Fps", &App::Fps)
        .StaticProperty("TargetFrame", &Time::GetTargetRate, &Time::SetTargetRate)
        .StaticProperty("CMem", &App::CMem)
        .StaticProperty("CReservedMem", &App::CReservedMem)
        .StaticProperty("Gcmem", &App::CMem)
        .StaticProperty("ProcessMem", &App::ProcessMem)
        .StaticProperty("TotalMem", &App::CReservedMem)
        .StaticProperty("LuaMem", &App::LuaMem)
        .StaticProperty(
            "IsDevelopmentVersion", +[] { return false; })
        .Static("ClearMemory", &App::ClearMemory)
        .Static(
            "GetCurrenAssets", +[] { return M::Instance()->GetAssets(); })
        .Static(
            "GetABs", +[] { return M::Instance()->GetABs(); })
        .Static("GetTesselAbs", OpenBundleNames)
        .Static("GetResRequests", LiveRequests)
        .Static(
            "DisposeAll", +[] { M::Instance()->DisposeAll(); }) // all that is loaded, also what open screens show
        .Static("GetTrace", &ResRequest::GetTrace)
        .Static("GetAssetTime", &ResRequest::GetTime)
        .Static(
            "MakeDir",
            +[](const std::string& dir) {
                // Scripts get no result from MakeDir; a failure shows up in the error log alone.
                std::string reason;
                if (!tessel::Files::MakeFolder(dir, &reason))
                    LogWrapper::LogError(reason);
            })
        .Static(
            "GetABLoadTimes", +[] { return LocalLoader::Instance()->ABLoadTimes(); })
        .Static(
            "GetABAsyncLoadTimes", +[] { return LocalLoader::Instance()->ABAsyncLoadTimes(); })
        .Static(
            "GetAssetLoadTimes", +[] { return M::Instance()->AssetLoadTimes(); })
        .Static(
            "GetAssetAsyncLoadTimes", +[] { return M::Instance()->AssetAsyncLoadTimes(); })
        .Static("GetGameObjectLoadTimes", &App::GetGameObjectLoadTimes)
        .Static("GetObjects", &App::GetObjects)
        .Static("GetBackUpObjects", &App::GetBackUpObjects)
        .Static("ClearNullObjects", &App::ClearNullObjects);
}
