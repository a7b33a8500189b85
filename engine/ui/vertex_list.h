// The triangles that a graphic is drawn with, in the units of its rectangle, and those who rewrite them.
#pragma once
#include "engine/core/geometry.h"

#include <array>
#include <vector>

namespace tessel {

struct Vertex {
    Vec3 m_Position{0};
    Color32 m_Color{255, 255, 255};
    std::array<Vec2, 4> m_Uv{Vec2(0), Vec2(0), Vec2(0), Vec2(0)};
    Vec3 m_Normal{0, 0, -1};
    Vec4 m_Tangent{1, 0, 0, -1};
};

// Of an image: bottom left, top left, top right, bottom right. Of a text: top left, top right, bottom right, bottom
// left.
using Quad = std::array<Vertex, 4>;

class VertexList { // an index outside the list throws
public:
    int Count() const { return int(m_Vertices.size()); }
    const Vertex& Get(int index) const { return m_Vertices.at(index); }
    void Set(int index, const Vertex& vertex) { m_Vertices.at(index) = vertex; }
    void Add(const Vertex& vertex) { m_Vertices.push_back(vertex); }
    void AddTriangle(int a, int b, int c) { m_Indices.insert(m_Indices.end(), {a, b, c}); }
    const std::vector<int>& Indices() const { return m_Indices; } // three a triangle, as they were given
    void Clear();

    // For lists that are made of quads.
    int QuadCount() const { return Count() / 4; }
    Quad GetQuad(int quad) const;
    void AddQuad(const Quad& quad); // with the triangles 0 1 2 and 2 3 0
    void MoveQuad(int quad, Vec2 by);
    void KeepQuads(int count); // the first ones

    void AddRect(const Rect& rect, Color32 color, const Rect& uv = {0, 0, 1, 1}); // the quad of an image

private:
    std::vector<Vertex> m_Vertices;
    std::vector<int> m_Indices;
};

// Running components on a graphic's object get its vertices after each OnPopulate, in their order.
struct IMeshModifier {
    virtual ~IMeshModifier() = default;
    virtual void ModifyMesh(VertexList& vertices) = 0;
};

void DescribeVertexList();

} // namespace tessel
