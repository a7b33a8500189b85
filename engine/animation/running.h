// The enabled components of one class, which the frame's motion step walks.
#pragma once
#include "engine/core/object.h"

#include <vector>

namespace tessel {

template <class T>
class Running {
public:
    static void Add(T* component) { s_All.push_back(component); }
    static void Remove(T* component) { std::erase(s_All, component); }

    // In the order of enabling. Those that `step` disables or destroys are left out, new ones wait for the next walk.
    template <class Step>
    static void Each(Step step)
    {
        const std::vector<Ref<T>> all(s_All.begin(), s_All.end());
        for (const Ref<T>& component : all)
            if (component && component->IsRunning())
                step(*component);
    }

private:
    inline static std::vector<T*> s_All;
};

} // namespace tessel
