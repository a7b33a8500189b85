/*
 * Blends the clips of a timeline track into the light shaft settings of one volume. Each clip's
 * asset makes a behaviour with its values, the track makes one mixer over them, and the mixer
 * writes weighted sums into the settings. ProcessFrame looks the settings up through the bound
 * object, and PrepareFrame writes to them once they are there. Both share that reference, which
 * OnPlay clears so that the next play searches afresh.
 */
#include "src/effects/screen/tyndall_control.h"

#include "engine/scene/component_faults.h"
#include "src/effects/screen/tyndall.h"
#include "src/render/postfx/graphics_utils.h"

using namespace tessel;

std::unique_ptr<TimelineBehaviour> TyndallControlAsset::Create(Timeline&, SceneObject*)
{
    // The behaviour copies the values, so later changes to the asset do not reach one that exists
    // already.
    return std::make_unique<TyndallControlBehaviour>(*this);
}

std::unique_ptr<TimelineBehaviour> TyndallControlTrack::CreateMixer(Timeline& timeline, int)
{
    return std::make_unique<TyndallControlMixerBehaviour>(timeline);
}

// The weights are taken as they come: a clip that eases in alone grows from nothing.
template <class Read>
auto TyndallControlMixerBehaviour::Blend(Read read) const
{
    // Multiplying by a float picks the type of the sum: ints and bools add up as floats, so
    // samples of 10 and 20 at half weight each give 15, while vectors stay vectors.
    decltype(std::invoke(read, TyndallValues()) * 1.0f) sum(0);
    // An input of another kind fails the cast and adds nothing.
    for (int i = 0; i < InputCount(); ++i)
        if (const TyndallValues* clip = dynamic_cast<TyndallControlBehaviour*>(Input(i)))
            sum += std::invoke(read, *clip) * InputWeight(i);
    return sum;
}

void TyndallControlMixerBehaviour::PrepareFrame()
{
    using V = TyndallValues;
    // Reading 1 from each clip yields the total weight. At 0 no clip is active, and the settings
    // keep what was last written.
    const float weights = Blend([](const V&) { return 1; });
    if (!tyndall || weights <= 0)
        return;
    const Vec4 color = Blend([](const V& v) { return Vec4(v.color.r, v.color.g, v.color.b, v.color.a); });
    tyndall->center->m_Value = Blend(&V::center);
    tyndall->intensity->m_Value = Blend(&V::intensity);
    // Converting a float beyond the range of int is undefined, hence the bounds before the cast.
    // The cast drops the fraction: 13.75 becomes 13.
    tyndall->samples->m_Value = static_cast<int>(Within(Blend(&V::samples), -1e9f, 1e9f));
    tyndall->threshold->m_Value = Blend(&V::threshold);
    tyndall->range->m_Value = Blend(&V::range);
    tyndall->radius->m_Value = Blend(&V::radius);
    tyndall->color->m_Value = {color.x, color.y, color.z, color.w};
    // A switch cannot be half on: the clips that set it must reach a full weight together. Two at
    // 0.5 each turn it on, one at 0.9 does not.
    tyndall->blurOnlyMode->m_Value = Blend(&V::blurOnlyMode) >= 1;
    tyndall->noiseWeight->m_Value = Blend(&V::noiseWeight);
    tyndall->noiseWeight->m_Override = true; // the others count as the profile's author has said
}

void TyndallControlMixerBehaviour::ProcessFrame(Object* playerData)
{
    // A failed search leaves the reference null and is tried again in the next frame; a found one
    // ends the searching.
    if (tyndall)
        return;
    auto* volume = dynamic_cast<Volume*>(playerData);
    if (!volume)
        return WarnOfFault(*m_Timeline, "its track of light shafts changes nothing: \"Bound\" must be a Volume");
    tyndall = volume->Profile()->Get<Tyndall>();
    if (!tyndall)
        return WarnOfFault(*volume, "its timeline changes no light shafts: its profile has no Tyndall");
    // This is only a warning: the reference stays set, and PrepareFrame writes all the same.
    if (!tyndall->HasOverride())
        WarnOfFault(*volume, "its timeline changes no light shafts: the settings of a Tyndall count with "
                             "\"Override\": true only");
}

void DescribeTyndallControl()
{
    using A = TyndallControlAsset;
    Describe<A, TimelineClip>("TyndallControlAsset")
        .Data("center", &A::center)
        .Data("intensity", &A::intensity)
        .Data("samples", &A::samples)
        .Data("threshold", &A::threshold)
        .Data("range", &A::range)
        .Data("radius", &A::radius)
        .Data("color", &A::color)
        .Data("noiseWeight", &A::noiseWeight)
        .Data("blurOnlyMode", &A::blurOnlyMode)
        .Property("clipCaps", &A::clipCaps);
    Describe<TyndallControlTrack, TimelineTrack>("TyndallControlTrack");
}
