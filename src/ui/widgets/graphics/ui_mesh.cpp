/*
 * Before a canvas render, UpdateMesh switches the mesh renderer off, writes the shader values into
 * its material and shows the filter's mesh with it. Enabling a UIMesh puts it on the shared list
 * and finds the renderer; disabling takes it off. UpdateMeshes runs the same update at once for
 * those on the list.
 */
#include "src/ui/widgets/graphics/ui_mesh.h"

#include "src/ui/widgets/graphics/before_canvas_render.h"

using ActiveMeshes = BeforeCanvasRender<UIMesh, &UIMesh::UpdateMesh>;

void UIMesh::UpdateMeshes()
{
    ActiveMeshes::UpdateAll();
}

tessel::Material* UIMesh::GetMaterialForRendering() const
{
    if (!m_mesh_renderer)
        return GetMaterial();
    const auto own = m_mesh_renderer->Materials(); // the values written here must not reach other objects
    // A renderer without materials gives null, which the value writer ignores and MainTexture
    // turns into white.
    return own.empty() ? nullptr : own.front();
}

tessel::Texture* UIMesh::MainTexture() const
{
    const tessel::Material* material = m_mesh_renderer ? GetMaterialForRendering() : nullptr;
    tessel::Texture* texture = material ? material->GetMainTexture() : nullptr;
    return texture ? texture : tessel::Texture::White();
}

void UIMesh::OnEnable()
{
    ActiveMeshes::Add(this);
    // Looked up once and then kept; without a mesh filter the renderer is left alone.
    if (!m_mesh_renderer && cachedMeshFiliter())
        m_mesh_renderer = GetOwner()->Get<tessel::MeshRenderer>();
    Graphic::OnEnable();
    SetTakesHits(false);
}

void UIMesh::OnDisable()
{
    ActiveMeshes::Remove(this);
    Graphic::OnDisable();
}

void UIMesh::UpdateMesh()
{
    // Repeated at each update, so one switched on meanwhile does not draw the mesh a second time.
    if (m_mesh_renderer)
        m_mesh_renderer->SetEnabled(false);
    RebuildIfDirty(); // a later rebuild would take away what is shown
    tessel::Material* material = GetMaterialForRendering();
    if (m_MaterialProperty)
        m_MaterialProperty->UpdateMaterialProperty(material);
    const tessel::MeshFilter* filter = cachedMeshFiliter();
    // The mesh is read anew, so a change in the filter shows at the next render.
    Show(material, MainTexture(), filter ? filter->GetMesh() : nullptr);
}

void DescribeUIMesh()
{
    tessel::Describe<UIMesh, tessel::Graphic>("UIMesh").Method("SetUIMaterialProperty", &UIMesh::SetUIMaterialProperty);
}
