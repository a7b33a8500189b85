// What cameras draw: a shape with materials. Callers ask for the exact classes.
#pragma once
#include "engine/core/property.h"
#include "engine/render/frustum.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/component.h"

#include <list>
#include <optional>
#include <vector>

namespace tessel {

class Camera;

class Renderer : public Component {
    PROPERTY(int, SortingLayer, 0)                        // its id
    PROPERTY(int, SortingOrder, 0)                        // within the layer
    PROPERTY(std::vector<Ref<Material>>, SharedMaterials) // one a sub-mesh; a slot may be empty
    PROPERTY(int, LightmapIndex, -1)
    PROPERTY(Vec4, LightmapScaleOffset, 1, 1, 0, 0)

public:
    static constexpr int kWhole = -1; // in place of a slot

    Material* GetSharedMaterial() const { return m_SharedMaterials.empty() ? nullptr : m_SharedMaterials[0].Get(); }
    void SetSharedMaterial(Material* material); // of the first slot
    // The renderer's own copies, made at the first call for each material. From then on they are the shared ones. A
    // clone has copies of them.
    std::vector<Material*> Materials();
    Material* GetMaterial(); // the first of them

    // Setting copies. The block of a slot and that of the whole renderer are separate; a draw takes both, and the
    // slot's values go first. Throws for a slot that the renderer does not have.
    void SetProperties(const PropertyBlock& block, int slot = kWhole);
    void SetProperty(PropertyName name, const std::optional<ShaderValue>& value, int slot = kWhole); // none: unset
    const PropertyBlock& Properties(int slot = kWhole) const;
    PropertyBlock PropertiesForDraw(int slot) const;

    virtual Bounds GetLocalBounds() const { return {}; }
    Bounds GetBounds() const; // in the world
    bool IsVisible() const;   // to any camera, in the last frame in which there was culling

    // For cameras: the running renderers on these layers whose bounds reach into the frustum. They count as visible.
    static std::vector<Renderer*> Cull(const Frustum& frustum, int layerMask);
    bool IsSeenIn(const Frustum& frustum, int layerMask) const;
    static void EndCulling(); // of this frame, also when there was no camera

    void OnEnable() override;
    void OnDisable() override;
    void OnCloned(Component& copy, CopyMap& copies) const override;

private:
    void CheckSlot(int slot) const;
    PropertyBlock& Block(int slot);

    std::vector<Ref<Material>> m_OwnMaterials;
    PropertyBlock m_Block;
    std::vector<PropertyBlock> m_SlotBlocks;
    size_t m_Place = 0;   // among the running ones
    int m_SeenFrame = -1; // in which a camera last saw it
};

class MeshFilter : public Component {
    REFERENCE(Mesh, Mesh) // what the mesh renderer beside it draws
};

class MeshRenderer : public Renderer {
public:
    Bounds GetLocalBounds() const override;

private:
    mutable Ref<MeshFilter> m_Filter; // looked for until there is one
};

// A renderer whose shape moves, so that its box is told and not computed.
class ABoxedRenderer : public Renderer {
public:
    Bounds GetLocalBounds() const override { return m_LocalBounds; }
    void SetLocalBounds(const Bounds& bounds) { m_LocalBounds = bounds; }

private:
    friend void DescribeRenderers();
    Bounds m_LocalBounds;
};

enum class SkinQuality { Auto = 0, OneBone = 1, TwoBones = 2, FourBones = 4 }; // a vertex follows so many

// Draws a mesh that follows the bones of an actor.
class SkinnedRenderer : public ABoxedRenderer {
    REFERENCE(Mesh, Mesh)
    PROPERTY(SkinQuality, Quality, SkinQuality::Auto)

public:
    Bounds GetLocalBounds() const override; // the mesh's while none was set
    Mesh* Bake() const; // a new mesh of the present pose, in the size that it has in the world: no bone moves here
};

class ParticleRenderer : public ABoxedRenderer {};
class FlareRenderer : public ABoxedRenderer {};

// For running components, of every camera.
class IRenderListener {
public:
    virtual void OnWillRender(Camera&) {}   // it has found the renderer on this object visible
    virtual void OnRenderObject(Camera&) {} // it has drawn everything

    static std::vector<std::pair<Component*, IRenderListener*>> Running(); // for cameras

protected:
    IRenderListener(); // enlists it, so that no camera has to search the scene
    virtual ~IRenderListener();

private:
    std::list<IRenderListener*>::iterator m_Place;
};

// A new object named after the mesh that shows it with a plain material: Mesh::Cube(), Mesh::Quad().
SceneObject* MakePrimitive(Mesh* mesh);

// Sorting layers have names; their ids are their places in that list. 0 is always there.
struct SortingLayers {
    static int IdOf(const std::string& name); // -1 when missing
    static std::string NameOf(int id);        // empty when missing
    static bool IsValid(int id);
};

void DescribeRenderers();

} // namespace tessel
