// How the views of this folder tell what went wrong, and how they call scripts without being left half way.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/component.h"
#include "engine/scene/component_faults.h"
#include "engine/ui/ui_transform.h"

void LogCurrentError(const tessel::Component& view, const std::string& where); // in a catch block

// What a view needs of its template beyond its own fields. Each tells what does not fit, as a warning: the view works
// all the same, but not as its author saw it.
void CheckView(const tessel::Component& view, const tessel::UiTransform& viewport); // once its rows are there
void CheckPivot(const tessel::Component& view, const std::string& part, tessel::Vec2 is, tessel::Vec2 wanted);

[[noreturn]] inline void RefuseCall(const tessel::Component& view, const std::string& reason) // a script error
{
    throw std::invalid_argument(TitleOf(view) + ": " + reason);
}

// Calls a callback that is set; its error becomes a log entry. It may have changed or destroyed the view.
template <class Callback, class... A>
void Notify(const tessel::Component& view, const Callback& callback, const A&... arguments)
{
    try {
        if (callback)
            callback(arguments...);
    } catch (...) {
        LogCurrentError(view, "a callback");
    }
}
