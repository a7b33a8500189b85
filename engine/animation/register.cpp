/*
 * Describes the animation types and hooks the step of each kind of player into the frame's motion
 * phase, so nothing here moves before this has run.
 */
#include "engine/animation/register.h"

#include "engine/animation/animator.h"
#include "engine/animation/curve.h"
#include "engine/animation/particles.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/timeline.h"
#include "engine/animation/tween.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterAnimation()
{
    DescribeCurves();
    DescribeClips();
    DescribeAnimators();
    DescribeParticles();
    DescribeSkeletons();
    DescribeTimelines();
    DescribeTween();
    Frame::Hook(Frame::Motion, Tween::StepAll);
    Frame::Hook(Frame::Motion, ClipPlayer::StepAll);
    Frame::Hook(Frame::Motion, Animator::StepAll);
    Frame::Hook(Frame::Motion, Particles::StepAll);
    Frame::Hook(Frame::Motion, ASkeleton::StepAll);
    Frame::Hook(Frame::Motion, Timeline::StepAll);
    // Tweens of graphics hold raw pointers in their callbacks, so none may run on after the
    // objects they point to.
    Engine::AtStop(Tween::Clear);
}

} // namespace tessel
