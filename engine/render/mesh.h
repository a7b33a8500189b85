// A shape of triangles.
//
//   { "Vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "Triangles": [0, 1, 2], "Uvs": [[0, 0], [0, 1], [1, 0]] }
//
// "SubMeshes": [[0, 1, 2], …] stands in place of "Triangles" where there is one list for each material.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/geometry.h"

#include <vector>

namespace tessel {

// Vertices come first. A setter throws, and changes nothing, when what it is given does not fit them.
class Mesh : public Asset {
public:
    static Mesh* Cube(); // shared; edges of 1 around the origin
    static Mesh* Quad(); // shared; the same in the x-y plane, seen from -z

    const std::vector<Vec3>& GetVertices() const { return m_Vertices; }
    void SetVertices(std::vector<Vec3> vertices); // another number of them drops uvs, colours and normals
    const Bounds& GetBounds() const { return m_Bounds; }

    std::vector<int> GetTriangles() const; // of all sub-meshes
    void SetTriangles(std::vector<int> triangles);
    const std::vector<std::vector<int>>& GetSubMeshes() const { return m_SubMeshes; }
    void SetSubMeshes(std::vector<std::vector<int>> subMeshes);
    int SubMeshCount() const { return static_cast<int>(m_SubMeshes.size()); } // at least 1

    // One for each vertex, or none at all.
    const std::vector<Vec2>& GetUvs() const { return m_Uvs; }
    void SetUvs(std::vector<Vec2> uvs);
    const std::vector<Color>& GetColors() const { return m_Colors; }
    void SetColors(std::vector<Color> colors);
    const std::vector<Vec3>& GetNormals() const { return m_Normals; }
    void SetNormals(std::vector<Vec3> normals);

    void RecalculateNormals(); // the front of a triangle is where it runs clockwise
    void Clear();
    Mesh* Copy() const;

private:
    void CheckOneEach(const char* what, size_t count) const;
    void CheckTriangles(const std::vector<int>& triangles, size_t vertexCount) const;

    std::vector<Vec3> m_Vertices, m_Normals;
    std::vector<std::vector<int>> m_SubMeshes{1};
    std::vector<Vec2> m_Uvs;
    std::vector<Color> m_Colors;
    Bounds m_Bounds;
};

void DescribeMesh();

} // namespace tessel
