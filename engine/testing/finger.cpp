/*
 * Plays a list of steps as touches, typing, pauses, pictures and records while the program runs.
 * Start reads and checks the whole list before a Player exists; a hook at the end of a frame then
 * advances that player's one routine. PlayAll hands the steps in order to Play, which waits until
 * the aim can be hit and then acts. Waiting goes through Meanwhile, where the steps out of turn
 * get their taps. Two static flags carry the outcome to IsDone and HasGivenUp until the engine
 * stops.
 */
#include "engine/testing/finger.h"

#include "engine/core/log.h"
#include "engine/core/unknown_fields.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/input.h"
#include "engine/render/render_log.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "engine/testing/finger_aim.h"
#include "engine/testing/picture.h"
#include "engine/ui/event_system.h"

namespace tessel {

namespace {

constexpr float kHold = 1, kStroke = 0.3f, kPatience = 15; // seconds, where a step names none
constexpr float kRest = 0.35f; // after a touch: the next one is not the second of a double click

// A place is a name, a point, or none.
struct Step {
    int m_Number = 0; // from 1
    double m_At = 0;
    Value m_Tap, m_Hold, m_Drag, m_To, m_Pinch, m_Wait, m_Whenever;
    std::optional<Vec2> m_By, m_Widths;
    std::optional<float> m_Seconds, m_Within;
    std::optional<std::string> m_Type, m_Picture, m_Records;
};

void DescribeStep()
{
    Describe<Step>("FingerStep")
        .Data("at", &Step::m_At)
        .Data("tap", &Step::m_Tap)
        .Data("hold", &Step::m_Hold)
        .Data("drag", &Step::m_Drag)
        .Data("to", &Step::m_To)
        .Data("by", &Step::m_By)
        .Data("pinch", &Step::m_Pinch)
        .Data("widths", &Step::m_Widths)
        .Data("wait", &Step::m_Wait)
        .Data("whenever", &Step::m_Whenever)
        .Data("seconds", &Step::m_Seconds)
        .Data("within", &Step::m_Within)
        .Data("type", &Step::m_Type)
        .Data("picture", &Step::m_Picture)
        .Data("records", &Step::m_Records);
}

// What is wrong with a step, or empty.
std::string FaultOf(const Step& step)
{
    // "to" is checked as a place below but belongs to "drag", so its count is taken off
    // beforehand: "drag" with "to" gives -1 + 1 + 1 = 1.
    int acts = step.m_Type.has_value() + step.m_Records.has_value() - !step.m_To.IsNone();
    for (const Value* place :
         {&step.m_Tap, &step.m_Hold, &step.m_Drag, &step.m_To, &step.m_Pinch, &step.m_Wait, &step.m_Whenever}) {
        if (!place->IsNone() && !place->As<std::string>() && !place->To<std::optional<Vec2>>())
            return Json::Write(*place) + " is neither the name of an object nor a point [x, y]";
        acts += !place->IsNone();
    }
    if (acts > 1)
        return "a step does one thing";
    // The two sides are equal when "to" and "by" are both missing or both given, and either is a
    // fault.
    if (!step.m_Drag.IsNone() && step.m_To.IsNone() == !step.m_By)
        return "\"drag\" needs either \"to\" or \"by\"";
    if (!step.m_Pinch.IsNone() && !step.m_Widths)
        return "\"pinch\" needs \"widths\"";
    return "";
}

Component* SelectedField()
{
    const SceneObject* selected = EventSystem::Current() ? EventSystem::Current()->GetSelected() : nullptr;
    return selected ? selected->Get("InputField") : nullptr;
}

struct Stroke {
    Vec2 m_From, m_To;
};

Routine Pause(float seconds)
{
    for (const double end = Time::SinceStart() + seconds; Time::SinceStart() < end;)
        co_await NextFrame{};
}

// One finger a stroke: down, along it, up.
Routine Touch(std::vector<Stroke> strokes, float seconds)
{
    const double begin = Time::SinceStart();
    // The first frame has the start of the stroke and the last one its very end, so a touch of 0 s
    // still lasts two frames: way is 0, then 1. Halfway through 0.3 s it is 0.5.
    for (float way = 0;; way = seconds > 0 ? Clamp01(float(Time::SinceStart() - begin) / seconds) : 1) {
        for (size_t finger = 0; finger < strokes.size(); ++finger)
            Input::PutTouch(int(finger), glm::mix(strokes[finger].m_From, strokes[finger].m_To, way));
        co_await NextFrame{};
        if (way == 1)
            break;
    }
    for (size_t finger = 0; finger < strokes.size(); ++finger)
        Input::EndTouch(int(finger));
    co_await NextFrame{};
    co_await Pause(kRest);
}

Routine Press(Vec2 at, float seconds)
{
    return Touch({{at, at}}, seconds);
}

void LeavePicture(const Step& step)
{
    if (const std::string error = step.m_Picture ? Picture::OfScreen().Save(*step.m_Picture) : ""; !error.empty())
        Log::Error("The finger could leave no picture: " + error);
}

Routine LeaveRecords(std::string path)
{
    // The switch gets back its earlier value after one frame, so a log that was on before stays
    // on.
    const bool wasOn = std::exchange(RenderLog::s_On, true);
    RenderLog::Take();
    co_await NextFrame{};
    RenderLog::s_On = wasOn;
    if (std::string error; !Files::WriteAtomic(path, RenderLog::Dump(), &error))
        Log::Error("The finger could leave no records: " + error);
}

// Shared by the whole program and set back when the engine stops, so that a later start in the
// same process begins anew.
bool s_IsDone = false, s_HasGivenUp = false;

class Player {
public:
    explicit Player(std::vector<Step> steps) : m_Steps(std::move(steps)), m_Playing(PlayAll()) {}

