// How log lines name an object: the names from its root down, joined by backslashes.
#pragma once
#include "engine/scene/scene_object.h"

inline std::string HierarchyPath(const tessel::Transform& transform)
{
    std::string path = transform.GetOwner()->GetName();
    for (const tessel::Transform* above = transform.GetParent(); above; above = above->GetParent())
        path.insert(0, above->GetOwner()->GetName() + "\\");
    return path;
}
