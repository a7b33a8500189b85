/*
 * Draws overlays with frame rates, memory figures, shader sliders and a search for renderers
 * without materials, and lets a key switch the script profiler. The counters count in OnFrame and
 * renew their figure once a period has passed; OnGui, or a Text component, just shows the latest
 * result. FPSTool also works the other way: its sliders change fields in OnGui, and OnFrame hands
 * them to the shaders. DescribeDebugOverlays registers the components by name.
 */
#include "src/boot/debug_overlays.h"

#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/device/input.h"
#include "engine/device/screen.h"
#include "engine/render/renderer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "src/boot/app.h"
#include "src/luahost/script_manager.h"

using tessel::Color, tessel::DebugGui, tessel::Format, tessel::Screen, tessel::Time;

namespace {
constexpr Color kRed{1, 0, 0, 1}, kYellow{1, 1, 0, 1}, kGreen{0, 1, 0, 1};
} // namespace

// The lines are 50 high and sit on the lower edge. The height is read once, so the screen must be
// known by now, and a later change of size does not move them.
ShowFPS::ShowFPS() : m_Top(float(Screen::GetHeight()) - 50) {}

void ShowFPS::OnFrame()
{
    ++frames;
    const double now = Time::SinceStart();
    if (now <= lastFrameTime + frequency)
        return;
    // Divides by the time that really passed and not by `frequency`, since a period ends with the
    // first frame after it: 33 frames in 0.55 s are 60.
    const double fps = frames / (now - lastFrameTime);
    // 29 and more is green, above 20 yellow, and exactly 20 already red.
    color = fps >= 29 ? kGreen : fps > 20 ? kYellow : kRed;
    frames = 0;
    lastFrameTime = now;
    m_Lines[0] = Format("FPS: {0:F1}", fps);
    // Checked just when the rate is renewed, so the memory lines are never renewed more often than
    // the rate, however small memFrequency is.
    if (now > lastMemFrameTime + memFrequency) {
        lastMemFrameTime = now;
        ReadMemory();
    }
}

void ShowFPS::ReadMemory()
{
    const std::pair<const char*, float> figures[] = {{"Lua: ", App::LuaMem()},
                                                     {"Heap: ", App::CMem()},
                                                     {"Heap: ", App::CReservedMem()},
                                                     {"total: ", App::CReservedMem()},
                                                     {"process: ", App::ProcessMem()}};
    std::string* line = m_Lines;
    for (auto& [label, kib] : figures)
        *++line = label + Format("{0:#0.0}MB", kib / 1024);
}

void ShowFPS::OnGui()
{
    constexpr int kLowerLeft = 6;
    // The text size follows the width of the screen: 1920 with a ratio of 64 gives 30. A ratio of
    // 0 gives size 0 and avoids the division.
    const tessel::DebugStyle style{screenRatio ? Screen::GetWidth() / screenRatio : 0,
                                   updateColor ? color : Color::White(), kLowerLeft};
    constexpr float lefts[] = {60, 280, 500, 720, 940, 1210};
    for (int i = 0; i < 6; ++i)
        DebugGui::Label({lefts[i], m_Top, i == 0 ? 200.0f : 250.0f, 50}, m_Lines[i], style);
    if (DebugGui::Button({1430, m_Top, 250, 50}, "性能分析", style)) // performance
        ScriptManager::Instance()->OnMonitor();
}

void FPSTool::OnStart()
{
    m_Begin = tessel::Clock::Nanoseconds();
}

// Keeps the times, in milliseconds, of the frames of the last second, so the rate follows a
// sliding window and is new in each frame.
void FPSTool::OnFrame()
{
    constexpr double kWindow = 1000;
    const double now = double(tessel::Clock::Nanoseconds() - m_Begin) * 1e-6;
    frameTimes.push_back(now);
    // Ends at the latest at the entry just added, whose distance is 0, so the queue is never empty
    // here.
    while (now - frameTimes.front() > kWindow)
        frameTimes.pop_front();
    const double span = now - frameTimes.front();
    // The first frame has no span yet and shows 0.
    fps = span > 0 ? float(double(frameTimes.size()) / span * 1000) : 0;
    // Sent in each frame, so a moved slider takes effect with the next one.
    tessel::Shader::SetGlobal("_GlobalWidth", outlineWidth);
    tessel::Shader::SetGlobal("_GlobalFovMask", farDis);
    tessel::Shader::SetGlobal("_GlobalRangeTest", nearDis);
}

