// Keeps the boot configuration for services that must not depend on the boot component.
#pragma once
#include "src/app/i_game_main.h"
#include "src/base/lifetime/singleton.h"

class GameImmortal : public BaseUtil::ASingleton<GameImmortal> {
public:
    AppConfig* AppConf() const { return m_AppConfig; }

private:
    friend class BaseUtil::NonPublicCtor<GameImmortal>;
    GameImmortal() : m_AppConfig(IGameMain::Instance() ? IGameMain::Instance()->appConfig() : nullptr) {}
    AppConfig* m_AppConfig;
};
