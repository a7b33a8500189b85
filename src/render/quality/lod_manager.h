// Picks the quality level once for an installation, and applies it at every start: to the engine, to the size of the
// screen, to the shadows and to every controller.
#pragma once
#include "src/base/lifetime/msingleton.h"
#include "src/render/quality/lod_setting.h"

#include <atomic>

class LODController;
class ResRequest;

class LODManager : public MSingleton<LODManager> {
public:
    static constexpr const char* RUN_PERFORMANCE = "RUN_PERFORMANCE_KEY";
    static constexpr const char* FIX_SAFEAREA_ANDROID_KEY = "FixSafeareaAndroidKey";

    void SetGraphicLevel();      // measures the device unless that was done, applies the level, and tells the SDK
    void SetLODLevel(int level); // for one outside 0…2 the stored one is applied again
    int GetLODLevel() const;     // 0 without the asset
    void SetResolution();        // scripts and panels hear of it in the next frame

    // Regist and UnRegist do not make the manager.
    static void Regist(LODController* controller);
    static void UnRegist(LODController* controller);

    LODSetting* setting() const; // none when the asset is missing or has no levels
    float performanceScore() const { return m_PerformanceScore; }
    float performaceTestTime() const { return m_TestSeconds; } // 0 unless the device was measured in this run

    // On a thread of the platform, which holds AndroidPlatformHelper::mResolutionChangeLock.
    static void OnDefaultScreen(int32_t w, int32_t h);
    std::atomic<int32_t> defualtScreenWidth = 0, defualtScreenHeight = 0; // the display's own size
    std::atomic<bool> ResolutionChanged = false;                          // written last, cleared first

    void OnCreate() override;
    void OnFrame() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    static bool isNeedRunMobilePerformance();
    int GetLODLevelFromHardware();
    static void OnCheckScreenLayout();
    void SegGlobalLODState();
    tessel::Routine ResolutionChangeTask();
    void TellOfScreen(); // the scripts, then the panels
    void ScreenSizeChanged();

    std::shared_ptr<ResRequest> m_SettingAsset; // none unless it was good at the start
    std::vector<tessel::Ref<LODController>> m_LODControllers;
    float m_PerformanceScore = 0, m_TestSeconds = 0;
    std::string m_ScoreString;
    tessel::Vec2 m_ScreenSize{0};
    tessel::Rect m_SafeArea;
    tessel::Script m_ScreenSizeChangedFunc;
};

void DescribeLODManager();
