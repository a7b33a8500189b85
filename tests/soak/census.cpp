/*
 * Counts what the running client holds, and names what one count has more of than an earlier one.
 * Take first collects both script heaps and reads the program's heap, and only then lets
 * CountThings fill a map keyed by kind and name. ThingsBeyond and BytesBeyond pass two such maps
 * to Beyond, which writes a line for each excess. The census lies on the heap that it measures, so
 * it also records its own size for the later comparison.
 */
#include "tests/soak/census.h"

#include "engine/assets/bundle.h"
#include "engine/core/type.h"
#include "engine/data/text.h"
#include "engine/device/memory.h"
#include "engine/lua/lua_state.h"
#include "engine/render/camera.h"
#include "engine/render/command_buffer.h"
#include "engine/render/render_texture.h"
#include "engine/scene/scenes.h"
#include "src/gamenative/scripts/lua_state_manager.h"
#include "src/luahost/script_manager.h"
#include "src/resource/res_request.h"

using namespace tessel;

namespace {

// Falls back on the compiler's name for the class when the object has no registered Type, so it is
// still counted.
std::string ClassOf(const Object& object)
{
    const Type* type = Type::Of(object);
    return type ? type->Name() : typeid(object).name();
}

// Finalizers free what only a later pass collects, and a machine shrinks its tables by halves.
constexpr const char* kWeigh = "for pass = 1, 6 do collectgarbage() end return collectgarbage('count') * 1024";

} // namespace

Census Census::Take()
{
    Census census;
    LuaState& game = *ScriptManager::Instance()->GetLuaState();
    game.Run("jit.flush()", "=census"); // compiled traces lie in the same heap, and come when they like
    census.m_Bytes["the game's scripts"] = int64_t(game.Run(kWeigh, "=census").at(0).To<double>());
    if (LuaStateManager::IsInitialized())
        census.m_Bytes["the panels' scripts"] = int64_t(LuaStateManager::DoBuffer(kWeigh, "census").To<double>());
    // Read after the script collections and before CountThings, so the figure has neither that
    // garbage nor the names counted below.
    const int64_t heap = Memory::GetUsed();
    census.CountThings();
    census.m_Bytes["the program"] = heap;
    census.m_OwnBytes = Memory::GetUsed() - heap;
    return census;
}

void Census::CountThings()
{
    for (const SceneObject* object : Scenes::All()) {
        ++m_Things["object " + object->GetName()];
        for (const Component* component : object->Components())
            ++m_Things["component " + ClassOf(*component)];
    }
    for (const Asset* asset : Asset::All())
        ++m_Things["asset " + ClassOf(*asset) + " " + asset->GetName()];
    for (const std::string& name : Bundle::OpenNames())
        ++m_Things["bundle " + name];
    for (const auto& [id, name] : ResRequest::GetResRequests())
        ++m_Things["load handle " + name];
    // Only the events before ImageEffects are visited; a list added to two of them counts twice.
    for (Camera* camera : Camera::All())
        for (int event = 0; event < int(CameraEvent::ImageEffects); ++event)
            for (const CommandBuffer* list : camera->Commands(CameraEvent(event)))
                ++m_Things["command list " + list->GetName()];
    m_Things["pooled textures"] = RenderTexture::TakenCount();
}

std::string Census::ThingsBeyond(const Census& before) const
{
    return Beyond(m_Things, before.m_Things, 0);
}

std::string Census::BytesBeyond(const Census& before, int64_t slack) const
{
    Counts then = before.m_Bytes;
    // If the earlier census read 1000 bytes and then took 40 for itself, the later one is measured
    // against 1040.
    then["the program"] += before.m_OwnBytes;
    return Beyond(m_Bytes, then, slack);
}

// Walks the names of the later map only: a new name counts from 0, and one that shrank or vanished
// gives no line. With slack 0, 5 against 2 gives "3 more than 2"; with slack 3 it gives nothing,
// as 5 is not above 2 + 3.
std::string Census::Beyond(const Counts& now, const Counts& before, int64_t slack)
{
    std::string lines;
    for (const auto& [name, count] : now)
        if (const int64_t was = before.contains(name) ? before.at(name) : 0; count > was + slack)
            lines += Format("{0}: {1} more than {2}\n", name, count - was, was);
    return lines;
}