    void RunFrame()
    {
        if (!m_Playing.Finished() && !s_HasGivenUp)
            m_Playing.Advance();
    }
    // m_WaitsFor stays filled after giving up, but that has its own error entry, hence the second
    // test.
    void TellWhatWaits() const
    {
        if (!m_WaitsFor.empty() && !s_HasGivenUp)
            Log::Warning("The finger still waited for " + m_WaitsFor);
    }

private:
    Routine PlayAll()
    {
        for (const Step& step : m_Steps) {
            // "at" is an earliest time: with 9, a step whose turn comes at second 4 waits 5 s, and
            // one whose turn comes at second 12 starts at once.
            while (step.m_Whenever.IsNone() && Time::SinceStart() < step.m_At)
                co_await Meanwhile();
            if (step.m_Whenever.IsNone())
                co_await Play(step);
        }
        s_IsDone = true;
        // The routine never ends, so steps out of turn go on after the last step in order.
        for (;;)
            co_await Meanwhile();
    }

    Routine Play(Step step)
    {
        Vec2 at(0), to(0);
        std::vector<Stroke> strokes;
        // FaultOf lets through one act a step, so at most one of these places is given. "to" is
        // not among them because a drag aims at it later.
        for (const Value* place : {&step.m_Tap, &step.m_Hold, &step.m_Drag, &step.m_Pinch, &step.m_Wait})
            if (!place->IsNone())
                co_await Aim(*place, step, &at);
        LeavePicture(step);

        if (!step.m_Tap.IsNone()) {
            co_await Press(at, step.m_Seconds.value_or(0));
        } else if (!step.m_Hold.IsNone()) {
            co_await Press(at, step.m_Seconds.value_or(kHold));
        } else if (!step.m_Drag.IsNone()) {
            if (!step.m_By)
                co_await Aim(step.m_To, step, &to);
            strokes = {{at, step.m_By ? at + *step.m_By : to}};
            co_await Touch(strokes, step.m_Seconds.value_or(kStroke));
        } else if (!step.m_Pinch.IsNone()) {
            // Half of each width lies on either side of the aim: [100, 300] around x = 500 moves
            // the fingers from 450 to 350 and from 550 to 650.
            const Vec2 first(step.m_Widths->x / 2, 0), last(step.m_Widths->y / 2, 0);
            strokes = {{at - first, at - last}, {at + first, at + last}};
            co_await Touch(strokes, step.m_Seconds.value_or(kStroke));
        } else if (step.m_Type) {
            co_await TypeText(step);
        } else if (step.m_Records) {
            co_await LeaveRecords(*step.m_Records);
        } else {
            // A "wait" comes here too, after its aim, and adds no time unless "seconds" is given.
            // Meanwhile, not Pause, lets the taps out of turn go on; during a touch they must not
            // come, as they use finger 0 as well.
            for (const double end = Time::SinceStart() + step.m_Seconds.value_or(0); Time::SinceStart() < end;)
                co_await Meanwhile();
        }
    }

