/*
 * Keeps vertices and triangle indices in two lists and offers helpers that handle them as quads.
 * These find a quad by its number alone, four vertices and six indices each, so they suit lists
 * that were built from quads throughout.
 */
#include "engine/ui/vertex_list.h"

#include "engine/core/type.h"

#include <algorithm>

namespace tessel {

void VertexList::Clear()
{
    m_Vertices.clear();
    m_Indices.clear();
}

Quad VertexList::GetQuad(int quad) const
{
    return {Get(4 * quad), Get(4 * quad + 1), Get(4 * quad + 2), Get(4 * quad + 3)};
}

void VertexList::AddQuad(const Quad& quad)
{
    // Taken before the insertion: the second quad starts at 4 and gets the indices 4 5 6 6 7 4.
    const int first = Count();
    m_Vertices.insert(m_Vertices.end(), quad.begin(), quad.end());
    m_Indices.insert(m_Indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

void VertexList::MoveQuad(int quad, Vec2 by)
{
    for (int corner = 0; corner < 4; ++corner)
        m_Vertices.at(4 * quad + corner).m_Position += Vec3(by, 0);
}

void VertexList::KeepQuads(int count)
{
    // A negative count keeps nothing and one too large keeps all quads. Vertices may have been
    // added without triangles, so the minimum below stops resize from appending zeros as indices.
    const size_t kept = std::clamp(count, 0, QuadCount());
    m_Vertices.resize(4 * kept);
    m_Indices.resize(std::min(m_Indices.size(), 6 * kept));
}

void VertexList::AddRect(const Rect& rect, Color32 color, const Rect& uv)
{
    // Both arguments are 0 or 1 and pick the same corner in the rectangle and in the texture.
    auto corner = [&](float right, float up) {
        Vertex vertex{{rect.x + right * rect.width, rect.y + up * rect.height, 0}, color};
        vertex.m_Uv[0] = {uv.x + right * uv.width, uv.y + up * uv.height};
        return vertex;
    };
    AddQuad({corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)});
}

void DescribeVertexList()
{
    Describe<VertexList>("VertexList")
        .New<>()
        .Property("Count", &VertexList::Count)
        .Method(
            "AddRect", +[](VertexList& list, Rect rect, Color color) { list.AddRect(rect, color); })
        .Method(
            "PositionAt", +[](VertexList& list, int index) { return list.Get(index).m_Position; })
        .Method(
            "ColorAt", +[](VertexList& list, int index) { return Color(list.Get(index).m_Color); })
        .Method("Clear", &VertexList::Clear);
}

} // namespace tessel
