// Small components that UI templates carry.
#pragma once
#include "engine/render/command_buffer.h"
#include "engine/ui/image.h"

struct Delayer {
    tessel::Ref<tessel::SceneObject> gameObject;
    float delay = 0;    // seconds
    bool alive = false; // waits; not stored
};

// Puts objects into one state when it is enabled, and each into the other one after its delay. One without a delay is
// left alone.
class ActiveDelayCompnent : public tessel::Component {
public:
    std::vector<Delayer> m_Delayers;
    bool m_IsActive = false; // the first state

    void OnEnable() override;
    void OnFrame() override;

private:
    float m_PlayedTime = 0;
};

// Once each time it is enabled, takes what has been drawn before a camera begins, and shows it on its object's raw
// image.
class UIScreenShotComponent : public tessel::Component {
public:
    tessel::Ref<tessel::Camera> CaptureCamera;

    void OnEnable() override;
    void OnDisable() override;

private:
    void Shot(tessel::Camera* c);
    void ShowOnImage(tessel::Texture* texture);
    tessel::Ref<tessel::RenderTexture> rt;
};

enum class AnimType : int32_t { Begin, Middle, End };

// Hands the events of clips to a script function.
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
