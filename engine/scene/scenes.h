// The loaded scenes as one tree of objects, and the look-ups over it.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/operation.h"
#include "engine/scene/scene_object.h"

#include <functional>

namespace tessel {

class Template;

class Scenes {
public:
    // By file name without folder and extension. Takes effect early in the next frame (step 2): replaces all scenes
    // (kept objects stay) or adds. An unknown name is an error entry, and the operation still ends.
    static void Load(const std::string& name, bool add = false) { LoadAsync(name, add); }
    static std::shared_ptr<AsyncOp> LoadAsync(const std::string& name, bool add = false);
    static std::string GetActiveName();
    inline static Event<const std::string&, bool> s_OnLoaded; // (name, added): all objects are created, none is started

    static SceneObject* Find(const std::string& nameOrPath); // active objects only; "/Shop/Buy" begins at a root
    template <class T>
    static T* First() // active objects only
    {
        for (SceneObject* root : Roots())
            if (T* found = root->GetInChildren<T>())
                return found;
        return nullptr;
    }
    static std::vector<SceneObject*> All(); // every loaded one, hidden and inactive included
    static const std::vector<SceneObject*>& Roots();

    // Puts objects from outside at the root of the scene: all are there before the first OnCreate.
    static void Place(const std::vector<SceneObject*>& objects);

    // Where scenes come from: built-in ones and open bundles. Filled by the asset folder.
    inline static std::function<Template*(const std::string& name)> s_Source;

    static void RunLoads(); // for the frame
    static void Clear();    // for the engine's stop: ends every object

private:
    friend class Transform;
    friend class SceneObject;
    static void AddRoot(SceneObject* object);
    static void RemoveRoot(SceneObject* object);
    static bool IsRoot(const SceneObject* object) { return object && object->m_IsRoot; }
    static int RootIndex(const SceneObject* object);
};

} // namespace tessel
