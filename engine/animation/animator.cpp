#include "engine/animation/animator.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"

namespace tessel {

void DescribeAnimators()
{
    Describe<Controller, Asset>("Controller").Stored("Clips", &Controller::GetClips, &Controller::SetClips);
    Describe<Animator, Component>("Animator").Stored("Controller", &Animator::GetController, &Animator::SetController);
    Assets::SetMaker(AssetKind::Controller, MakeDescribed<Controller>);
}

} // namespace tessel
