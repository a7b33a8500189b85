// The enabled components of one class, updated before every canvas render through one registration for all of them.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

// Components are held by reference, not owned. The list is static to one pair of class and method,
// so two classes never share a registration.
template <class T, void (T::*Update)()>
class BeforeCanvasRender {
public:
    static void Add(T* component)
    {
        // The first component registers UpdateAll and the last takes it away, so the canvas event
        // holds it once however many are enabled.
        if (s_Active.empty())
            tessel::Canvas::s_BeforeRender.Add(UpdateAll);
        s_Active.emplace_back(component);
    }
    static void Remove(T* component)
    {
        // References whose component is gone go too, or they would keep the list from becoming
        // empty.
        std::erase_if(s_Active, [&](const tessel::Ref<T>& one) { return !one || one.Get() == component; });
        if (s_Active.empty())
            tessel::Canvas::s_BeforeRender.Remove(UpdateAll);
    }
    static void UpdateAll()
    {
        // By index, since an update that enables another component may move the vector's storage.
        for (size_t i = 0; i < s_Active.size(); ++i) {
            try {
                if (T* component = s_Active[i].Get())
                    (component->*Update)();
            } catch (...) {
                tessel::Log::CurrentException("updating a " + tessel::ClassName(typeid(T)));
            }
        }
    }

private:
    inline static std::vector<tessel::Ref<T>> s_Active;
};
