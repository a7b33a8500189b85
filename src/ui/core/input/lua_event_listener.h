// A script function as the click handler of an object.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/core/delegate.h"
#include "engine/scene/scene_object.h"

// Plays the click sound before the function runs.
struct BeforeClickHook {
    // Plays this clip, or its default sound when there is none. Set by the audio manager.
    inline static tessel::Delegate<void(tessel::AudioClip*)> playclickaudio;

    void Proc() const
    {
        if (m_bplayaudio && playclickaudio)
            playclickaudio(m_audio.Get());
    }
    bool operator==(const BeforeClickHook&) const = default;
    tessel::Ref<tessel::AudioClip> m_audio;
    bool m_bplayaudio = true;
    bool m_isGuide = false; // else a guide's click would equal the view's own on the same function
};

class LuaEventListener_Void_Event {
public:
    LuaEventListener_Void_Event(tessel::Script func, tessel::Script self,
                                std::optional<BeforeClickHook> beforehook = {})
        : m_Func(std::move(func)), m_Self(std::move(self)), m_beforehook(beforehook)
    {
    }
    // The function may end this listener: what is still needed is held here.
    void Call(tessel::SceneObject* go) const
    {
        const tessel::Script func = m_Func;
        if (m_beforehook)
            m_beforehook->Proc();
        func->Invoke<void>(go);
    }
    void CallWithSelf(tessel::SceneObject* go) const
    {
        const tessel::Script func = m_Func, self = m_Self;
        if (m_beforehook)
            m_beforehook->Proc();
        func->Invoke<void>(self, go);
    }

    bool Same(const LuaEventListener_Void_Event& other) const
    {
        return m_Func->Same(*other.m_Func) && m_Self->Same(*other.m_Self) && m_beforehook == other.m_beforehook;
    }

private:
    tessel::Script m_Func, m_Self;
    std::optional<BeforeClickHook> m_beforehook;
};
