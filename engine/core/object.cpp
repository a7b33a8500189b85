/*
 * Ends objects in two stages: first the cell is emptied, which turns every Ref to none, and at the
 * end of the frame the memory is freed. Destroy only queues for the first stage.
 */
#include "engine/core/object.h"

#include "engine/core/asset.h"
#include "engine/core/log.h"

#include <vector>

namespace tessel {

namespace {
std::atomic<int32_t> s_LastId{0};
std::vector<Ref<Object>> s_Later; // doomed, still fully present
std::vector<Object*> s_Dead;      // gone for everybody, memory not yet freed
} // namespace

Object::Object() : m_Cell(new ObjectCell(++s_LastId, this)) {}

Object::~Object()
{
    m_Cell->m_Object = nullptr;
    m_Cell->Drop();
}

void Graveyard::Destroy(Object* object)
{
    if (object && object->Alive())
        s_Later.push_back(object);
}

void Graveyard::DestroyNow(Object* object)
{
    // The flag stops a second run when OnDying destroys its own object again, as the cell is still
    // full then.
    if (!object || !object->Alive() || std::exchange(object->m_Dying, true))
        return;
    object->OnDying();
    object->m_Cell->m_Object = nullptr;
    s_Dead.push_back(object);
}

void Graveyard::EndOfFrame()
{
    // By index, because OnDying may queue more objects and move the vector's storage; those end in
    // this same pass.
    for (size_t i = 0; i < s_Later.size(); ++i)
        DestroyNow(Ref<Object>(s_Later[i]).Get());
    s_Later.clear();
    for (Object* object : std::exchange(s_Dead, {}))
        delete object;
}

void Destroy(Object* object)
{
    Graveyard::Destroy(object);
}

void DestroyNow(Object* object, bool assetToo)
{
    if (auto* asset = dynamic_cast<Asset*>(object); asset && asset->Alive() && asset->BelongsToBundle() && !assetToo) {
        Log::Error("Destroying the asset '" + asset->GetName() + "' is not permitted: its bundle owns it.");
        return;
    }
    Graveyard::DestroyNow(object);
}

} // namespace tessel
