// Brings resources and scripts up to date at the client's start.
#pragma once
#include "src/base/singleton.h"
#include "src/hotupdate/before_hot_update_abstract.h"

class HotUpdateManager : public BaseUtil::ASingleton<HotUpdateManager> {
public:
    void WaitFor(BeforeHotUpdateAbstract* beforeHotUpdateLogic); // once
    bool Ready() const { return m_Ready; }  // the game may start
    bool NeedReloadLua() const { return false; } // scripts changed: an existing state must be made anew
    void Update(float delta); // milliseconds
    void OnApplicationPause();

private:
    friend class BaseUtil::NonPublicCtor<HotUpdateManager>;
    HotUpdateManager() = default;
    bool m_Ready = false;
};
