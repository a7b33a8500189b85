/*
 * Builds triangle meshes and keeps their parts consistent. The setters compare counts and indices
 * with m_Vertices before they store anything, so vertices have to be set first. The shared cube
 * and quad go through the same setters on first use, and get their normals from
 * RecalculateNormals.
 */
#include "engine/render/mesh.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/data/text.h"

#include <stdexcept>

namespace tessel {

namespace {

// Squares with edges of 1, each looking along its normal from `distance` off the origin.
Mesh* MakeSquares(const char* name, const std::vector<Vec3>& normals, float distance)
{
    std::vector<Vec3> vertices;
    std::vector<Vec2> uvs;
    std::vector<int> triangles;
    for (Vec3 normal : normals) {
        // The up vector must not be parallel to the normal, or the cross product would be zero;
        // hence z for normals along y. For the normal (0, 0, -1), up is (0, 1, 0) and right comes
        // out as (1, 0, 0).
        const Vec3 up = normal.y == 0 ? Vec3(0, 1, 0) : Vec3(0, 0, 1), right = glm::cross(normal, up);
        // Has to run before this square's vertices are added, as their count so far is the offset:
        // the second square gets 4, 5, 6, 6, 7, 4.
        for (int corner : {0, 1, 2, 2, 3, 0})
            triangles.push_back(static_cast<int>(vertices.size()) + corner);
        // Clockwise as seen from the front, starting at the lower left, so that RecalculateNormals
        // arrives at the normal given here.
        for (Vec2 uv : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
            vertices.push_back(normal * distance + right * (uv.x - 0.5f) + up * (uv.y - 0.5f));
            uvs.push_back(uv);
        }
    }
    auto* mesh = new Mesh;
    mesh->SetName(name);
    mesh->SetVertices(std::move(vertices));
    mesh->SetTriangles(std::move(triangles));
    mesh->SetUvs(std::move(uvs));
    mesh->RecalculateNormals();
    return mesh;
}

} // namespace

Mesh* Mesh::Cube()
{
    // Every caller gets this same mesh, so a change made through one shows for all; Copy gives one
    // to alter.
    static Ref<Mesh> s_Cube;
    if (!s_Cube)
        s_Cube = MakeSquares("Cube", {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}, 0.5f);
    return s_Cube.Get();
}

Mesh* Mesh::Quad()
{
    static Ref<Mesh> s_Quad;
    if (!s_Quad)
        s_Quad = MakeSquares("Quad", {Vec3(0, 0, -1)}, 0);
    return s_Quad.Get();
}

void Mesh::CheckOneEach(const char* what, size_t count) const
{
    // A count of 0 passes, which is how a caller takes the uvs, colours or normals away.
    if (count != 0 && count != m_Vertices.size())
        throw std::invalid_argument(
            Format("Mesh \"{0}\": {1} {2} do not fit its {3} vertices.", m_Name, count, what, m_Vertices.size()));
}

// The count is a parameter because SetVertices checks against vertices it has not stored yet.
void Mesh::CheckTriangles(const std::vector<int>& triangles, size_t vertexCount) const
{
    if (triangles.size() % 3 != 0)
        throw std::invalid_argument(
            Format("Mesh \"{0}\": {1} corners make no whole triangles.", m_Name, triangles.size()));
    for (int vertex : triangles)
        if (vertex < 0 || static_cast<size_t>(vertex) >= vertexCount)
            throw std::invalid_argument(Format("Mesh \"{0}\": a triangle names vertex {1}, but there are {2} vertices.",
                                               m_Name, vertex, vertexCount));
}

void Mesh::SetVertices(std::vector<Vec3> vertices)
{
    // With the same count only positions and bounds change, and the old normals stay until they
    // are recalculated. With another count the triangles must still fit: going from 4 vertices to
    // 3 throws while a triangle names vertex 3.
    if (vertices.size() != m_Vertices.size()) {
        for (auto& triangles : m_SubMeshes)
            CheckTriangles(triangles, vertices.size());
        m_Uvs.clear();
        m_Colors.clear();
        m_Normals.clear();
    }
    m_Vertices = std::move(vertices);
    // Starts at the first vertex, as starting at the origin would stretch the bounds of a distant
    // mesh to reach it.
    m_Bounds = {m_Vertices.empty() ? Vec3(0) : m_Vertices.front(), Vec3(0)};
    for (Vec3 vertex : m_Vertices)
        m_Bounds.Include(vertex);
}

std::vector<int> Mesh::GetTriangles() const
{
    std::vector<int> all;
    for (auto& triangles : m_SubMeshes)
        all.insert(all.end(), triangles.begin(), triangles.end());
    return all;
}

void Mesh::SetTriangles(std::vector<int> triangles)
{
    CheckTriangles(triangles, m_Vertices.size());
    // Leaves exactly one sub-mesh; those after the first are dropped.
    m_SubMeshes.resize(1);
    m_SubMeshes[0] = std::move(triangles);
}

void Mesh::SetSubMeshes(std::vector<std::vector<int>> subMeshes)
{
    // Every list is checked before any is stored, so one bad list leaves the old sub-meshes whole.
    for (auto& triangles : subMeshes)
        CheckTriangles(triangles, m_Vertices.size());
    m_SubMeshes = std::move(subMeshes);
    if (m_SubMeshes.empty())
        m_SubMeshes.resize(1);
}

void Mesh::SetUvs(std::vector<Vec2> uvs)
{
    CheckOneEach("uvs", uvs.size());
    m_Uvs = std::move(uvs);
}

void Mesh::SetColors(std::vector<Color> colors)
{
    CheckOneEach("colours", colors.size());
    m_Colors = std::move(colors);
}

void Mesh::SetNormals(std::vector<Vec3> normals)
{
    CheckOneEach("normals", normals.size());
    m_Normals = std::move(normals);
}

void Mesh::RecalculateNormals()
{
    // Sums the normals of the triangles around each vertex, then scales the sums to length 1.
    // Vertices at the same position are not merged, which keeps the edges of the cube hard.
    m_Normals.assign(m_Vertices.size(), Vec3(0));
    const std::vector<int> corners = GetTriangles();
    for (size_t first = 0; first < corners.size(); first += 3) {
        const int a = corners[first], b = corners[first + 1], c = corners[first + 2];
        // Its length grows with the area: large triangles count more.
        const Vec3 normal = glm::cross(m_Vertices[b] - m_Vertices[a], m_Vertices[c] - m_Vertices[a]);
        for (int vertex : {a, b, c})
            m_Normals[vertex] += normal;
    }
    // A vertex in no triangle, or one whose normals cancel out, keeps zero, as normalizing it
    // would divide by zero.
    for (Vec3& normal : m_Normals)
        if (normal != Vec3(0))
            normal = glm::normalize(normal);
}

void Mesh::Clear()
{
    // Triangles go first: SetVertices would throw while they still name vertices.
    SetTriangles({});
    SetVertices({});
}

Mesh* Mesh::Copy() const
{
    auto* copy = new Mesh;
    copy->SetName(m_Name);
    // Comes before the other parts because it also works out the bounds and, when the count
    // changes, clears uvs, colours and normals. The rest is copied unchecked, as it already fits
    // these vertices.
    copy->SetVertices(m_Vertices);
    copy->m_SubMeshes = m_SubMeshes;
    copy->m_Uvs = m_Uvs;
    copy->m_Colors = m_Colors;
    copy->m_Normals = m_Normals;
    return copy;
}

void DescribeMesh()
{
    Describe<Mesh, Asset>("Mesh")
        .New<>()
        .Static("Cube", &Mesh::Cube)
        .Static("Quad", &Mesh::Quad)
        .Property("Vertices", &Mesh::GetVertices, &Mesh::SetVertices)
        .Property("Triangles", &Mesh::GetTriangles, &Mesh::SetTriangles)
        .Property("SubMeshes", &Mesh::GetSubMeshes, &Mesh::SetSubMeshes)
        .Property("Uvs", &Mesh::GetUvs, &Mesh::SetUvs)
        .Property("Colors", &Mesh::GetColors, &Mesh::SetColors)
        .Property("Normals", &Mesh::GetNormals, &Mesh::SetNormals)
        .Property("Bounds", &Mesh::GetBounds)
        .Property("SubMeshCount", &Mesh::SubMeshCount)
        .Method("RecalculateNormals", &Mesh::RecalculateNormals)
        .Method("Clear", &Mesh::Clear);
    Assets::SetMaker(AssetKind::Mesh,
                     [](const std::string& name, std::string_view json) { return FillWhole(new Mesh, name, json); });
}

} // namespace tessel
