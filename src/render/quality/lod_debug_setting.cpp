/*
 * Drives a panel that shows frame rates and lets a tester change the quality level and its
 * settings. OnStart wires the buttons first and, only if the manager has settings, fills and binds
 * the other widgets; OnFrame writes the rates in either case. Edits go straight into the record of
 * the present level. Choosing another level goes through LODManager, after which Refresh copies
 * the record of the new level into the widgets.
 */
#include "src/render/quality/lod_debug_setting.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/device/screen.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "engine/ui/image.h"
#include "src/render/quality/lod_manager.h"

#include <charconv>

using namespace tessel;

namespace {

// Pointers to members let one handler serve all the toggles. A toggle whose object has a name that
// is not listed here changes no setting.
const std::map<std::string, bool LODRenderSetting::*> kSwitches = {
    {"IsActorShowOutline", &LODRenderSetting::IsActorShowOutline},
    {"IsActorShowShadow", &LODRenderSetting::IsActorShowShadow},
    {"IsOpenImageProcess", &LODRenderSetting::IsOpenImageProcess},
    {"IsOpenBloomImageProcess", &LODRenderSetting::IsOpenBloomImageProcess},
    {"IsOpenToneMappingImageProcess", &LODRenderSetting::IsOpenToneMappingImageProcess},
    {"IsOpenDistortionImageProcess", &LODRenderSetting::IsOpenDistortionImageProcess},
    {"IsOpenHDR", &LODRenderSetting::IsOpenHDR},
    {"IsOpenFog", &LODRenderSetting::IsOpenFog},
};

// A template, because maxResolutionInput is an InputField while the other widgets are Texts.
template <class Widget>
void Show(const Ref<Widget>& widget, const std::string& text)
{
    if (widget)
        widget->SetText(ToUtf16(text));
}

void Paint(Button& button, Color color)
{
    // A button that tints its image by its state would paint over it at the next touch.
    ColorBlock colors = button.GetColors();
    colors.m_Normal = colors.m_Highlighted = color;
    button.SetColors(colors);
    if (Image* image = button.GetOwner()->Get<Image>())
        image->SetTint(color);
}

} // namespace

void LODDebugSetting::OnStart()
{
    m_FpsNextPeriod = Time::SinceStart() + fpsMeasurePeriod;
    if (maxRateBtn)
        maxRateBtn->m_OnClick.Add({this, &LODDebugSetting::OnMaxRate});
    if (lodSettingBtn)
        lodSettingBtn->m_OnClick.Add({this, &LODDebugSetting::OnShowSettings});
    if (avgFpsSampleBtn)
        avgFpsSampleBtn->m_OnClick.Add({this, &LODDebugSetting::OnSampleAverage});

    // The buttons are wired by now, so they work without settings. BindSettings and the lines
    // after it use the manager unchecked, which holds only because of this return.
    if (!setting())
        return Log::Error("LODDebugSetting: there is no lodsetting.asset, so the panel shows frame rates only.");
    BindSettings();
    Show(useTimeText, Format("{0:F2}", LODManager::Instance()->performaceTestTime()));
    ShowScreenSize();
}

// Null both when there is no manager and when it has no usable settings, so one test by the caller
// covers the two cases.
LODSetting* LODDebugSetting::setting()
{
    const LODManager* manager = LODManager::Instance();
    return manager ? manager->setting() : nullptr;
}

void LODDebugSetting::BindSettings()
{
    if (lodLevelDrapdown) {
        lodLevelDrapdown->ClearOptions();
        lodLevelDrapdown->AddOptions({u"0", u"1", u"2"});
        // The value is set before the handler is added, so that filling the list cannot pass for a
        // choice and set the level again.
        lodLevelDrapdown->SetValue(LODManager::Instance()->GetLODLevel());
        lodLevelDrapdown->m_OnChanged.Add({this, &LODDebugSetting::OnLODLevelChanged});
    }
    // The same order as above: Refresh fills the toggles and the input field before their handlers
    // are attached.
    Refresh();
    for (const Ref<Toggle>& toggle : boolSettingUIs)
        if (toggle)
            toggle->m_OnChanged.Add([self = Ref<LODDebugSetting>(this), toggle](bool isOn) {
                if (self)
                    self->OnBoolSettingChanged(toggle.Get(), isOn);
            });
    if (maxResolutionInput)
        maxResolutionInput->m_OnChanged.Add({this, &LODDebugSetting::OnMaxResolutionChanged});
}

void LODDebugSetting::Refresh()
{
    if (!setting())
        return;
    Show(mobileScoreText, Format("{0:F1}", LODManager::Instance()->performanceScore()));
    // The loop runs over a copy, so code reached from SetOn may alter boolSettingUIs. If SetOn
    // calls OnBoolSettingChanged, that only writes back the value just read.
    for (const Ref<Toggle>& toggle : std::vector(boolSettingUIs))
        if (const bool* isOn = SwitchOf(toggle.Get()))
            toggle->SetOn(*isOn);
    Show(maxResolutionInput, std::to_string(setting()->GetCurentSetting().MaxResolution));
    Show(lodPerformanceScoreText, std::to_string(setting()->GetCurentSetting().PerformanceScore));
}

