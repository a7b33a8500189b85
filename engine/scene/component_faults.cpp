/*
 * Words the messages about faults of components, each opening with the class and the object
 * concerned, and suggests class names close to a wrong one.
 */
#include "engine/scene/component_faults.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/core/type.h"
#include "engine/scene/scene_object.h"

namespace tessel {

std::string TitleOf(const Component& component)
{
    const std::string name = ClassName(typeid(component));
    // Only a living component is asked for its object, and it must have one.
    return component.Alive() ? name + " on \"" + component.GetOwner()->GetName() + "\"" : name + " (destroyed)";
}

void LogFault(const Component& component, const std::string& reason)
{
    Log::Error(TitleOf(component) + ": " + reason);
}

void WarnOfFault(const Component& component, const std::string& reason, const std::function<std::string()>& hint)
{
    // The hint is passed on as a function and not called here.
    Log::Once(LogKind::Warning, TitleOf(component) + ": " + reason, hint);
}

std::string ComponentHint(const std::string& wrong)
{
    std::vector<std::string> names;
    // Types without m_Make, which cannot be created by name, are no use as suggestions.
    for (const Type* type : Type::All())
        if (type->IsA(TypeOf<Component>()) && type->m_Make)
            names.emplace_back(type->ShortName());
    return DidYouMean(wrong, names);
}

} // namespace tessel
