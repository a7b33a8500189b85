// The engine with its UI toolkit, under the virtual clock, for as long as a measurement lasts.
#pragma once
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/ui/register.h"

struct UiEngine {
    UiEngine()
    {
        tessel::Engine::Start({.m_VirtualClock = true});
        tessel::RegisterAssets();
        tessel::RegisterRender();
        tessel::RegisterUi();
    }
    UiEngine(const UiEngine&) = delete;
    ~UiEngine() { tessel::Engine::Stop(); }
};
