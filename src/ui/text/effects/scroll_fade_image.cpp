/*
 * Replaces the image's quad with a strip of rows whose opacity changes across the fading band.
 * ModifyMesh finds the band's upper edge from Value and picks the rows that lie within the image;
 * AddOutline turns them into vertices around the strip, and AddTriangles joins these by fixed
 * indices.
 */
#include "src/ui/text/effects/scroll_fade_image.h"

using tessel::Vertex;

namespace {

// A horizontal line across the image.
struct Row {
    float m_Height; // 0 at the bottom edge, 1 at the top edge
    float m_Opacity;
};

Vertex BandVertex(const Vertex& bottom, const Vertex& top, float height)
{
    Vertex vertex;
    vertex.m_Position = {bottom.m_Position.x, glm::mix(bottom.m_Position.y, top.m_Position.y, height), 0};
    vertex.m_Uv[0] = {bottom.m_Uv[0].x, glm::mix(bottom.m_Uv[0].y, top.m_Uv[0].y, height)};
    vertex.m_Normal = tessel::Vec3(0);
    vertex.m_Tangent = tessel::Vec4(0);
    return vertex;
}

// Up the left edge and down the right one.
void AddOutline(tessel::VertexList& to, const tessel::Quad& quad, std::initializer_list<Row> rows)
{
    auto add = [&](const Row* row, const Vertex& bottom, const Vertex& top) {
        // The outer rows take the quad's own corners; only rows between them are interpolated.
        Vertex vertex = row == rows.begin()     ? bottom
                        : row == rows.end() - 1 ? top
                                                : BandVertex(bottom, top, row->m_Height);
        tessel::Color color = quad[0].m_Color;
        color.a *= row->m_Opacity;
        vertex.m_Color = color;
        to.Add(vertex);
    };
    for (const Row* row = rows.begin(); row != rows.end(); ++row)
        add(row, quad[0], quad[1]);
    for (const Row* row = rows.end(); row != rows.begin();)
        add(--row, quad[3], quad[2]);
}

void AddTriangles(tessel::VertexList& to, std::initializer_list<std::array<int, 3>> triangles)
{
    for (auto [a, b, c] : triangles)
        to.AddTriangle(a, b, c);
}

} // namespace

void ScrollFadeImage::ModifyMesh(tessel::VertexList& vh)
{
    if (!IsRunning() || FadeWidth > 0.99f || vh.Count() < 4)
        return;
    // Copied, because Clear removes the vertices it comes from.
    const tessel::Quad quad = vh.GetQuad(0);
    // The band's upper edge runs from 0 to 1 + width, so the band lies wholly below the image at
    // Value 0 and wholly above it at 1.
    const float width = std::max(0.0f, FadeWidth), upper = std::min(std::max(0.0f, Value), 1.0f) * (width + 1);
    const float low = UpToDown ? 1 : 0, high = 1 - low;
    // By default the upper edge is at 0.2 * 1.5 = 0.3, so the bottom gets 0.3 / 0.5 = 0.6 of the
    // opacity. A width of 0 never gets here to divide: the upper edge is then between 0 and 1,
    // which leads to the last branch.
    auto inBand = [&](float height) { return Row{height, glm::mix(high, low, (upper - height) / width)}; };
    vh.Clear();
    if (width > upper)
        AddOutline(vh, quad, {inBand(0), {upper, high}, {1, high}});
    else if (upper > 1)
        AddOutline(vh, quad, {{0, low}, {upper - width, low}, inBand(1)});
    else
        AddOutline(vh, quad, {{0, low}, {upper - width, low}, {upper, high}, {1, high}});
    // Three rows give six vertices, four give eight. The right edge is numbered downwards, so
    // vertex 0 faces the last one.
    if (vh.Count() == 6)
        AddTriangles(vh, {{0, 1, 4}, {1, 2, 3}, {1, 3, 4}, {0, 4, 5}});
    else
        AddTriangles(vh, {{0, 1, 6}, {1, 2, 5}, {2, 3, 4}, {2, 4, 5}, {1, 5, 6}, {0, 6, 7}});
}

void DescribeScrollFadeImage()
{
    tessel::Describe<ScrollFadeImage, AMeshEffect>("ScrollFadeImage")
        .Data("Value", &ScrollFadeImage::Value)
        .Data("FadeWidth", &ScrollFadeImage::FadeWidth)
        .Data("UpToDown", &ScrollFadeImage::UpToDown);
}
