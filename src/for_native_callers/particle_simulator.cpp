/*
 * Plays, pauses, scales and scrubs the particle systems, animators and clip players below one
 * transform as a single effect. Init collects the components into pooled lists, records their
 * speeds by component id and bakes the animators. The other operations walk those lists and pass
 * over what has been destroyed since; Resume and the scaling also look up the recorded speeds.
 * Dispose gives lists and tables back to their pools, after which Init takes new ones.
 */
#include "src/for_native_callers/particle_simulator.h"

#include "engine/device/application.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <unordered_set>

using namespace tessel;

namespace {

constexpr int kBakedFrames = 300; // five seconds
constexpr float kBakedStep = 1.0f / 60;

template <class T>
void Collect(std::vector<Ref<T>>& to, Transform& root)
{
    const auto found = root.GetOwner()->AllInChildren<T>();
    to.assign(found.begin(), found.end());
}

// The exchange leaves the member empty, so it shares nothing with the list that goes to the pool.
template <class T>
void GiveBack(std::vector<T>& list)
{
    ListPool<T>::Push(std::exchange(list, {}));
}

// A Ref whose component is gone tests false and is skipped. `visit` must not change the list, as
// that would invalidate the loop's iterators.
template <class T, class Do>
void EachAlive(const std::vector<Ref<T>>& list, Do visit)
{
    for (const Ref<T>& component : list)
        if (component)
            visit(*component);
}

// With the speed that `speeds` has for it; those without one are left alone.
template <class T, class Do>
void EachRecorded(const std::vector<Ref<T>>& list, std::unordered_map<int32_t, float>& speeds, Do visit)
{
    // The speed is passed by reference, so a visitor can overwrite the record, as SetAniSpeedScale
    // does.
    EachAlive(list, [&](T& component) {
        if (auto found = speeds.find(component.Id()); found != speeds.end())
            visit(component, found->second);
    });
}

// Null when the player has no default clip or no state under that clip's name; callers have to
// check.
ClipState* DefaultState(ClipPlayer& player)
{
    return player.GetDefaultClip() ? player.Find(player.GetDefaultClip()->GetName()) : nullptr;
}

void SetSpeed(ClipPlayer& player, float speed)
{
    if (ClipState* state = DefaultState(player))
        state->m_Speed = speed;
}

void Start(ClipPlayer& player)
{
    if (!player.IsPlaying())
        player.Play();
    if (ClipState* state = DefaultState(player))
        state->m_Enabled = true;
}

void Start(Animator& animator)
{
    animator.Rebind();
    // Leaves the playback mode in which BakeAnimator ends.
    animator.StopPlayback();
    animator.SetEnabled(true);
}

} // namespace

void ParticleSimulator::Init(Transform* tf)
{
    m_tf = tf;
    m_IsPlaying = false;
    if (!tf)
        return LogWrapper::LogError("ParticleSimulator.Init: there is no effect to bind");
    TakeFromPools();
    Collect(m_particles, *tf);
    if (Application::IsPlaying())
        Collect(m_allPsRenderers, *tf);
    else
        BindWithoutSubEmitters();
    Collect(m_animators, *tf);
    Collect(m_animations, *tf);
    RecordSpeed(); // first: an event of a baked clip may end the effect
    BakeAnimator();
}

void ParticleSimulator::TakeFromPools()
{
    // Lists are taken once until Dispose, so a second Init refills those it has instead of
    // dropping them and taking more.
    if (std::exchange(m_HasPooled, true))
        return;
    m_allPsRenderers = ListPool<Ref<ParticleRenderer>>::Pop();
    m_particles = ListPool<Ref<Particles>>::Pop();
    m_animators = ListPool<Ref<Animator>>::Pop();
    m_animations = ListPool<Ref<ClipPlayer>>::Pop();
    for (auto* speeds : {&m_particlesSimulationSpeedDic, &m_particlesAnimatorSpeedDic, &m_particlesAnimationSpeedDic,
                         &m_particlesUVSpeedScaleDic})
        *speeds = SpeedPool::Pop();
}

