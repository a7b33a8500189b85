#include "engine/scene/component_faults.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/scene/scene_object.h"

namespace tessel {

std::string TitleOf(const Component& component)
{
    const std::string name = ClassName(typeid(component));
    return component.Alive() ? name + " on \"" + component.GetOwner()->GetName() + "\"" : name + " (destroyed)";
}

void LogFault(const Component& component, const std::string& reason)
{
    Log::Error(TitleOf(component) + ": " + reason);
}

} // namespace tessel