void LODDebugSetting::ShowScreenSize() const
{
    // The default size comes before the bar and the present one after it, as in
    // 2400X1080|1280X576.
    if (const LODManager* manager = LODManager::Instance())
        Show(screenSizeText, Format("{0}X{1}|{2}X{3}", manager->defualtScreenWidth.load(),
                                    manager->defualtScreenHeight.load(), Screen::GetWidth(), Screen::GetHeight()));
}

Routine LODDebugSetting::ShowScreenSizeLater()
{
    // LODManager resizes the screen during the change of level, and the new size may not be
    // readable at once, so the text is written after a second.
    co_await Seconds(1.0f);
    ShowScreenSize();
}

bool* LODDebugSetting::SwitchOf(const Toggle* toggle) const
{
    // A null toggle, absent settings and an unknown name all end at end() and give null. The
    // pointer leads into the present level's record, so use it at once and do not keep it across a
    // change of level.
    const auto found = toggle && setting() ? kSwitches.find(toggle->GetOwner()->GetName()) : kSwitches.end();
    return found == kSwitches.end() ? nullptr : &(setting()->GetCurentSetting().*found->second);
}

void LODDebugSetting::OnLODLevelChanged(int level)
{
    // The level goes first, because Refresh reads the record of whichever level is current.
    LODManager::Instance()->SetLODLevel(level);
    Refresh();
    StartRoutine(ShowScreenSizeLater());
}

void LODDebugSetting::OnBoolSettingChanged(const Toggle* toggle, bool isOn)
{
    if (bool* value = SwitchOf(toggle))
        *value = isOn;
}

void LODDebugSetting::OnMaxResolutionChanged(std::string text)
{
    if (!text.empty() && setting()) {
        int32_t width = 0;
        // The whole text must be a number that fits: "1280" is taken, while "1280p" stops short of
        // the end and "99999999999" is out of range, and both leave the old cap. Zero or less is
        // stored too, and LODManager::SetResolution then applies no cap.
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), width);
        if (error != std::errc() || end != text.data() + text.size())
            return;
        setting()->GetCurentSetting().MaxResolution = width;
    }
    Log::Write(LogKind::Message, std::move(text));
}

void LODDebugSetting::OnMaxRate()
{
    Time::SetTargetRate(60);
    if (maxRateBtn)
        Paint(*maxRateBtn, {1, 1, 0, 1});
}

void LODDebugSetting::OnShowSettings()
{
    if (lodSettingPlane)
        lodSettingPlane->SetActive(!lodSettingPlane->GetActive());
}

void LODDebugSetting::OnSampleAverage()
{
    // Each click starts the clock and the count afresh. After a click that stops the sample, the
    // last result stays on the panel, since OnFrame no longer writes it.
    m_AvgFpsRunSample = !m_AvgFpsRunSample;
    m_BeginSampleTime = Time::SinceStart();
    m_AvgFrameCount = 0;
    if (avgFpsSampleBtn)
        Paint(*avgFpsSampleBtn, m_AvgFpsRunSample ? Color{0, 1, 0, 1} : Color::White());
}

void LODDebugSetting::OnFrame()
{
    const double now = Time::SinceStart();
    ++m_FpsAccumulator;
    if (now > m_FpsNextPeriod) {
        // The exchange clears the count for the next period. 30 frames in a period of 0.5 s show
        // as 60.00.
        Show(fpsText, Format("{0:F2}", static_cast<float>(std::exchange(m_FpsAccumulator, 0)) / fpsMeasurePeriod));
        // The deadline moves on from the last one and not from `now`, so that small delays do not
        // add up.
        m_FpsNextPeriod += fpsMeasurePeriod;
    }
    // The frame of the click may have taken no time yet.
    if (const double span = now - m_BeginSampleTime; m_AvgFpsRunSample && span > 0) {
        // The count rises only here, so a frame with no span yet is not counted. 120 frames over 2
        // s show as 60.0.
        Show(avgFpsText, Format("{0:F1}", static_cast<double>(++m_AvgFrameCount) / span));
        Show(avgFpsUseTimeText, Format("{0:F1}", span));
    }
}

void DescribeLODDebugSetting()
{
    using P = LODDebugSetting;
    Describe<P, Component>("LODDebugSetting")
        .Data("lodLevelDrapdown", &P::lodLevelDrapdown)
        .Data("boolSettingUIs", &P::boolSettingUIs)
        .Data("mobileScoreText", &P::mobileScoreText)
        .Data("maxResolutionInput", &P::maxResolutionInput)
        .Data("lodPerformanceScoreText", &P::lodPerformanceScoreText)
        .Data("useTimeText", &P::useTimeText)
        .Data("fpsText", &P::fpsText)
        .Data("maxRateBtn", &P::maxRateBtn)
        .Data("lodSettingBtn", &P::lodSettingBtn)
        .Data("lodSettingPlane", &P::lodSettingPlane)
        .Data("screenSizeText", &P::screenSizeText)
        .Data("avgFpsText", &P::avgFpsText)
        .Data("avgFpsUseTimeText", &P::avgFpsUseTimeText)
        .Data("avgFpsSampleBtn", &P::avgFpsSampleBtn);
}
