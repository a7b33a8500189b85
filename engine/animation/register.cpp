#include "engine/animation/register.h"

#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterAnimation()
{
    DescribeClips();
    Frame::Hook(Frame::Motion, Tween::StepAll);
    Frame::Hook(Frame::Motion, ClipPlayer::StepAll);
    Engine::AtStop(Tween::Clear);
}

} // namespace tessel
