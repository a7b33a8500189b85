// A radar chart: a regular plate with spokes, and on it a polygon whose corners lie on the spokes at the chart's
// values.
//
// Pixels and degrees. Every value that is accepted rebuilds the mesh at once; one that is refused is a warning.
#pragma once
#include "engine/ui/graphic.h"

class RadarMap : public tessel::Graphic {
public:
    using Color = tessel::Color;
    using Values = tessel::SharedList<float>;
    static constexpr int kLeastAxes = 3, kMostAxes = 10;

    tessel::Vec3 Offset() const { return offset; } // the centre
    float Radius() const { return radius; }
    float Rotation() const { return rotation; }       // of the first axis, counter-clockwise from the right
    int Segmentation() const { return segmentation; } // axes
    void SetOffset(tessel::Vec3 value) { Change(offset, value); }
    void SetRadius(float value) { ChangeLength("SetRadius", radius, value); }
    void SetRotation(float degrees);
    void SetSegmentation(int axes); // cuts the values to as many, or adds zeros

    Color SegmentationColor() const { return segmentationColor; } // of the spokes
    Color PlateColor() const { return plateColor; }
    Color PlateOutlineColor() const { return plateOutlineColor; }
    Color ChartColor() const { return chartColor; }
    Color ChartOutlineColor() const { return chartOutlineColor; }
    void SetSegmentationColor(Color value) { Change(segmentationColor, value); }
    void SetPlateColor(Color value) { Change(plateColor, value); }
    void SetPlateOutlineColor(Color value) { Change(plateOutlineColor, value); }
    void SetChartColor(Color value) { Change(chartColor, value); }
    void SetChartOutlineColor(Color value) { Change(chartOutlineColor, value); }

    float SegmentationThickness() const { return segmentationThickness; }
    float PlateOutlineThickness() const { return plateOutlineThickness; }
    float ChartOutlineThickness() const { return chartOutlineThickness; }
    void SetSegmentationThickness(float value)
    {
        ChangeLength("SetSegmentationThickness", segmentationThickness, value);
    }
    void SetPlateOutlineThickness(float value)
    {
        ChangeLength("SetPlateOutlineThickness", plateOutlineThickness, value);
    }
    void SetChartOutlineThickness(float value)
    {
        ChangeLength("SetChartOutlineThickness", chartOutlineThickness, value);
    }

    // One an axis, from 0 to 1; missing ones are drawn as 0. The list stays shared with the caller.
    Values ChartValues() const { return chartValues; }
    void SetChartValues(const std::optional<Values>& values);
    float GetChartValue(int index) const;
    void SetChartValue(int index, float value);

    // The centre, then one point an axis, as of the last mesh.
    const std::vector<tessel::Vec3>& BasePointList() const { return basePointList; }
    const std::vector<tessel::Vec3>& DataPointList() const { return dataPointList; }

protected:
    void OnPopulate(tessel::VertexList& vertices) override;

private:
    friend class RadarBaseFactory;
    friend void DescribeRadarMap();

    template <class T>
    void Change(T& field, T value)
    {
        field = value;
        SetVerticesDirty();
        RebuildNow();
    }
    void ChangeLength(const char* setter, float& field, float value);
    void ShowValues();

    std::vector<tessel::Vec3> basePointList, dataPointList;
    tessel::Vec3 offset{0};
    float radius = 200, rotation = 0;
    int segmentation = 7;
    Color segmentationColor = Color::Black(), plateOutlineColor = Color::Black(), chartOutlineColor = Color::Black();
    Color plateColor{0.5f, 0.5f, 0.5f, 1}, chartColor{1, 0, 0, 1};
    float segmentationThickness = 5, plateOutlineThickness = 5, chartOutlineThickness = 5;
    Values chartValues;
};

void DescribeRadarMap();
