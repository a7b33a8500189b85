// A step that may run before the hot update: the login screens are one.
#pragma once
#include "engine/core/delegate.h"

class BeforeHotUpdateAbstract {
public:
    virtual ~BeforeHotUpdateAbstract() = default;
    virtual void Init(tessel::Delegate<void()> onFinish) { m_OnFinish = std::move(onFinish); }
    virtual void Dispose() { m_OnFinish = nullptr; }

protected:
    tessel::Delegate<void()> m_OnFinish;
};

struct BeforeHotUpdateLogic {
    inline static BeforeHotUpdateAbstract* Instance = nullptr; // the current step, or none
};
