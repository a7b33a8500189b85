/*
 * Draws a radar chart as flat layers: the plate, the chart's outline, its filling, then the spokes
 * and the plate's border. DrawBaseFill and DrawLine compute the corner points and store them in
 * the RadarMap; DrawBaseLine and DrawFillMap read them back. The order in DrawRadar therefore
 * decides both what covers what and whether the points are up to date.
 */
#include "src/gamenative/widgets/radar_base_factory.h"

#include "src/gamenative/widgets/radar_map.h"

#include <algorithm>
#include <cmath>

using tessel::Color, tessel::Vec2, tessel::Vec3, tessel::VertexList;

namespace {

using Points = std::vector<Vec3>; // the centre, then one an axis

// The centre is item 0 and axis i is item i + 1, at its fraction of the radius. With 4 axes,
// radius 100 and no rotation or offset, full fractions give (100, 0), (0, 100), (-100, 0) and (0,
// -100); a fraction of 0.5 puts the first at (50, 0).
template <class F>
Points PointsOnAxes(const RadarMap& data, F fractionOf)
{
    constexpr float kRadiansPerDegree = 0.017453292f, kTurn = 6.2831855f;
    const int axes = std::clamp(data.Segmentation(), RadarMap::kLeastAxes, RadarMap::kMostAxes); // templates say any
    Points points{data.Offset()};
    for (int i = 0; i < axes; ++i) {
        const float angle = data.Rotation() * kRadiansPerDegree + kTurn / float(axes) * float(i);
        points.emplace_back(
            Vec2(std::cos(angle), std::sin(angle)) * data.Radius() * fractionOf(i) + Vec2(data.Offset()), 0);
    }
    return points;
}

void AddLine(VertexList& mesh, Vec3 from, Vec3 to, Color color, float width)
{
    // Neighbouring axes with value 0 both lie on the centre, and the line between them is left
    // out.
    if (const auto quad = RadarBaseFactory::GetQuad(Vec2(from), Vec2(to), color, width))
        mesh.AddQuad(*quad);
}

void AddBorder(VertexList& mesh, const Points& points, Color color, float width)
{
    // The remainder leads from the last axis back to the first and skips the centre: with 5 axes,
    // point 5 joins 5 % 5 + 1 = 1.
    for (size_t i = 1; i < points.size(); ++i)
        AddLine(mesh, points[i], points[i % (points.size() - 1) + 1], color, width);
}

} // namespace

VertexList& RadarBaseFactory::DrawRadar(VertexList& mesh, RadarMap& data)
{
    DrawBaseFill(mesh, data);
    DrawLine(mesh, data);
    DrawFillMap(mesh, data);
    return DrawBaseLine(mesh, data);
}

VertexList& RadarBaseFactory::DrawBaseFill(VertexList& mesh, RadarMap& data)
{
    data.basePointList = PointsOnAxes(data, [](int) { return 1.0f; });
    const int first = mesh.Count();
    for (size_t i = 1; i < data.basePointList.size(); ++i)
        mesh.Add({data.basePointList[i], data.plateColor});
    // A fan from the first corner is enough, as the plate is a regular polygon. Five corners from
    // index 0 give the triangles 0 1 2, 0 2 3 and 0 3 4.
    for (int corner = first + 1; corner + 1 < mesh.Count(); ++corner)
        mesh.AddTriangle(first, corner, corner + 1);
    return mesh;
}

VertexList& RadarBaseFactory::DrawLine(VertexList& mesh, RadarMap& data)
{
    const RadarMap::Values& values = data.chartValues;
    // An axis without a value is drawn at the centre, and values beyond the last axis are ignored.
    data.dataPointList = PointsOnAxes(data, [&](int axis) { return axis < values.Count() ? values.Get(axis) : 0.0f; });
    AddBorder(mesh, data.dataPointList, data.chartOutlineColor, data.chartOutlineThickness);
    return mesh;
}

VertexList& RadarBaseFactory::DrawFillMap(VertexList& mesh, RadarMap& data)
{
    const int centre = mesh.Count(), axes = int(data.dataPointList.size()) - 1;
    for (const Vec3& point : data.dataPointList)
        mesh.Add({point, data.chartColor});
    // Fans out from the centre, because unequal values can make the outline bend inwards, where a
    // fan from a corner could spill over it. The last triangle closes the ring at centre + 1.
    for (int i = 1; i <= axes; ++i)
        mesh.AddTriangle(centre, centre + i, centre + i % axes + 1);
    return mesh;
}

VertexList& RadarBaseFactory::DrawBaseLine(VertexList& mesh, RadarMap& data)
{
    const Points& points = data.basePointList;
    for (size_t i = 1; i < points.size(); ++i)
        AddLine(mesh, points[0], points[i], data.segmentationColor, data.segmentationThickness);
    AddBorder(mesh, points, data.plateOutlineColor, data.plateOutlineThickness);
    return mesh;
}

std::optional<tessel::Quad> RadarBaseFactory::GetQuad(Vec2 first, Vec2 second, Color color, float width)
{
    const Vec2 along = second - first;
    const float length = glm::length(along);
    // Equal points have no direction, and the division below would be by 0. Written this way, the
    // test also turns away a length that is not a number.
    if (!(length > 0))
        return std::nullopt;
    // Half the width, at right angles to the line. From (0, 0) to (10, 0) with width 2 this is (0,
    // 1), so the corners are (0, 1), (0, -1), (10, -1) and (10, 1).
    Vec2 aside = Vec2(-along.y, along.x) * (width / 2) / length;
    // Makes the first corner the upper one whichever way the line runs; for an upright line it is
    // the one with the greater x.
    if (aside.y <= 0)
        aside = -aside;
    auto at = [&](Vec2 point) { return tessel::Vertex{Vec3(point, 0), color}; };
    return tessel::Quad{at(first + aside), at(first - aside), at(second - aside), at(second + aside)};
}
