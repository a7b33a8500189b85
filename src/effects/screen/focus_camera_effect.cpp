/*
 * Animates the brightness factor of a material and draws the camera's image through it. A script
 * calls Initialize first, which records the main camera and its layers, then sets a target;
 * OnFrame moves towards it at a rate, or SetProgress places the brightness directly.
 * EnableFocusEffect hands layers over from the main camera. OnDisable returns the layers and hides
 * the focus camera. Instances that have begun share a list in order of their start, which
 * OnDisable needs to correct the masks recorded by later ones.
 */
#include "src/effects/screen/focus_camera_effect.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/render/camera_wishes.h"

using namespace tessel;

namespace {

constexpr const char* kFactor = "_Factor";

void NeedFinite(float number, const std::string& what)
{
    if (!std::isfinite(number))
        throw std::invalid_argument("FocusCameraEffect: the " + what + " must be a finite number.");
}

} // namespace

void FocusCameraEffect::Initialize(Camera* mainCamera)
{
    if (!mainCamera)
        throw std::invalid_argument("FocusCameraEffect: Initialize needs the main camera.");
    // A second Initialize in the middle of a focus on the same camera keeps the mask recorded by
    // the first. Being in the list is not enough: the brightness must have left 1, or a target
    // other than 1 must have been set.
    const bool goesOn = std::ranges::find(s_Begun, this) != s_Begun.end() && (mCurBrightness != 1 || m_IsToDim);
    if (!goesOn || mMainCamera != mainCamera) { // else a script has taken layers out for us since
        mMainCameraCullingMask = CameraWishes::Layers[*mainCamera].Original();
        m_IsToDim = false;
        std::erase(s_Begun, this);
        s_Begun.push_back(this);
    }
    mMainCamera = mainCamera;
    mDarkFactorID = Shader::PropertyId(kFactor);
    WriteBrightness(); // the material may still have that of the last focus
}

void FocusCameraEffect::SetTargetBrightness(float target, float duration)
{
    // Both numbers are checked before any field is written, so a call that throws leaves the
    // running animation as it was.
    NeedFinite(duration, "duration");
    SetTargetBrightness(target);
    if (duration != 0) {
        // The rate has a sign: from 1 to 0.2 in 2 seconds it is -0.4 a second.
        mBrightnessOffset = (target - mCurBrightness) / duration;
    } else {
        mCurBrightness = target;
        WriteBrightness();
    }
}

void FocusCameraEffect::SetTargetBrightness(float target)
{
    NeedFinite(target, "brightness");
    mOrignalBrightness = mCurBrightness;
    mTargetBrightness = target;
    m_IsToDim = target != 1;
}

void FocusCameraEffect::SetProgress(float progress)
{
    NeedFinite(progress, "progress");
    // Measured from the start value and not from the current one, so calls do not add up: from 1
    // to 0.2, a progress of 0.25 gives 0.8.
    mCurBrightness = mOrignalBrightness + (mTargetBrightness - mOrignalBrightness) * progress;
    // Goes by the property's name, so unlike WriteBrightness it works before Initialize has
    // fetched the id.
    if (mBackgroundMaterial)
        mBackgroundMaterial->Set(kFactor, mCurBrightness);
    // The tolerance lets a progress that rounding keeps just off 1, such as 0.9995, still end the
    // effect.
    if (std::abs(progress - 1) < 0.001f)
        SetEnabled(false);
}

void FocusCameraEffect::EnableFocusEffect(int cullingMask, float targetBrightness)
{
    if (!mMainCamera || !mFocusCamera)
        return;
    mTargetBrightness = targetBrightness;
    // Our own wish has to go before the mask is read below. Otherwise a second call with the same
    // layers would find them missing from the main camera, and this one would get none.
    mMainCameraLayers.reset(); // those that it draws now may be other ones
    // Only layers that the main camera draws are taken over: with 7 there and 12 asked for, this
    // camera gets 4 and the main one keeps 3.
    mFocusCamera->SetCullingMask(cullingMask & mMainCamera->GetCullingMask());
    mMainCameraLayers = CameraWishes::Layers[*mMainCamera].Want({.m_Off = cullingMask});
    mFocusCamera->SetAspect(mMainCamera->GetOwnAspect());
    mFocusCamera->SetBackground(mMainCamera->GetBackground());
    mFocusCamera->SetFieldOfView(mMainCamera->GetFieldOfView());
    mFocusCamera->SetDepth(mMainCamera->GetDepth() + 1);
}

void FocusCameraEffect::OnCreate()
{
    mFocusCamera = GetOwner()->Get<Camera>();
}

void FocusCameraEffect::OnEnable()
{
    WriteBrightness(); // as above
}

void FocusCameraEffect::OnFrame()
{
    if (!mFocusCamera)
        return;
    const float step = mBrightnessOffset * Time::Delta();
    // The last step lands on the target exactly instead of passing it. At a rate of 0 the step is
    // 0 and the brightness stays where SetProgress has put it.
    const bool isFar = std::abs(mTargetBrightness - mCurBrightness) > std::abs(step);
    mCurBrightness = isFar ? mCurBrightness + step : mTargetBrightness;
    WriteBrightness();
}

void FocusCameraEffect::WriteBrightness()
{
    if (mBackgroundMaterial && mDarkFactorID >= 0)
        mBackgroundMaterial->Set(mDarkFactorID, mCurBrightness);
}

void FocusCameraEffect::OnImage(RenderTexture* source, RenderTexture* destination)
{
    RenderTexture::Blit(source, destination, mBackgroundMaterial.Get());
}

void FocusCameraEffect::OnDisable()
{
    mCurBrightness = 1;
    mMainCameraLayers.reset();
    // Say this one recorded mask 7, a script then took out layer bit 4, and a later instance
    // recorded 3. If this one ends first, the loop makes the later mask 3 | 7 = 7, so that its end
    // does not take the layer away again.
    if (mMainCamera)
        CameraWishes::Layers[*mMainCamera].SetOriginal(mMainCameraCullingMask);
    // Those that began after us found the camera without the layers that a script had taken out for us.
    for (auto later = s_Begun.rbegin(); later != s_Begun.rend() && *later != this; ++later)
        if ((*later)->mMainCamera == mMainCamera)
            (*later)->mMainCameraCullingMask |= mMainCameraCullingMask;
    // Only now, because the loop above stops at this entry.
    std::erase(s_Begun, this);
    if (mFocusCamera)
        mFocusCamera->GetOwner()->SetActive(false);
}

void DescribeFocusCameraEffect()
{
    using F = FocusCameraEffect;
    Describe<F, Component>("FocusCameraEffect")
        .Data("mBackgroundMaterial", &F::mBackgroundMaterial)
        .Method("Initialize", &F::Initialize)
        .Method<void, F, float, float>("SetTargetBrightness", &F::SetTargetBrightness)
        .Method<void, F, float>("SetTargetBrightness", &F::SetTargetBrightness)
        .Method("SetProgress", &F::SetProgress);
}
