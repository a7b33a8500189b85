// For developers: switches the objects of the scene off one at a time, and logs the frame rate without each.
#pragma once
#include "engine/core/geometry.h"
#include "engine/scene/scene_object.h"

namespace K4V {

class SceneProfiler : public tessel::Component {
public:
    enum class Status { standby, startCountFrames, countingFrames };

    // Leaves vertical sync off and the target rate at 300. During a run it begins anew, and what is off stays off.
    void profile();
    void OnFrame() override;

    float secondsPerObject = 5;
    tessel::Event<> onProfilingStarted, onProfilingFinished;
    tessel::Event<std::string> onProgressChanged;

private:
    void EndMeasurement();
    void Finish();
    std::string ProgressText() const;

    Status status = Status::standby;
    std::vector<tessel::Ref<tessel::SceneObject>> gosAboutToBeProfiled; // the first stands for nothing switched off
    size_t indexGoBeingProfiled = 0;
    double startTime = 0;
    int32_t frameCount = 0;
};

} // namespace K4V

// Shows a run on the button beside it. Whoever builds the panel adds its three handlers to the profiler's events.
class SceneProfilerButton : public tessel::Component {
public:
    void onProfilingStarted() { Paint({1, 0, 0, 1}); }
    void onProfilingFinished() { Paint(tessel::Color::White()); }
    void onProgressChanged(const std::string& progress);

private:
    void Paint(tessel::Color color);
};

void DescribeSceneProfiler();