// Used outside play mode. Drops each system that another one names as its sub-emitter, then builds
// the renderer list from the systems that remain, so the order of the two steps matters.
void ParticleSimulator::BindWithoutSubEmitters()
{
    std::unordered_set<int32_t> subEmitters;
    for (const auto& system : m_particles)
        for (const auto& emitter : system->GetSubEmitters())
            subEmitters.insert(emitter.Id());
    std::erase_if(m_particles, [&](const auto& system) { return subEmitters.contains(system.Id()); });
    m_allPsRenderers.clear();
    for (const auto& system : m_particles)
        m_allPsRenderers.emplace_back(system->GetOwner()->Get<ParticleRenderer>());
}

void ParticleSimulator::BakeAnimator()
{
    // Walks a copy, because an event may end the effect and give the member list back in the
    // middle of the loop.
    for (const Ref<Animator>& animator : List<Animator>(m_animators)) { // the events of its clip are called meanwhile
        auto isActive = [&] { return animator && animator->GetOwner()->GetActive(); };
        if (!animator)
            continue;
        animator->Rebind();
        animator->StopPlayback();
        if (isActive())
            animator->StartRecording(kBakedFrames);
        // Records 300 steps of 1/60 second, five seconds in all. Activity is asked again before
        // each step, since an event in the last one may have switched the object off or destroyed
        // it; the recording then ends early.
        for (int frame = 0; frame < kBakedFrames && isActive(); ++frame)
            animator->Step(kBakedStep);
        if (animator)
            animator->StartPlayback(); // ends the recording
    }
}

void ParticleSimulator::RecordSpeed()
{
    EachAlive(m_particles, [&](Particles& one) { m_particlesSimulationSpeedDic.emplace(one.Id(), one.GetSpeed()); });
    RecordAniSpeed();
    // The scale is not read from the material: each renderer is taken to start at 1.
    EachAlive(m_allPsRenderers, [&](Renderer& renderer) { m_particlesUVSpeedScaleDic.emplace(renderer.Id(), 1); });
}

void ParticleSimulator::RecordAniSpeed()
{
    EachAlive(m_animators, [&](Animator& animator) {
        if (!m_particlesAnimatorSpeedDic.emplace(animator.Id(), animator.GetSpeed()).second)
            LogWrapper::LogError("重复animator", animator.GetOwner()->GetName());
    });
    EachAlive(m_animations, [&](ClipPlayer& player) {
        const ClipState* state = DefaultState(player);
        // A player that fails here gets no record, so Resume and the scaling leave it alone.
        if (!state)
            LogWrapper::LogError(m_tf->GetOwner()->GetName() + "特效中的animation组件内容为空");
        else if (state->m_Name.empty() || !m_particlesAnimationSpeedDic.emplace(player.Id(), state->m_Speed).second)
            LogWrapper::LogError("重复animation", player.GetOwner()->GetName());
    });
}

void ParticleSimulator::Play()
{
    EachAlive(m_particles, [](Particles& system) { system.Play(); });
    EachAlive(m_animators, [](Animator& animator) { Start(animator); });
    EachAlive(m_animations, [](ClipPlayer& player) { Start(player); });
    m_IsPlaying = true;
}

// Sets the speeds in the components to 0 but not in the tables, which keep the values that Resume
// writes back.
void ParticleSimulator::Pause()
{
    EachAlive(m_particles, [](Particles& system) { system.Pause(); });
    EachAlive(m_animators, [](Animator& animator) { animator.SetSpeed(0); });
    EachAlive(m_animations, [](ClipPlayer& player) { SetSpeed(player, 0); });
    EachAlive(m_allPsRenderers, [&](Renderer& renderer) { SetParticleUVSpeedScale(renderer, 0); });
    m_IsPlaying = false;
}

void ParticleSimulator::Resume()
{
    EachAlive(m_particles, [](Particles& system) {
        // A stopped system stays stopped; only those paused or still running are played.
        if (!system.IsStopped())
            system.Play();
    });
    EachRecorded(m_animators, m_particlesAnimatorSpeedDic, [](Animator& animator, float speed) {
        Start(animator);
        animator.SetSpeed(speed);
    });
    EachRecorded(m_animations, m_particlesAnimationSpeedDic, [](ClipPlayer& player, float speed) {
        Start(player);
        SetSpeed(player, speed);
    });
    EachRecorded(m_allPsRenderers, m_particlesUVSpeedScaleDic,
                 [&](Renderer& renderer, float scale) { SetParticleUVSpeedScale(renderer, scale); });
    m_IsPlaying = true;
}

