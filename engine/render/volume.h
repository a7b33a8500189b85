// Effects on a camera's whole image whose settings stand in the scene. A Volume holds a profile of effects; a camera
// with a VolumeLayer draws those of the running volumes on its layers.
//
//   { "type": "VolumeProfile", "Effects": [ { "type": "Tyndall", "intensity": { "Value": 2, "Override": true } } ] }
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/core/shared.h"
#include "engine/render/camera.h"

namespace tessel {

struct AVolumeSetting {
    bool m_Override = false; // without it the value does not count: that of a lower volume does, or the start value
};

// Described for float, int, bool, Vec2, Vec3 and Color.
template <class T>
struct VolumeSetting : AVolumeSetting {
    VolumeSetting(T value = T{}) : m_Value(value) {}
    T m_Value;
};
template <class T>
using VolumeField = SharedRecord<VolumeSetting<T>>; // of an effect; scripts: rays.intensity.Value = 2

struct VolumeContext {
    Camera& m_Camera;
    CommandBuffer& m_Commands; // runs when all effects have added theirs
    RenderTarget m_Source, m_Destination;
    RenderTextureFormat m_SourceFormat;
    int m_Width, m_Height; // of the image
};

// Base of described classes. What renders is one object of the class for each camera, holding the values that count.
class VolumeEffect : public DataAsset {
    PROPERTY(bool, Enabled, true)

public:
    virtual bool IsEnabledAndSupported(const VolumeContext&) const { return m_Enabled; }
    virtual void Render(VolumeContext& context) { context.m_Commands.Blit(context.m_Source, context.m_Destination); }
};

class VolumeProfile : public DataAsset {
public:
    template <class T>
    T* Get() const // the first of exactly this class
    {
        return static_cast<T*>(Find(TypeOf<T>()));
    }
    VolumeEffect* Find(const Type* type) const;
    void Add(VolumeEffect* effect) { m_Effects.emplace_back(effect); } // it ends with the profile
    const std::vector<Ref<VolumeEffect>>& Effects() const { return m_Effects; }
    VolumeProfile* Copy() const; // with copies of its effects

protected:
    void OnDying() override;

private:
    std::vector<Ref<VolumeEffect>> m_Effects;
};

class Volume : public Component {
    REFERENCE(VolumeProfile, SharedProfile)
    PROPERTY(float, Priority, 0) // the higher one has the last word

public:
    VolumeProfile* Profile();              // its own copy, made at the first call; it counts from then on
    VolumeProfile* ProfileInForce() const; // may be none

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { DestroyNow(m_OwnProfile.Get()); }

private:
    Ref<VolumeProfile> m_OwnProfile;
};

class VolumeLayer : public Component, public IImageEffect {
    PROPERTY(int, Layers, -1)

public:
    void OnImage(RenderTexture* from, RenderTexture* to) override;
    void OnDestroy() override;

private:
    std::vector<VolumeEffect*> Blend();

    Ref<VolumeProfile> m_StartValues, m_Blended; // one effect of every class that it has met
};

void DescribeVolumes();

} // namespace tessel
