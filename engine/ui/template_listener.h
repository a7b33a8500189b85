// How a template listens to a widget of its own:
//
//   { "type": "Button", "OnClickCB": [ { "target": { "ref": "Bell", "type": "AudioSource" }, "method": "Play" } ] }
#pragma once
#include "engine/core/value.h"
#include "engine/scene/component.h"

#include <string>

namespace tessel {

struct TemplateListener {
    void Call(List arguments = {}) const; // nothing once the target is gone

    Ref<Component> target;
    std::string method; // as scripts call it
};

void DescribeTemplateListener();

} // namespace tessel
