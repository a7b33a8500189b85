/*
 * Runs clips against a clock and tells their behaviours when they begin, end and get a frame. Play
 * builds a graph from the track assets, with a mixer for each track and an input for each clip;
 * StepAll then moves the time on, and Evaluate sets the weights, switches clips on or off and
 * hands out the frame. Pause keeps the graph for the next Play, while Stop drops it. Callbacks may
 * call back into the timeline, so a call under way holds its graph by a shared pointer and checks
 * that it is still the current one.
 */
#include "engine/animation/timeline.h"

#include "engine/animation/running.h"
#include "engine/core/log.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <numeric>

namespace tessel {

namespace {

using Placed = TimelineTrack::Placed;

double EndOf(const Placed& clip)
{
    return clip.Start + clip.Duration;
}

// The end is exclusive, so of two clips placed end to end just one is under way at the seam, and a
// clip with no duration never is.
bool IsUnderWay(const Placed& clip, double time)
{
    return time >= clip.Start && time < EndOf(clip);
}

float EaseOf(const Placed& clip, double time)
{
    const double rise = clip.EaseIn > 0 ? (time - clip.Start) / clip.EaseIn : 1;
    const double fall = clip.EaseOut > 0 ? (EndOf(clip) - time) / clip.EaseOut : 1;
    return static_cast<float>(std::min({1.0, rise, fall}));
}

// Where one clip runs into another, the weight passes over evenly; one that lies within another shares it.
std::vector<float> WeightsAt(const std::vector<Placed>& clips, double time)
{
    std::vector<float> weights(clips.size());
    std::vector<size_t> underWay;
    for (size_t i = 0; i < clips.size(); ++i)
        if (IsUnderWay(clips[i], time)) {
            underWay.push_back(i);
            weights[i] = 1;
        }
    // With clips from 0 to 4 and from 3 to 6, passed is 0.25 at time 3.25, so the weights are 0.75
    // and 0.25. Both comparisons are strict: clips with the same start or end, or one inside the
    // other, keep 1 each and get 0.5 in the division below.
    for (size_t early : underWay)
        for (size_t late : underWay)
            if (clips[early].Start < clips[late].Start && EndOf(clips[early]) < EndOf(clips[late])) {
                const auto passed = float((time - clips[late].Start) / (EndOf(clips[early]) - clips[late].Start));
                weights[early] *= 1 - passed;
                weights[late] *= passed;
            }
    // Easing comes after the division by the sum. The other way round, a lone clip would be scaled
    // back to 1 and its ease lost.
    if (const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f); sum > 0)
        for (size_t i : underWay)
            weights[i] = weights[i] / sum * EaseOf(clips[i], time);
    return weights;
}

// An exception ends here with a log entry that names the callback and the behaviour's class, so
// the other behaviours still get their calls.
template <class Call>
void Guarded(const char* callback, const TimelineBehaviour& behaviour, Call call)
{
    try {
        call();
    } catch (...) {
        Log::CurrentException(std::string(callback) + " of " + ClassName(typeid(behaviour)));
    }
}

} // namespace

// What one run of the timeline needs, from Play to Stop. The inputs of a mixer and m_Clips run in
// parallel: the same index means the same clip. m_End is the latest end of a clip on any track.
struct Timeline::Graph {
    struct Track {
        std::unique_ptr<TimelineBehaviour> m_Mixer;
        std::vector<Placed> m_Clips; // one for each input of the mixer
        Ref<Object> m_Bound;
    };
    std::vector<Track> m_Tracks;
    double m_End = 0;
};

// The default behaviour has empty callbacks, but its clip still takes its share of the weight.
std::unique_ptr<TimelineBehaviour> TimelineClip::Create(Timeline&, SceneObject*)
{
    return std::make_unique<TimelineBehaviour>();
}

std::unique_ptr<TimelineBehaviour> TimelineTrack::CreateMixer(Timeline&, int)
{
    return std::make_unique<TimelineBehaviour>();
}

std::shared_ptr<Timeline::Graph> Timeline::Build()
{
    auto graph = std::make_shared<Graph>();
    for (const auto& [asset, bound] : m_Tracks) {
        if (!asset)
            continue;
        std::vector<Placed> clips = asset->GetClips();
        // Entries without a clip must go before the mixer is made, since it is told the number of
        // inputs and the indices have to match.
        std::erase_if(clips, [](const Placed& clip) { return !clip.Clip; });
        auto mixer = asset->CreateMixer(*this, static_cast<int>(clips.size()));
        for (const Placed& clip : clips) {
            mixer->m_Inputs.push_back(clip.Clip->Create(*this, GetOwner()));
            graph->m_End = std::max(graph->m_End, EndOf(clip));
        }
        graph->m_Tracks.push_back({std::move(mixer), std::move(clips), bound});
    }
    return graph;
}

void Timeline::Play()
{
    // After a pause the graph is still there and its behaviours go on; only after a stop, or at
    // first, is it built.
    if (!m_Graph)
        m_Graph = Build();
    m_Playing = true;
    // An OnPlay may pause, stop or restart the timeline. The local pointer keeps the tracks alive
    // for the loop, and the check before each mixer leaves the rest alone. Clips are not begun
    // here but in Evaluate, once the time is inside them.
    const auto graph = m_Graph;
    for (auto& track : graph->m_Tracks)
        if (m_Playing && m_Graph == graph)
            Switch(*track.m_Mixer, true);
}

void Timeline::Pause()
{
    m_Playing = false;
    // The copy matters: an OnPause that calls Stop empties m_Graph while PauseAll is still walking
    // through the tracks.
    PauseAll(std::shared_ptr(m_Graph));
}

