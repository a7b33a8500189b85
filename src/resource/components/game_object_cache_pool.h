// Object templates that several users take parts from: loaded by the first, released by the last.
#pragma once
#include "engine/scene/scene_object.h"

#include <string>

struct GameObjectCachePool {
    // Pair every call that gives an object with a Release of the same name. None when the name loads nothing.
    static tessel::SceneObject* Retain(const std::string& resName);
    static void Release(const std::string& resName);
    static void Clear(); // for the engine's stop
};
