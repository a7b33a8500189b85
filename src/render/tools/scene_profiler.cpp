/*
 * Finds out what each active object costs by switching them off one at a time and logging the
 * frame rate reached without each. profile builds the list, OnFrame counts frames for
 * secondsPerObject, EndMeasurement switches the measured object on and the next one off, and
 * Finish ends the run. Entry 0 is an inactive dummy, so the first figure is that of the full
 * scene. status tells the steps apart and also reveals that a script has begun another run.
 */
#include "src/render/tools/scene_profiler.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/render/quality.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"

using namespace tessel;
using K4V::SceneProfiler;

namespace {

// Builds the path from the root down, such as "A/B/C", by calling itself for the parent.
std::string PathOf(const SceneObject* object)
{
    if (!object)
        return "(destroyed)";
    const Transform* parent = object->GetTransform()->GetParent();
    return parent ? PathOf(parent->GetOwner()) + "/" + object->GetName() : object->GetName();
}

} // namespace

void SceneProfiler::profile()
{
    // Without these two the display or the target rate would cap the figures and hide the
    // differences.
    Quality::SetVSync(0);
    Time::SetTargetRate(300);
    if (status != Status::standby) // at once, or it would be among those to measure
        DestroyNow(gosAboutToBeProfiled[0].Get());
    auto* nothing = new SceneObject("无");
    nothing->SetActive(false);
    gosAboutToBeProfiled = {nothing};
    // An object with the profiler on or below it is left out, since switching it off would stop
    // the counting.
    for (SceneObject* object : Scenes::All())
        if (object->IsActiveInHierarchy() && !object->GetInChildren<SceneProfiler>())
            gosAboutToBeProfiled.emplace_back(object);
    indexGoBeingProfiled = 0;
    status = Status::startCountFrames;
    onProfilingStarted();
}

void SceneProfiler::OnFrame()
{
    if (status == Status::startCountFrames) {
        // Counting starts a frame after the switch, so the cost of switching is not measured.
        startTime = Time::Now();
        frameCount = 0;
        status = Status::countingFrames;
    } else if (status == Status::countingFrames) {
        if (Time::Now() - startTime <= secondsPerObject)
            ++frameCount;
        else
            EndMeasurement();
    }
}

// Switching an object runs its scripts, which may end this component or begin another run.
void SceneProfiler::EndMeasurement()
{
    const Ref<SceneProfiler> self(this);
    // A copy of the reference, because a script may call profile, which replaces the list.
    const Ref<SceneObject> measured = gosAboutToBeProfiled[indexGoBeingProfiled];
    // 150 frames in 3 seconds give 50; a time of zero gives 0 instead of a division by zero.
    const float fps = secondsPerObject > 0 ? static_cast<float>(frameCount) / secondsPerObject : 0;
    Log::Write(LogKind::Message, Format("\r\nSceneProfiler\r\n关闭 {0}\r\n{1}fps\r\n", PathOf(measured.Get()), fps));
    if (measured)
        measured->SetActive(true);
    // A run begun meanwhile has status startCountFrames, so this one stops here and leaves the new
    // list alone.
    if (!self || status != Status::countingFrames)
        return;
    if (++indexGoBeingProfiled == gosAboutToBeProfiled.size())
        return Finish();
    // Set before the next object is switched off, since this component may be gone afterwards.
    status = Status::startCountFrames;
    if (SceneObject* next = gosAboutToBeProfiled[indexGoBeingProfiled].Get())
        next->SetActive(false);
    if (self)
        onProgressChanged(ProgressText());
}

void SceneProfiler::Finish()
{
    const Ref<SceneProfiler> self(this);
    // Comes before the callbacks: if one calls profile, the dummy is not destroyed a second time.
    status = Status::standby;
    Destroy(gosAboutToBeProfiled[0].Get());
    Log::Write(LogKind::Message, "\r\nSceneProfiler\r\n剖析完成\r\n");
    onProgressChanged("完成");
    if (self)
        onProfilingFinished();
}

std::string SceneProfiler::ProgressText() const
{
    const size_t entries = gosAboutToBeProfiled.size();
    const double left = double(secondsPerObject) * double(entries - indexGoBeingProfiled);
    // Negative times and NaN become 0, and huge ones are cut, as their conversion to int would be
    // undefined. With 3 seconds, 10 entries and index 2, 24 seconds are left, shown as 00:00:24.
    const int seconds = left > 0 ? static_cast<int>(std::min<double>(left, INT32_MAX)) : 0;
    return Format("{0}/{1} 剩余{2}", indexGoBeingProfiled, entries,
                  Format("{0:00}:{1:00}:{2:00}", seconds / 3600, seconds / 60 % 60, seconds % 60));
}

void SceneProfilerButton::onProgressChanged(const std::string& progress)
{
    if (Text* label = GetOwner()->GetInChildren<Text>())
        label->SetText(ToUtf16(progress));
}

void SceneProfilerButton::Paint(Color color)
{
    Button* button = GetOwner()->Get<Button>();
    if (!button)
        return LogFault(*this, "needs a Button");
    // The disabled colour is kept; the other three states become one.
    button->SetColors({color, color, color, button->GetColors().m_Disabled});
}

void DescribeSceneProfiler()
{
    Describe<SceneProfiler, Component>("SceneProfiler")
        .Data("secondsPerObject", &SceneProfiler::secondsPerObject)
        .Data("onProfilingStarted", &SceneProfiler::onProfilingStarted)
        .Data("onProfilingFinished", &SceneProfiler::onProfilingFinished)
        .Data("onProgressChanged", &SceneProfiler::onProgressChanged)
        .Method("profile", &SceneProfiler::profile);
    Describe<SceneProfilerButton, Component>("SceneProfilerButton")
        .Method("onProfilingStarted", &SceneProfilerButton::onProfilingStarted)
        .Method("onProfilingFinished", &SceneProfilerButton::onProfilingFinished)
        .Method("onProgressChanged", &SceneProfilerButton::onProgressChanged);
}
