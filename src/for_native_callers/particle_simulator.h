// Plays, pauses, scales and scrubs one effect as a whole: the particle systems, animators and clip players below a
// transform, and the time of its particles' shaders. What was destroyed since Init is left out.
#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/particles.h"
#include "engine/render/renderer.h"
#include "src/base/containers/object_pool.h"

class ParticleSimulator : public IPool {
public:
    // Binds what is active now and notes its speeds. Animators record their first five seconds, and rest until Play.
    void Init(tessel::Transform* tf);

    void Play();
    void Pause();
    void Resume(); // at the speeds last set, else those of Init
    void Stop();   // clears the particles
    bool IsPlaying() const { return m_IsPlaying; }

    // By the product: particles run so much faster than at Init, everything else at just that speed.
    void SetSimulationSpeedScale(float speedScaleValue, float timeScaleValue);
    void RevertSpeed() { SetSimulationSpeedScale(1, 1); }

    void SimulateParticles(float time, bool restart, bool fixedTimeStep);
    void SimulateAni(float time);

    void Revive() override;
    void Dispose() override; // gives lists and maps back to their pools, once

private:
    template <class T>
    using List = std::vector<tessel::Ref<T>>;
    using SpeedPool = DictionaryPool<int32_t, float>; // by Id()

    void TakeFromPools();
    void BindWithoutSubEmitters();
    void BakeAnimator();
    void RecordSpeed();
    void RecordAniSpeed();
    void SetParticleSpeedScale(float scale);
    void SetAniSpeedScale(float scale);
    void SetUVSpeedScale(float scale);
    void SetParticleUVSpeedScale(tessel::Renderer& renderer, float value);

    tessel::Ref<tessel::Transform> m_tf;
    bool m_IsPlaying = false;
    bool m_HasPooled = false; // the lists and maps below
    List<tessel::ParticleRenderer> m_allPsRenderers;
    List<tessel::Particles> m_particles;
    List<tessel::Animator> m_animators;
    List<tessel::ClipPlayer> m_animations;
    SpeedPool::Dictionary m_particlesSimulationSpeedDic; // as at Init; the other three follow what is set
    SpeedPool::Dictionary m_particlesAnimatorSpeedDic, m_particlesAnimationSpeedDic, m_particlesUVSpeedScaleDic;
};