void Timeline::Stop()
{
    m_Playing = false;
    m_Time = 0;
    // The member is emptied before the callbacks run, so a Play from within an OnPause builds a
    // new graph and does not revive the one being ended.
    PauseAll(std::exchange(m_Graph, nullptr));
}

void Timeline::PauseAll(const std::shared_ptr<Graph>& graph)
{
    if (graph)
        for (auto& track : graph->m_Tracks) {
            for (auto& clip : track.m_Mixer->m_Inputs)
                Switch(*clip, false);
            Switch(*track.m_Mixer, false);
        }
}

// The flag changes before the callback, so a nested call with the same state does nothing, and
// OnPlay and OnPause alternate for each behaviour even when one throws.
void Timeline::Switch(TimelineBehaviour& behaviour, bool playing)
{
    if (std::exchange(behaviour.m_Playing, playing) != playing)
        Guarded(playing ? "OnPlay" : "OnPause", behaviour, [&] { playing ? behaviour.OnPlay() : behaviour.OnPause(); });
}

Object* Timeline::Resolve(const std::string& name) const
{
    // Of several references with the same name the first one counts.
    auto found = std::ranges::find(m_References, name, &Reference::Name);
    return found == m_References.end() ? nullptr : found->Target.Get();
}

void Timeline::Step()
{
    if (!m_Playing)
        return;
    m_Time += Time::Delta();
    // On reaching the end there is no last evaluation: clips still under way get OnPause without
    // another ProcessFrame. Without clips the end is 0, so a timeline at time 0 stops in its first
    // step.
    if (m_Time < m_Graph->m_End)
        Evaluate(std::shared_ptr(m_Graph));
    else
        Stop();
}

void Timeline::Evaluate(const std::shared_ptr<Graph>& graph)
{
    // The time is read once, so that a callback that changes it cannot make clips of the same
    // frame disagree.
    const double time = m_Time;
    for (auto& track : graph->m_Tracks) {
        // Weights are set on all tracks before any callback, so an OnPlay already sees those of
        // this frame.
        const auto weights = WeightsAt(track.m_Clips, time);
        for (size_t i = 0; i < weights.size(); ++i)
            track.m_Mixer->m_Inputs[i]->m_Weight = weights[i];
    }
    // Ends before beginnings: a clip that ends must not undo what its successor has just set up.
    for (bool begins : {false, true})
        for (auto& track : graph->m_Tracks)
            for (size_t i = 0; i < track.m_Clips.size(); ++i)
                if (m_Playing && m_Graph == graph && IsUnderWay(track.m_Clips[i], time) == begins)
                    Switch(*track.m_Mixer->m_Inputs[i], begins);

    // The behaviour's own flag is enough of a check here: if a callback pauses or stops the
    // timeline, PauseAll clears the flags and the remaining behaviours are passed over.
    auto tell = [&](const char* callback, auto call) {
        for (auto& track : graph->m_Tracks) {
            auto one = [&](TimelineBehaviour& behaviour) {
                if (behaviour.m_Playing)
                    Guarded(callback, behaviour, [&] { call(behaviour, track.m_Bound.Get()); });
            };
            for (auto& clip : track.m_Mixer->m_Inputs)
                one(*clip);
            one(*track.m_Mixer);
        }
    };
    tell("PrepareFrame", [](TimelineBehaviour& behaviour, Object*) { behaviour.PrepareFrame(); });
    tell("ProcessFrame", [](TimelineBehaviour& behaviour, Object* bound) { behaviour.ProcessFrame(bound); });
}

void Timeline::OnEnable()
{
    Running<Timeline>::Add(this);
    if (m_PlayOnEnable && !m_Tracks.empty()) // one that a script has just added gets its tracks, then Play
        Play();
}

void Timeline::OnDisable()
{
    // Since Stop also sets the time back to 0, enabling the component again begins from the start.
    Running<Timeline>::Remove(this);
    Stop();
}

void Timeline::StepAll()
{
    Running<Timeline>::Each([](Timeline& timeline) { timeline.Step(); });
}

void DescribeTimelines()
{
    Describe<TimelineClip, DataAsset>("TimelineClip");
    Describe<Placed>("PlacedTimelineClip")
        .Data("Clip", &Placed::Clip)
        .Data("Start", &Placed::Start)
        .Data("Duration", &Placed::Duration)
        .Data("EaseIn", &Placed::EaseIn)
        .Data("EaseOut", &Placed::EaseOut);
    Describe<TimelineTrack, DataAsset>("TimelineTrack")
        .Stored("Clips", &TimelineTrack::GetClips, &TimelineTrack::SetClips);
    Describe<Timeline::BoundTrack>("BoundTimelineTrack")
        .Data("Track", &Timeline::BoundTrack::Track)
        .Data("Bound", &Timeline::BoundTrack::Bound);
    Describe<Timeline::Reference>("TimelineReference")
        .Data("Name", &Timeline::Reference::Name)
        .Data("Target", &Timeline::Reference::Target);
    Describe<Timeline, Component>("Timeline")
        .Stored("Tracks", &Timeline::GetTracks, &Timeline::SetTracks)
        .Stored("References", &Timeline::GetReferences, &Timeline::SetReferences)
        .Stored("PlayOnEnable", &Timeline::GetPlayOnEnable, &Timeline::SetPlayOnEnable)
        .Stored("Time", &Timeline::GetTime, &Timeline::SetTime)
        .Method("Play", &Timeline::Play)
        .Method("Pause", &Timeline::Pause)
        .Method("Stop", &Timeline::Stop)
        .Method("IsPlaying", &Timeline::IsPlaying)
        .Method("Resolve", &Timeline::Resolve);
}

} // namespace tessel
