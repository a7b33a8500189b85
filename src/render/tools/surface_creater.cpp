/*
 * Gathers square tiles in plain lists and turns them into one mesh on an object of its own. The
 * constructors make that object at once and hang it under the parent; Push adds four corners and
 * six indices for each tile; Create moves the lists into the mesh and empties them. Two references
 * tell the state: without the object CheckUsable throws, and a mesh that is set stops a second
 * Create.
 */
#include "src/render/tools/surface_creater.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/render/renderer.h"

using namespace tessel;

SurfaceCreater::SurfaceCreater(Transform* parent, float tileSize, Material* mat)
    : size(tileSize), material(mat), gameObject(new SceneObject("Surface"))
{
    gameObject->GetTransform()->SetParent(parent, false);
}

SurfaceCreater::SurfaceCreater(SceneObject* parent, float tileSize, Material* mat)
    : SurfaceCreater(parent ? parent->GetTransform() : nullptr, tileSize, mat)
{
}

void SurfaceCreater::Push(float x, float z)
{
    CheckUsable("Push");
    // Tested before anything is appended, so a refused tile leaves the lists and the count in
    // step. The products are tested, not the factors: finite ones can overflow too.
    if (!std::isfinite(x * size) || !std::isfinite(z * size))
        throw std::invalid_argument("SurfaceCreater.Push: x, z and the size of a tile must be numbers");
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        // With a size of 2, Push(1, 1) gives (0, 0, 0), (0, 0, 2), (2, 0, 2) and (2, 0, 0).
        vertices.push_back(Vec3(x - 1 + corner.x, 0, z - 1 + corner.y) * size);
        uvs.push_back(corner);
    }
    // Tiles share no corners: the second one, at count 1, gets 4, 5, 6 and 4, 6, 7.
    for (int corner : {0, 1, 2, 0, 2, 3})
        triangles.push_back(4 * count + corner);
    ++count;
}

void SurfaceCreater::Create()
{
    CheckUsable("Create");
    if (mesh)
        throw std::logic_error("SurfaceCreater.Create: its surface stands already; make a new one for more tiles");
    mesh = new Mesh;
    mesh->SetVertices(vertices);
    mesh->SetTriangles(triangles);
    mesh->RecalculateNormals();
    mesh->SetUvs(uvs);
    DropLists();
    gameObject->Add<MeshFilter>()->SetMesh(mesh.Get());
    gameObject->Add<MeshRenderer>()->SetSharedMaterial(material.Get());
    Log::Write(LogKind::Message, Format("创建完成，网格数：{0}", 4 * count));
}

void SurfaceCreater::Destroy()
{
    DropLists();
    count = 0;
    material = nullptr;
    if (mesh)
        mesh->Clear();
    // Emptying the member is what makes later calls throw. The namespace is needed, as the method
    // hides the engine's function of that name.
    tessel::Destroy(std::exchange(mesh, nullptr).Get());
    tessel::Destroy(std::exchange(gameObject, nullptr).Get());
}

void SurfaceCreater::CheckUsable(const char* operation) const
{
    if (!gameObject)
        throw std::logic_error(Format("SurfaceCreater.{0}: its surface has been destroyed; make a new one", operation));
}

void SurfaceCreater::DropLists()
{
    vertices.clear();
    triangles.clear();
    uvs.clear();
}

void DescribeSurfaceCreater()
{
    Describe<SurfaceCreater>("SurfaceCreater")
        .New<Transform*, float, Material*>()
        .New<SceneObject*, float, Material*>()
        .Method("Push", &SurfaceCreater::Push)
        .Method("Create", &SurfaceCreater::Create)
        .Method("Destroy", &SurfaceCreater::Destroy);
}
