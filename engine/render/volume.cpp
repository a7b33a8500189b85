/*
 * Mixes the effects of the running volumes into one set of values for each VolumeLayer and draws
 * the camera's image through them. Volumes join a common list when enabled and leave it when
 * disabled. For each image, OnImage calls Blend, which walks that list from low to high priority
 * and writes overridden settings over start values. The effects that remain are then chained, each
 * reading what the one before it drew. The blended objects belong to the layer and are used again
 * for the next image, while the volumes' own profiles are only read.
 */
#include "engine/render/volume.h"

#include "engine/core/log.h"
#include "engine/scene/scene_object.h"

#include <algorithm>

namespace tessel {

namespace {

std::vector<Volume*> s_RunningVolumes;

bool Overrides(const Field& field, VolumeEffect& effect)
{
    const Value value = field.Get(static_cast<Object*>(&effect));
    const AVolumeSetting* setting = value.To<AVolumeSetting*>();
    return !setting || setting->m_Override; // a plain field always does
}

// Both effects must be of the same class: the fields are listed from the type of `from` and then
// used on both objects.
void CopyFields(VolumeEffect& to, VolumeEffect& from, bool overriddenOnly)
{
    const CopyMap asAClone; // which gets records of its own
    Type::Of(from)->EachData([&](const Field& field) {
        if (!overriddenOnly || Overrides(field, from))
            field.m_Copy(field, static_cast<Object*>(&to), static_cast<Object*>(&from), &asAClone);
    });
}

// Takes the caller's reference itself, so that a profile made here stays in the caller's member.
// The type must be a volume effect, since the cast does not check it.
VolumeEffect* FindOrMake(Ref<VolumeProfile>& profile, const Type* type)
{
    if (!profile)
        profile = new VolumeProfile;
    if (!profile->Find(type))
        profile->Add(static_cast<VolumeEffect*>(type->Make()));
    return profile->Find(type);
}

// Appends to the effects that the profile already has. An entry of unknown type is logged and left
// out, and the rest are still read.
void AddWritten(VolumeProfile& profile, const List& effects)
{
    for (const Value& written : effects) {
        const Map fields = written.To<Map>();
        const std::string name = fields.Find("type") ? fields.Find("type")->To<std::string>() : "";
        const Type* type = Type::Find(name);
        // Checked before anything is made, because the static_cast below relies on it.
        if (!type || !type->IsA(TypeOf<VolumeEffect>())) {
            Log::Error("Profile \"" + profile.GetName() + "\": there is no volume effect \"" + name + "\".");
            continue;
        }
        auto* effect = static_cast<VolumeEffect*>(type->Make());
        effect->SetName(profile.GetName());
        FillFields(*effect, fields);
        profile.Add(effect);
    }
}

template <class T>
void DescribeSetting(const char* name)
{
    Describe<VolumeSetting<T>, AVolumeSetting>(name).template New<>().Data("Value", &VolumeSetting<T>::m_Value);
}

} // namespace

// Types are compared for identity, so asking for a base class does not find an effect of a derived
// one.
VolumeEffect* VolumeProfile::Find(const Type* type) const
{
    for (const Ref<VolumeEffect>& effect : m_Effects)
        if (effect && Type::Of(*effect) == type)
            return effect.Get();
    return nullptr;
}

VolumeProfile* VolumeProfile::Copy() const
{
    auto* copy = new VolumeProfile;
    copy->SetName(m_Name);
    for (const Ref<VolumeEffect>& effect : m_Effects)
        if (effect) {
            // A new object for each effect, filled with all fields, also those not overridden, so
            // that a setting switched on later in the copy has the value of the original. Null
            // entries are dropped, so positions may differ from the original's.
            copy->Add(static_cast<VolumeEffect*>(Type::Of(*effect)->Make()));
            CopyFields(*copy->m_Effects.back(), *effect, false);
        }
    return copy;
}

// The profile owns its effects. One that was added to two profiles would end with the first of
// them and be missing from the other.
void VolumeProfile::OnDying()
{
    for (const Ref<VolumeEffect>& effect : m_Effects)
        DestroyNow(effect.Get());
}

VolumeProfile* Volume::Profile()
{
    // Changes to the result touch this volume alone. Once the copy exists, a new shared profile no
    // longer has an effect on it. Without a shared one it starts empty.
    if (!m_OwnProfile)
        m_OwnProfile = m_SharedProfile ? m_SharedProfile->Copy() : new VolumeProfile;
    return m_OwnProfile.Get();
}

// Unlike Profile, this makes nothing, so blending a volume leaves it on its shared profile.
VolumeProfile* Volume::ProfileInForce() const
{
    return m_OwnProfile ? m_OwnProfile.Get() : m_SharedProfile.Get();
}

void Volume::OnEnable()
{
    s_RunningVolumes.push_back(this);
}

void Volume::OnDisable()
{
    std::erase(s_RunningVolumes, this);
}

std::vector<VolumeEffect*> VolumeLayer::Blend()
{
    // Sorting a copy keeps the common list in the order of enabling, which decides between equal
    // priorities.
    std::vector<Volume*> volumes = s_RunningVolumes;
    // Stable, so the volume enabled later wins a tie: A, B, C with priorities 1, 0, 1 are applied
    // as B, A, C, and C has the last word.
    std::ranges::stable_sort(volumes, {}, &Volume::GetPriority);
    std::vector<VolumeEffect*> effects;
    for (const Volume* volume : volumes) {
        if (!volume->ProfileInForce() || !HasLayer(m_Layers, volume->GetOwner()->GetLayer()))
            continue;
        for (const Ref<VolumeEffect>& effect : volume->ProfileInForce()->Effects()) {
            if (!effect || !effect->GetEnabled())
                continue;
            const Type* type = Type::Of(*effect);
            VolumeEffect* blended = FindOrMake(m_Blended, type);
            // The first time a class turns up in this image, its blended object still holds the
            // values of the last image, so all fields go back to the start values. Later volumes
            // only write over them: with a start value of 0, a low volume that overrides with 2
            // and a high one that does not override, the result is 2.
            if (std::ranges::count(effects, blended) == 0)
                CopyFields(*effects.emplace_back(blended), *FindOrMake(m_StartValues, type), false);
            CopyFields(*blended, *effect, true);
        }
    }
    return effects;
}

void VolumeLayer::OnImage(RenderTexture* from, RenderTexture* to)
{
    const RenderTarget result = to ? RenderTarget(to) : RenderTarget::Screen();
    CommandBuffer commands("Volumes");
    VolumeContext context{*GetOwner()->Get<Camera>(), commands,         from, result, from->GetFormat(),
                          from->GetWidth(),           from->GetHeight()};
    std::vector<VolumeEffect*> effects = Blend();
    // Done before the chain is laid out, so that the last effect in the list is one that really
    // draws and can write the result.
    std::erase_if(effects, [&](VolumeEffect* effect) { return !effect->IsEnabledAndSupported(context); });
    // The image still has to be passed on when no effect draws.
    if (effects.empty())
        return RenderTexture::Blit(from, to);
    // All but the last draw into a texture in between. Three effects go from the source to
    // VolumeImage0, to VolumeImage1, to the result. Two names are enough, as an effect reads only
    // the image just before its own. With a single effect the loop does not run.
    for (size_t i = 0; i + 1 < effects.size(); ++i) {
        const PropertyName between(i % 2 == 0 ? "VolumeImage0" : "VolumeImage1");
        commands.TakeTexture(between, {context.m_Width, context.m_Height, 0, context.m_SourceFormat});
        context.m_Destination = between;
        effects[i]->Render(context);
        context.m_Source = between;
    }
    context.m_Destination = result;
    effects.back()->Render(context);
    commands.ExecuteNow();
}

// Both profiles were made by this layer, and each takes its effects along when it dies.
void VolumeLayer::OnDestroy()
{
    DestroyNow(m_StartValues.Get());
    DestroyNow(m_Blended.Get());
}

void DescribeVolumes()
{
    Describe<AVolumeSetting>("AVolumeSetting").Data("Override", &AVolumeSetting::m_Override);
    DescribeSetting<float>("FloatSetting");
    DescribeSetting<int>("IntSetting");
    DescribeSetting<bool>("BoolSetting");
    DescribeSetting<Vec2>("Vector2Setting");
    DescribeSetting<Vec3>("Vector3Setting");
    DescribeSetting<Color>("ColorSetting");
    Describe<VolumeEffect, DataAsset>("VolumeEffect")
        .Stored("Enabled", &VolumeEffect::GetEnabled, &VolumeEffect::SetEnabled);
    Describe<VolumeProfile, DataAsset>("VolumeProfile")
        .Property(
            "Effects", +[](VolumeProfile& self) { return List(self.Effects().begin(), self.Effects().end()); },
            +[](VolumeProfile& self, List effects) { AddWritten(self, effects); })
        .Method(
            "Get", +[](VolumeProfile& self, const std::string& type) { return self.Find(Type::Find(type)); });
    Describe<Volume, Component>("Volume")
        .Stored("SharedProfile", &Volume::GetSharedProfile, &Volume::SetSharedProfile)
        .Stored("Priority", &Volume::GetPriority, &Volume::SetPriority)
        .Method("Profile", &Volume::Profile);
    Describe<VolumeLayer, Component>("VolumeLayer").Stored("Layers", &VolumeLayer::GetLayers, &VolumeLayer::SetLayers);
}

} // namespace tessel
