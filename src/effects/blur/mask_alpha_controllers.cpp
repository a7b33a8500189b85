#include "src/effects/blur/mask_alpha_controllers.h"

using namespace tessel;

void AMaskAlphaController::OnCreate()
{
    Alpha = -1; // whatever the template says; what a script asks for while it opens the view counts
}

void AMaskAlphaController::OnStart()
{
    Apply(0);
}

void AMaskAlphaController::OnFrame()
{
    if (Alpha >= 0 && Alpha != lastAlpha) {
        Apply(Alpha);
        lastAlpha = Alpha;
    }
}

void AMaskAlphaController::OnDisable()
{
    if (Alpha == 0) // faded out with its view: no wish for the next time
        Alpha = -1;
    lastAlpha = -1; // the mask serves others meanwhile
}

void AMaskAlphaController::Apply(float alpha)
{
    color.a = alpha;
    if (Graphic* mask = FindMask()) // anew each time: the one blur mask moves to the depth that shows the blur
        mask->SetTint(color);
}

SceneObject* AMaskAlphaController::FindInDepth(const std::string& path) const
{
    const Transform* ui = GetTransform()->GetParent();
    while (ui && ui->GetOwner()->GetName() != "UI")
        ui = ui->GetParent();
    const Transform* found = ui && ui->GetParent() ? ui->GetParent()->Find(path) : nullptr;
    return found ? found->GetOwner() : nullptr;
}

Graphic* BlurAlphaController::FindMask() const
{
    const SceneObject* mask = FindInDepth("BGMaskCanvas/BlurMask");
    return mask ? mask->Get<RawImage>() : nullptr;
}

Graphic* MaskAlphaController::FindMask() const
{
    const SceneObject* mask = FindInDepth("BGMaskCanvas/black_mask");
    return mask ? mask->Get<Image>() : nullptr;
}

void DescribeMaskAlphaControllers()
{
    Describe<AMaskAlphaController, Component>("AMaskAlphaController").Data("Alpha", &AMaskAlphaController::Alpha);
    Describe<BlurAlphaController, AMaskAlphaController>("BlurAlphaController");
    Describe<MaskAlphaController, AMaskAlphaController>("MaskAlphaController");
}
