// Bring atlases whose sprites are in use before their bundle is open. Scenes carry one of the two.
#pragma once
#include "engine/assets/sprite.h"
#include "engine/scene/component.h"

// Brings the atlases that the engine asks for; answers only with an atlas.
class SpriteAtlasLateBindingManager : public tessel::Component {
public:
    static SpriteAtlasLateBindingManager* Instance() { return m_Instance.Get(); } // the latest one
    bool EnableDebugLog = true;                                                   // a line for each request and answer

    void OnAtlasRequested(const std::string& tag, const tessel::SpriteAtlas::Taker& action);
    void OnCreate() override;
    void OnDestroy() override;

private:
    tessel::Routine Load(std::string tag, tessel::SpriteAtlas::Taker action);
    inline static tessel::Ref<SpriteAtlasLateBindingManager> m_Instance;
};

// Brings the atlases that the engine asks for, and answers always: with none when there is no such atlas.
class LoadSpriteAtlas : public tessel::Component {
public:
    void OnAtlasRequest(const std::string& tag, const tessel::SpriteAtlas::Taker& action);
    void OnCreate() override;
    void OnDestroy() override;

private:
    static tessel::Routine Load(std::string tag, tessel::SpriteAtlas::Taker action);
};

void DescribeSpriteAtlasBinding();
