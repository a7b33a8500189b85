// Plays a named UI sound, for the events of a template or for scripts.
#pragma once
#include "engine/scene/component.h"

#include <string>

class UIAudioPlayer : public tessel::Component {
public:
    void Play();

    std::string soundResName;
};

void DescribeUIAudioPlayer();
