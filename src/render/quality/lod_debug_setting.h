// The developers' panel for trying quality levels on a phone (LODDebugPanel.prefab). The level is stored; all other
// changes last for this run. A widget that the template leaves out is not missed.
#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/dropdown.h"
#include "engine/ui/widgets/input_field.h"
#include "engine/ui/widgets/toggle.h"

class LODSetting;

class LODDebugSetting : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;

    tessel::Ref<tessel::Dropdown> lodLevelDrapdown;
    std::vector<tessel::Ref<tessel::Toggle>> boolSettingUIs; // the name of each one's object says which switch it is
    tessel::Ref<tessel::InputField> maxResolutionInput;      // counts from the next change of level
    tessel::Ref<tessel::Text> mobileScoreText, lodPerformanceScoreText, useTimeText, screenSizeText;
    tessel::Ref<tessel::Text> fpsText, avgFpsText, avgFpsUseTimeText;
    tessel::Ref<tessel::Button> maxRateBtn, lodSettingBtn, avgFpsSampleBtn;
    tessel::Ref<tessel::SceneObject> lodSettingPlane;

private:
    static constexpr float fpsMeasurePeriod = 0.5f;

    static LODSetting* setting(); // another one after App.DisposeAll
    void BindSettings();
    void Refresh();
    void ShowScreenSize() const;
    tessel::Routine ShowScreenSizeLater();
    bool* SwitchOf(const tessel::Toggle* toggle) const; // of the present level; none for another name

    void OnLODLevelChanged(int level);
    void OnBoolSettingChanged(const tessel::Toggle* toggle, bool isOn);
    void OnMaxResolutionChanged(std::string text);
    void OnMaxRate();
    void OnShowSettings();
    void OnSampleAverage();

    int32_t m_FpsAccumulator = 0;
    double m_FpsNextPeriod = 0;
    bool m_AvgFpsRunSample = false;
    double m_BeginSampleTime = 0;
    int64_t m_AvgFrameCount = 0;
};

void DescribeLODDebugSetting();
