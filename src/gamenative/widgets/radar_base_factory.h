// Builds the mesh of a RadarMap. Each operation adds to the list and answers it; later parts lie over earlier ones.
#pragma once
#include "engine/ui/vertex_list.h"

#include <optional>

class RadarMap;

struct IRadarFactory {
    virtual ~IRadarFactory() = default;
    virtual tessel::VertexList& DrawRadar(tessel::VertexList& mesh, RadarMap& data) = 0;
};

struct IRadarBase {
    virtual ~IRadarBase() = default;
    virtual tessel::VertexList& DrawBaseLine(tessel::VertexList& mesh, RadarMap& data) = 0;
};

struct IRadarLine {
    virtual ~IRadarLine() = default;
    virtual tessel::VertexList& DrawLine(tessel::VertexList& mesh, RadarMap& data) = 0;
    virtual tessel::VertexList& DrawFillMap(tessel::VertexList& mesh, RadarMap& data) = 0;
};

class RadarBaseFactory : public IRadarFactory, public IRadarBase, public IRadarLine {
public:
    tessel::VertexList& DrawRadar(tessel::VertexList& mesh, RadarMap& data) override; // the four below, in this order

    virtual tessel::VertexList& DrawBaseFill(tessel::VertexList& mesh, RadarMap& data); // the plate; finds its corners
    tessel::VertexList& DrawLine(tessel::VertexList& mesh,
                                 RadarMap& data) override; // the chart's border; finds its points
    tessel::VertexList& DrawFillMap(tessel::VertexList& mesh, RadarMap& data) override; // the chart
    tessel::VertexList& DrawBaseLine(tessel::VertexList& mesh,
                                     RadarMap& data) override; // spokes and the plate's border

    // None between equal points.
    static std::optional<tessel::Quad> GetQuad(tessel::Vec2 first, tessel::Vec2 second, tessel::Color color,
                                               float width);
};