    Routine Aim(Value place, Step step, Vec2* at)
    {
        // WaitFor ends only after Find has given a point for this place, so the result is read
        // unchecked.
        co_await WaitFor(place, step);
        *at = *FingerAim::Find(place);
    }

    Routine TypeText(Step step)
    {
        const Value field;
        co_await WaitFor(field, step);
        try {
            CallByName(*SelectedField(), "Type", {*step.m_Type});
        } catch (...) {
            Log::CurrentException("typing into a field");
        }
        co_await NextFrame{};
    }

    Routine WaitFor(Value place, Step step) // none: a selected field
    {
        const auto isThere = [&] {
            return place.IsNone() ? SelectedField() != nullptr : FingerAim::Find(place).has_value();
        };
        m_WaitsFor = place.IsNone() ? "a selected field" : Json::Write(place);
        m_WaitsSince = Time::SinceStart();
        while (!isThere()) {
            // Meanwhile moves m_WaitsSince forward after a tap out of turn. With a patience of 15
            // s, a wait begun at second 10 and such a tap ending at 20 lead to giving up at 35
            // instead of 25.
            if (Time::SinceStart() - m_WaitsSince < step.m_Within.value_or(kPatience)) {
                co_await Meanwhile();
            } else {
                GiveUp(place, step);
                // RunFrame does not advance the routine while s_HasGivenUp is set, so it rests
                // here.
                co_await NextFrame{}; // which never comes
            }
        }
        m_WaitsFor.clear();
    }

    // The place is a name or none here, since Find answers a point at once and no wait for one can
    // fail.
    static void GiveUp(const Value& place, const Step& step)
    {
        s_HasGivenUp = true;
        const std::string reason =
            place.IsNone() ? "no field is selected: tap one first" : FingerAim::WhyNot(place.To<std::string>());
        const std::string others = FingerAim::Others();
        Log::Error(Format("The finger gives up at step {0} after {1} s: {2}. ", step.m_Number,
                          NumberText(step.m_Within.value_or(kPatience)), reason) +
                   (others.empty() ? "Nothing else answers to a finger now." : "It could hit " + others + "."));
    }

    // Lets at least one frame pass.
    Routine Meanwhile()
    {
        for (const Step& step : m_Steps)
            if (!step.m_Whenever.IsNone() && Time::SinceStart() >= step.m_At)
                if (const std::optional<Vec2> at = FingerAim::Find(step.m_Whenever)) {
                    LeavePicture(step);
                    co_await Press(*at, 0);
                    m_WaitsSince = Time::SinceStart();
                }
        co_await NextFrame{};
    }

    // m_Playing comes last: PlayAll reaches the other members through `this`, so they must exist
    // before it and be destroyed after it.
    const std::vector<Step> m_Steps;
    std::string m_WaitsFor;
    double m_WaitsSince = 0; // or since its last tap out of turn, which moves things on
    Routine m_Playing;
};

} // namespace

std::string Finger::Start(const Value& steps)
{
    if (steps.IsNone())
        return "";
    if (!steps.As<List>())
        return "\"finger\" must be a list of steps";
    DescribeStep();
    std::vector<Step> read;
    for (const Value& written : *steps.As<List>()) {
        const auto step = written.As<Map>() ? written.To<std::optional<Step>>() : std::nullopt;
        const auto unknown = UnknownFields(kForm<Step>, written);
        // An unknown field is named first, then a failed conversion, and FaultOf sees the step
        // only if there is one. An empty fault thus means that *step can be read below.
        const std::string fault = !unknown.empty() ? unknown[0] : step ? FaultOf(*step) : "a value does not fit";
        if (!fault.empty())
            return "\"finger\", step " + std::to_string(read.size() + 1) + ": " + fault;
        read.push_back(*step);
        read.back().m_Number = int(read.size());
    }
    // At the end of a frame all stands where the player sees it.
    auto player = std::make_shared<Player>(std::move(read));
    // Both hooks share the player and keep it alive. Nothing was hooked before this point, so a
    // list with a fault plays no step at all.
    Frame::Hook(Frame::AtEnd, [player] { player->RunFrame(); });
    Engine::AtStop([player] {
        // Comes before the reset, as it reads s_HasGivenUp.
        player->TellWhatWaits();
        s_IsDone = s_HasGivenUp = false;
    });
    return "";
}

bool Finger::IsDone()
{
    return s_IsDone;
}

bool Finger::HasGivenUp()
{
    return s_HasGivenUp;
}

} // namespace tessel
