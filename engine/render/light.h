// A light as a record. One that casts shadows has a shadow map in the pass of every camera that shares a layer with it.
#pragma once
#include "engine/render/command_buffer.h"
#include "engine/scene/component.h"

namespace tessel {

enum class LightType { Spot, Directional, Point };
enum class ShadowKind { None, Hard, Soft };

// What baking has left of a light.
struct BakingOutput {
    int m_ProbeOcclusionIndex = -1, m_OcclusionMaskChannel = -1;
    int m_BakeType = 0, m_MixedMode = 0;
    bool m_IsBaked = false;
};

class Light : public Component {
    PROPERTY(LightType, Type, LightType::Directional)
    PROPERTY(float, Intensity, 1)
    PROPERTY(ShadowKind, Shadows, ShadowKind::None)
    PROPERTY(int, CullingMask, -1)
    PROPERTY(BakingOutput, Baking)

public:
    static std::vector<Light*> All();                          // running ones, in the order of their enabling
    static std::vector<Light*> For(LightType type, int layer); // those of them that shine on it

    bool CastsShadows() const { return IsRunning() && m_Shadows != ShadowKind::None && m_Intensity > 0; }

    // They run right after its shadow map, which is the current target then.
    void AddCommands(CommandBuffer* list) { m_Lists.Add(list); }
    void RemoveCommands(CommandBuffer* list) { m_Lists.Remove(list); }
    std::vector<CommandBuffer*> Commands() const { return m_Lists.All(); }
    void ExecuteCommands() const { m_Lists.Execute(); } // for cameras

    void OnEnable() override;
    void OnDisable() override;

private:
    CommandLists m_Lists;
};

void DescribeLight();

} // namespace tessel
