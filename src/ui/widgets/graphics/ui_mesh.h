// Draws the mesh of the mesh filter on its object inside a canvas, with the material of the mesh renderer there, which
// it keeps switched off. It takes no hits.
#pragma once
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "engine/ui/graphic.h"
#include "src/ui/widgets/graphics/ui_material_property.h"

class UIMesh : public tessel::Graphic {
public:
    void SetUIMaterialProperty(UIMaterialProperty* pp) { m_MaterialProperty = pp; }
    tessel::MeshFilter* cachedMeshFiliter() const { return GetOwner()->Get<tessel::MeshFilter>(); }
    static void UpdateMeshes();

    tessel::Material* GetMaterialForRendering() const override;
    tessel::Texture* MainTexture() const override;
    void OnEnable() override;
    void OnDisable() override;

    void UpdateMesh();

private:
    tessel::Ref<tessel::MeshRenderer> m_mesh_renderer;
    tessel::Ref<UIMaterialProperty> m_MaterialProperty;
};

void DescribeUIMesh();