void ParticleSimulator::Stop()
{
    EachAlive(m_particles, [](Particles& system) { system.Stop(false, true); });
    EachAlive(m_animators, [](Animator& animator) { animator.SetEnabled(false); });
    EachAlive(m_animations, [](ClipPlayer& player) {
        if (ClipState* state = DefaultState(player))
            state->m_Enabled = false;
    });
    m_IsPlaying = false;
}

void ParticleSimulator::SetSimulationSpeedScale(float speedScaleValue, float timeScaleValue)
{
    // Both factors act as one: a speed scale of 2 at a time scale of 0.5 gives 1.
    const float scale = speedScaleValue * timeScaleValue;
    SetParticleSpeedScale(scale);
    SetAniSpeedScale(scale);
    SetUVSpeedScale(scale);
}

void ParticleSimulator::SetParticleSpeedScale(float scale)
{
    EachRecorded(m_particles, m_particlesSimulationSpeedDic,
                 [=](Particles& system, float atInit) { system.SetSpeed(atInit * scale); });
}

void ParticleSimulator::SetAniSpeedScale(float scale)
{
    EachRecorded(m_animators, m_particlesAnimatorSpeedDic,
                 [=](Animator& animator, float& speed) { animator.SetSpeed(speed = scale); });
    EachRecorded(m_animations, m_particlesAnimationSpeedDic,
                 [=](ClipPlayer& player, float& speed) { SetSpeed(player, speed = scale); });
}

void ParticleSimulator::SetUVSpeedScale(float scale)
{
    EachRecorded(m_allPsRenderers, m_particlesUVSpeedScaleDic,
                 [&](Renderer& renderer, float& last) { SetParticleUVSpeedScale(renderer, last = scale); });
}

void ParticleSimulator::SetParticleUVSpeedScale(Renderer& renderer, float value)
{
    // Starts from the renderer's present block, so that its other properties are kept when the
    // block is set again.
    PropertyBlock block = renderer.Properties();
    block.Set("_TimeScale", value);
    // Changes with every call, also when the value stays the same.
    block.Set("_TimeScaleStart", Time::SinceSceneLoad());
    renderer.SetProperties(block);
}

void ParticleSimulator::SimulateParticles(float time, bool restart, bool fixedTimeStep)
{
    EachAlive(m_particles, [=](Particles& system) { system.Simulate(time, false, restart, fixedTimeStep); });
}

// Shows the animations as they are at `time`, which is a position and not a step. Clips are
// sampled there directly; animators take the pose from what BakeAnimator recorded.
void ParticleSimulator::SimulateAni(float time)
{
    EachAlive(m_animations, [=](ClipPlayer& player) {
        if (!Application::IsPlaying() && !player.IsPlaying())
            player.Play();
        if (ClipState* state = DefaultState(player)) {
            state->m_Enabled = true;
            state->m_Time = time;
            player.Sample();
        }
    });
    EachAlive(m_animators, [=](Animator& animator) {
        if (!animator.GetOwner()->GetActive())
            return;
        animator.StartPlayback();
        animator.SetEnabled(true);
        animator.SetPlaybackTime(time);
        // A step of zero applies the pose at the playback time without moving on from it.
        animator.Step(0);
        animator.StopPlayback();
    });
}

// Forgets the effect but keeps the pooled lists and tables; only Dispose gives those back.
void ParticleSimulator::Revive()
{
    m_IsPlaying = false;
    m_tf = nullptr;
}

void ParticleSimulator::Dispose()
{
    // A second call returns here, so that nothing is pushed to a pool twice.
    if (!std::exchange(m_HasPooled, false))
        return;
    GiveBack(m_allPsRenderers);
    GiveBack(m_particles);
    GiveBack(m_animators);
    GiveBack(m_animations);
    for (auto* speeds : {&m_particlesSimulationSpeedDic, &m_particlesAnimatorSpeedDic, &m_particlesAnimationSpeedDic,
                         &m_particlesUVSpeedScaleDic})
        SpeedPool::Push(std::exchange(*speeds, {}));
}
