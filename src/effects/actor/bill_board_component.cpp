/*
 * Works out the owner's rotation afresh from the transform of the camera at hand, so nothing
 * carries over from one camera to the next, and registers the mode by name.
 */
#include "src/effects/actor/bill_board_component.h"

#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

using namespace tessel;

void BillBoardComponent::OnWillRender(Camera& camera)
{
    Transform& own = *GetTransform();
    const Transform& eye = *camera.GetTransform();
    const Vec3 at = eye.GetPosition();
    // YAxial aims at its own height: from (0, 1, 0), a camera at (3, 5, 4) gives the target (3, 1,
    // 4), so the object doesn't tilt.
    if (Type == BillBoardType::Screen)
        own.SetRotation(LookRotation(-eye.GetForward(), eye.GetUp()));
    else if (Type == BillBoardType::World)
        own.LookAt(at);
    else if (Type == BillBoardType::YAxial)
        own.LookAt({at.x, own.GetPosition().y, at.z});
}

void DescribeBillBoardComponent()
{
    Describe<BillBoardType>("BillBoardType")
        .Constant("Screen", BillBoardType::Screen)
        .Constant("World", BillBoardType::World)
        .Constant("YAxial", BillBoardType::YAxial);
    Describe<BillBoardComponent, Component>("BillBoardComponent").Data("Type", &BillBoardComponent::Type);
}
