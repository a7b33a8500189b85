// Hands the events of clips to a script function.
#pragma once
#include "engine/core/delegate.h"
#include "engine/scene/component.h"

enum class AnimType : int32_t { Begin, Middle, End };

class UIAnimationEvent : public tessel::Component {
public:
    void SetCallBack(tessel::Delegate<void(AnimType)> func) { m_func = std::move(func); }
    void AnimCallBackEnum(AnimType type) // called by clips
    {
        if (m_func)
            m_func(type);
    }
    void OnDestroy() override { m_func = nullptr; }

private:
    tessel::Delegate<void(AnimType)> m_func;
};

void DescribeUIAnimationEvent();