void FPSTool::OnGui()
{
    const tessel::DebugStyle style{40, kRed};
    const float left = float(Screen::GetWidth()) * 0.5f;
    DebugGui::Label({left, 0, 200, 50}, Format("fps: {0:N1}\t time: {1:N1}ms", fps, fps > 0 ? 1000 / fps : 0), style);
    // Draws one slider from 0 to `most` and writes its position back into the field through the
    // reference.
    auto tune = [&](float top, const char* label, float& value, float most) {
        value = DebugGui::Slider({left, top, 200, 50}, value, 0, most);
        DebugGui::Label({left + 300, top, 200, 50}, label + Format("{0}", value), style);
    };
    tune(50, "描边宽度：", outlineWidth, 0.1f); // width of outlines
    tune(100, "RangeTest：", nearDis, 100);
    tune(150, "FovMask：", farDis, 1);
}

// One twenty-fifth of the screen's height, used both as text size and as height of the label: 1080
// gives 43.
void FPSDisplay::OnStart()
{
    m_Size = Screen::GetHeight() / 25;
}

// Uses unscaled time, so slowing or pausing the game does not distort the rate.
void FPSDisplay::OnFrame()
{
    constexpr double interval_ = 1;
    ++frameCount_;
    const double passed = Time::UnscaledNow() - lastTime_;
    if (passed <= interval_)
        return;
    fps_ = float(frameCount_ / passed);
    lastTime_ = Time::UnscaledNow();
    frameCount_ = 0;
}

void FPSDisplay::OnGui()
{
    DebugGui::Label({50, 0, float(Screen::GetWidth()), float(m_Size)}, Format("{0:F2}", fps_), {m_Size, kRed});
}

constexpr double fpsMeasurePeriod = 0.5; // seconds

// The Text component on the same object is optional; without it the frames are counted but shown
// nowhere.
void TesselFPSCounter::OnStart()
{
    m_FpsNextPeriod = Time::SinceStart() + fpsMeasurePeriod;
    m_Text = GetOwner()->Get<tessel::Text>();
}

void TesselFPSCounter::OnFrame()
{
    ++m_FpsAccumulator;
    if (Time::SinceStart() <= m_FpsNextPeriod)
        return;
    // Divides by the nominal period, so 30 frames count as 60 FPS; fractions are cut off.
    const int fps = int(m_FpsAccumulator / fpsMeasurePeriod);
    m_FpsAccumulator = 0;
    // Moves on by a fixed step and not from the present time, so periods keep their rhythm though
    // each ends a little late.
    m_FpsNextPeriod += fpsMeasurePeriod;
    if (m_Text)
        m_Text->SetText(tessel::ToUtf16(Format("{0} FPS", fps)));
}

// Space is ignored while there is no script caller. Otherwise mProfiler would flip without a
// profiler being started and then say the opposite of the truth.
void TakeProfiler::OnFrame()
{
    CallLuaWrapper* scripts = ScriptManager::HasInstance() ? ScriptManager::Instance()->GetCallLua() : nullptr;
    if (!scripts || !tessel::Input::KeyDown(tessel::Key::Space))
        return;
    mProfiler = !mProfiler;
    LogWrapper::LogDebug(mProfiler ? "StartLuaProfiler" : "StopLuaProfiler");
    mProfiler ? scripts->StartLuaProfiler() : scripts->StopLuaProfiler();
}

// The search runs just in the call in which the button reports a press, as it walks through all
// scene objects.
void RefrenceChecker::OnGui()
{
    if (!DebugGui::Button({500, 100, 200, 100}, "CheckMatMiss"))
        return;
    for (tessel::SceneObject* object : tessel::Scenes::All()) {
        auto check = [&](const tessel::Renderer* renderer, const char* kind) {
            // An object without this kind of renderer is passed over. Just an empty list counts as
            // a miss.
            if (!renderer || !renderer->GetSharedMaterials().empty())
                return;
            std::string path = object->GetName();
            // Climbs to the root and puts each parent in front, giving a path such as
            // "Ship/Wing/Flap".
            for (auto* at = object->GetTransform()->GetParent(); at; at = at->GetParent())
                path = at->GetOwner()->GetName() + "/" + path;
            LogWrapper::LogDebug("scene objects ", path, kind);
        };
        check(object->Get<tessel::MeshRenderer>(), " MeshRenderer material is null");
        check(object->Get<tessel::SkinnedRenderer>(), " SkinnedMeshRenderer material is null");
    }
}

// Data can set four fields of ShowFPS; the other overlays are registered by name alone and keep
// the values from their code.
void DescribeDebugOverlays()
{
    using tessel::Component, tessel::Describe;
    Describe<ShowFPS, Component>("ShowFPS")
        .Data("updateColor", &ShowFPS::updateColor)
        .Data("frequency", &ShowFPS::frequency)
        .Data("memFrequency", &ShowFPS::memFrequency)
        .Data("screenRatio", &ShowFPS::screenRatio);
    Describe<FPSTool, Component>("FPSTool");
    Describe<FPSDisplay, Component>("FPSDisplay");
    Describe<TesselFPSCounter, Component>("TesselFPSCounter");
    Describe<TakeProfiler, Component>("TakeProfiler");
    Describe<RefrenceChecker, Component>("RefrenceChecker");
}
