// How the views of this folder tell what went wrong, and how they call scripts without being left half way.
#pragma once
#include "engine/core/log.h"
#include "engine/scene/component.h"
#include "engine/scene/component_faults.h"

void LogCurrentError(const tessel::Component& view, const std::string& where); // in a catch block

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
