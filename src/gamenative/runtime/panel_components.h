// What the publisher puts on its panel templates.
#pragma once
#include "engine/scene/component.h"

namespace tessel {
class Font;
}

// Tells the scripts that its panel is gone, whoever destroyed it.
class PanelOnDestroyHook : public tessel::Component {
public:
    void OnDestroy() override;
};

// Gives the text of its object the font that the game has registered under a name.
class TextManager : public tessel::Component {
public:
    void OnCreate() override;

    inline static tessel::Font* (*GetFont)(const std::string& name) = nullptr;
    std::string fontName;
};

void DescribePanelComponents();
