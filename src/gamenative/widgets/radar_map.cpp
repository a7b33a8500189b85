/*
 * Keeps the settings of a radar chart and lets templates and scripts change them. Setters with
 * limits log a warning for a bad value and leave the old one in place; accepted settings go
 * through Change, while new chart values go through ShowValues, which rebuilds at once. OnPopulate
 * hands the whole object to RadarBaseFactory, which reads the settings and writes the computed
 * points back into it.
 */
#include "src/gamenative/widgets/radar_map.h"

#include "engine/data/text.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/widgets/radar_base_factory.h"

#include <cmath>

using tessel::Format;

// Shared by the setters of lengths; the setter's name serves the warning alone. Zero is accepted,
// and a value that is not a number fails the comparison and is refused like a negative one.
void RadarMap::ChangeLength(const char* setter, float& field, float value)
{
    if (value >= 0)
        Change(field, value);
    else
        QOVAGNLogger::LogWarning(
            Format("[GameNative] RadarMap {0}, value not less than 0. Invalid Value : {1}", setter, value));
}

void RadarMap::SetRotation(float degrees)
{
    // Whole turns are taken off and the sign stays: 450 becomes 90 and -450 becomes -90. Exactly
    // 360 is kept as it is, while 720 becomes 0.
    Change(rotation, std::abs(degrees) > 360 ? std::fmod(degrees, 360.0f) : degrees);
}

void RadarMap::SetSegmentation(int axes)
{
    // The message spells the limits out, so it has to follow any change of kLeastAxes or
    // kMostAxes.
    if (axes < kLeastAxes || axes > kMostAxes)
        return QOVAGNLogger::LogWarning(Format("[GameNative] RadarMap SetSegmentation, value not less than 3 and not "
                                               "greater than 10. Invalid Value : {0}",
                                               axes));
    // Done before Change, so that a redraw finds one value for each axis. Going from 5 axes to 7
    // adds two items; going from 5 to 3 drops the last two, and a later increase does not bring
    // them back.
    chartValues.Items().resize(axes);
    Change(segmentation, axes);
}

void RadarMap::SetChartValues(const std::optional<Values>& values)
{
    if (!values)
        return QOVAGNLogger::LogWarning("[GameNative] RadarMap SetChartValues, List error.");
    // The list is taken whole and need not match the number of axes; drawing copes with a shorter
    // or a longer one.
    chartValues = *values;
    ShowValues();
}

// Indices count from 0, so 5 values have the indices 0 to 4. Anything else is logged and answered
// with 0, which a caller cannot tell from a real value of 0.
float RadarMap::GetChartValue(int index) const
{
    if (index >= 0 && index < chartValues.Count())
        return chartValues.Get(index);
    QOVAGNLogger::LogWarning(Format("[GameNative] RadarMap GetChartValue, Invalid Index : {0}", index));
    return 0;
}

void RadarMap::SetChartValue(int index, float value)
{
    if (index < 0 || index >= chartValues.Count())
        return QOVAGNLogger::LogWarning(Format("[GameNative] RadarMap SetChartValue, Invalid Index : {0}", index));
    // Values are fractions of the radius: 0 lies on the centre, 1 on the plate's edge, and both
    // are allowed. The negated test also refuses what is not a number.
    if (!(value >= 0 && value <= 1))
        return QOVAGNLogger::LogWarning(Format(
            "[GameNative] RadarMap SetChartValue, Value can't be greater than 1 or less than 0, Invalid Value : {0}",
            value));
    chartValues.Set(index, value);
    ShowValues();
}

// The values were changed in place, not through Change, so the marks have to be set here. They
// come before RebuildNow, which spares the new values the wait for a later rebuild.
void RadarMap::ShowValues()
{
    SetLayoutDirty();
    SetVerticesDirty();
    RebuildNow();
}

void RadarMap::OnPopulate(tessel::VertexList& vertices)
{
    // The factory has no fields, so a temporary one will do; the points it finds stay in this
    // object, where BasePointList and DataPointList offer them.
    RadarBaseFactory().DrawRadar(vertices, *this);
}

void DescribeRadarMap()
{
    using R = RadarMap;
    // Data entries name the fields themselves, so what a template stores there does not pass the
    // setters' checks; this is why the factory limits the number of axes again. The capitalised
    // properties and the methods share the same setters, so a change to one of those acts on both
    // ways of calling it.
    tessel::Describe<R, tessel::Graphic>("RadarMap")
        .Data("offset", &R::offset)
        .Data("radius", &R::radius)
        .Data("rotation", &R::rotation)
        .Data("segmentation", &R::segmentation)
        .Data("segmentationColor", &R::segmentationColor)
        .Data("plateColor", &R::plateColor)
        .Data("plateOutlineColor", &R::plateOutlineColor)
        .Data("chartColor", &R::chartColor)
        .Data("chartOutlineColor", &R::chartOutlineColor)
        .Data("segmentationThickness", &R::segmentationThickness)
        .Data("plateOutlineThickness", &R::plateOutlineThickness)
        .Data("chartOutlineThickness", &R::chartOutlineThickness)
        .Data("chartValues", &R::chartValues)
        .Property("Offset", &R::Offset, &R::SetOffset)
        .Property("Radius", &R::Radius, &R::SetRadius)
        .Property("Rotation", &R::Rotation, &R::SetRotation)
        .Property("Segmentation", &R::Segmentation, &R::SetSegmentation)
        .Property("SegmentationColor", &R::SegmentationColor, &R::SetSegmentationColor)
        .Property("PlateColor", &R::PlateColor, &R::SetPlateColor)
        .Property("PlateOutlineColor", &R::PlateOutlineColor, &R::SetPlateOutlineColor)
        .Property("ChartColor", &R::ChartColor, &R::SetChartColor)
        .Property("ChartOutlineColor", &R::ChartOutlineColor, &R::SetChartOutlineColor)
        .Property("SegmentationThickness", &R::SegmentationThickness, &R::SetSegmentationThickness)
        .Property("PlateOutlineThickness", &R::PlateOutlineThickness, &R::SetPlateOutlineThickness)
        .Property("ChartOutlineThickness", &R::ChartOutlineThickness, &R::SetChartOutlineThickness)
        .Property("ChartValues", &R::ChartValues, &R::SetChartValues)
        .Property("BasePointList", &R::BasePointList)
        .Property("DataPointList", &R::DataPointList)
        .Method("SetOffset", &R::SetOffset)
        .Method("SetRadius", &R::SetRadius)
        .Method("SetRotation", &R::SetRotation)
        .Method("SetSegmentation", &R::SetSegmentation)
        .Method("SetSegmentationColor", &R::SetSegmentationColor)
        .Method("SetPlateColor", &R::SetPlateColor)
        .Method("SetPlateOutlineColor", &R::SetPlateOutlineColor)
        .Method("SetChartColor", &R::SetChartColor)
        .Method("SetChartOutlineColor", &R::SetChartOutlineColor)
        .Method("SetSegmentationThickness", &R::SetSegmentationThickness)
        .Method("SetPlateOutlineThickness", &R::SetPlateOutlineThickness)
        .Method("SetChartOutlineThickness", &R::SetChartOutlineThickness)
        .Method("SetChartValues", &R::SetChartValues)
        .Method("GetChartValue", &R::GetChartValue)
        .Method("SetChartValue", &R::SetChartValue);
}
