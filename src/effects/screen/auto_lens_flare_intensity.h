// Stands beside a flare's renderer. After the main camera's opaque geometry a tiny pass measures how much of the sun is
// seen, and the flare's material is told to read that.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/material.h"
#include "engine/render/pooled_texture.h"
#include "src/effects/command_buffer_utility.h"

class AutoLensFlareIntensity : public tessel::Component {
public:
    float Radius = 0.2f;
    float Fade = 0.5f; // how fast the intensity follows
    float Offset = 0;  // towards the sun

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void SetParameter();
    void TellFlare();
    void TryAddCommandBuffer();

    CameraCommands commandBuffer{"AutoLensFlareIntensity"};
    tessel::Ref<tessel::Material> material, m_Flare;
    tessel::Wish m_FlareReadsIt; // m_Flare
    tessel::PooledTexture rt;    // for as long as this is enabled
};

void DescribeAutoLensFlareIntensity();
