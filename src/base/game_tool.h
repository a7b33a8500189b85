// Small services on scene objects and texts.
#pragma once
#include "engine/scene/scene_object.h"

#include <string>
#include <vector>

struct GameTool {
    // Activating an object whose direct children are all inactive activates those too, by the same rule; deactivating
    // leaves them alone. None is ignored.
    static void SetActive(bool bActive, tessel::SceneObject* obj);
    static void SetActive(bool bActive, const std::vector<tessel::SceneObject*>& objs);

    static void SetLayer(tessel::SceneObject* go, int layer); // with its whole tree

    // For a width of `len` columns: a unit below 128 takes one, any other two. Never empty.
    static std::vector<std::u16string> BreakLines(const std::u16string& tx, int len);
};
