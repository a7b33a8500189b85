// For components of which an object may carry only one.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/scene_object.h"

namespace tessel {

// First in OnCreate. True when an earlier one of its class stands on the object: `component` has ended then, with an
// error entry. It is never enabled, but has had its OnDestroy.
template <class T>
bool EndIfSecond(T* component)
{
    const SceneObject* owner = component->GetOwner();
    if (owner->Get<T>() == component)
        return false;
    Log::Error("\"" + owner->GetName() + "\" has a " + ClassName(typeid(T)) + " already: the second is removed.");
    DestroyNow(component);
    return true;
}

} // namespace tessel
