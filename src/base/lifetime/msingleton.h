// A component of which the scene holds at most one, found there or made on a hidden object that survives scene changes.
#pragma once
#include "engine/core/type.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"

template <class T>
class MSingleton : public tessel::Component {
public:
    static T* Instance()
    {
        if (!s_Instance)
            s_Instance = tessel::Scenes::First<T>();
        if (!s_Instance) {
            const std::string name = tessel::ClassName(typeid(T));
            auto* object = new tessel::SceneObject(name.substr(name.rfind('.') + 1));
            using F = tessel::SceneObject;
            object->SetFlags(F::Hidden | F::NotEditable | F::NotSaved | F::KeepWhenUnused);
            object->KeepAcrossScenes();
            s_Instance = object->Add<T>();
        }
        return s_Instance.Get();
    }
    static bool HasInstance() { return bool(s_Instance); }

private:
    inline static tessel::Ref<T> s_Instance;
};
