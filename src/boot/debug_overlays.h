// Components for developers, drawn over the game or run by a key: frame rates, memory, tuning, missing materials.
#pragma once
#include "engine/ui/debug_gui.h"
#include "engine/ui/text.h"

#include <deque>

// A row at the bottom: frame rate, memory, and a button for the scripts' monitor. Rates and figures change once a
// period.
class ShowFPS : public tessel::Component {
public:
    bool updateColor = true;               // everything in the colour of the frame rate
    float frequency = 1, memFrequency = 5; // seconds
    int32_t screenRatio = 64;              // the screen's width in letters

    ShowFPS();
    void OnFrame() override;
    void OnGui() override;

private:
    void ReadMemory();

    int32_t frames = 0;
    double lastFrameTime = 0, lastMemFrameTime = 0;
    float m_Top; // of the row
    tessel::Color color = tessel::Color::White();
    std::string m_Lines[6]; // the frame rate, then the memory
};

// The frame rate of the last second, and sliders for three values that all shaders read.
class FPSTool : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;
    void OnGui() override;

private:
    int64_t m_Begin = 0;           // nanoseconds
    std::deque<double> frameTimes; // milliseconds since then
    float fps = 0;
    float outlineWidth = 0.02f, nearDis = 0.1f, farDis = 0.2f;
};

class FPSDisplay : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;
    void OnGui() override;

private:
    double lastTime_ = 0;
    int32_t frameCount_ = 0, m_Size = 0; // m_Size: pixels
    float fps_ = 0;
};

// Writes the frame rate into the text on its object.
class TesselFPSCounter : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;

private:
    int32_t m_FpsAccumulator = 0;
    double m_FpsNextPeriod = 0;
    tessel::Ref<tessel::Text> m_Text;
};

// The blank key starts and stops the scripts' profiler.
class TakeProfiler : public tessel::Component {
public:
    void OnFrame() override;

private:
    bool mProfiler = false; // it runs
};

// A button that logs every object with a renderer that has no materials.
class RefrenceChecker : public tessel::Component {
public:
    void OnGui() override;
};

void DescribeDebugOverlays();
