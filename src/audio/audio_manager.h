// The sound of the boot scene. It brings up MiddlewareAudioManager with the login's music and click, and beside that
// plays audio clips on the engine's own sources: music, UI sounds, and a pool each for sounds and voices.
//
// Clips are asked for by resource name. Plays answer a playing id, or -1; sounds and voices count theirs apart.
#pragma once
#include "engine/core/turn.h"
#include "src/audio/audio_common.h"
#include "src/audio/audio_volumes.h"
#include "src/audio/clips/clip_table.h"
#include "src/audio/clips/sfx_pool.h"
#include "src/audio/clips/sound_limiters.h"

class AudioManager : public tessel::Component, public AudioVolumes {
public:
    static constexpr const char *m_strDefaultAcfName = "Nalvora.acf", *m_strDefaultBGMAcb = "M_juwai_denglu.acb",
                                *m_strDefaultBGMAwb = "M_juwai_denglu.awb", *m_strDefaultBGMCue = "M_juwai_denglu",
                                *m_strDefaultUIAcb = "Sounds_ui_2juwai.acb", *m_strDefaultUICue = "ui_common_01";
    static constexpr int32_t m_nDefaultBGMId = 1;

    static AudioManager* Instance(); // none, with an error entry, when the scene has none
    static bool HasInstance() { return bool(mInstance); }

    void InitMiddlewareHandlerComponent();
    void InitMiddlewareAudioManager();
    bool InitLoginInfoEnd() const { return mInitLoginInfo; }
    void StopMiddlewareBGM();        // of the login, for its opening movie; also before the middleware is up
    void PlayMiddlewareDefaultBGM(); // only after a stop
    bool IsStopPlayMiddlewareBgm() const { return m_bIsStopMiddlewareBgm; }

    tessel::AudioGroup* GetMixerGroup(const std::string& path); // the first that matches; may be none

    // Takes over the click sound, and starts the music. Either name may be empty.
    void Initialize(const std::string& defaultButtonSoundName, const std::string& defaultBGMName);

    // Music: clips/audio_manager_music.cpp. Fades are in seconds.
    void PlayBGM(const std::string& name, float fadeTime = 1);
    void StopBGM(float fadeTime = 0);
    void PauseBGM(), UnpauseBGM();
    void SetBGMMixerGroup(const std::string& mixerGroupName);
    const std::string& BgmResName() const { return mBgmResName; }

    // Sounds: clips/audio_manager_sounds.cpp.
    void RequestUISound(const std::string& res);
    void RequestUISoundSync(const std::string& res);
    void ReleaseUISound(const std::string& res);
    void PlayUISoundAutoRelease(const std::string& res);
    int32_t PlayUISound(const std::string& res, bool loop = false);
    void StopUISound(int32_t playingID) { StopInnerGameSfx(playingID); }

    void RequestInnerGameSound(const std::string& soundRes);
    int32_t PlayInnerGameSfx(const std::string& soundName, bool isLoop = false, float scaler = 1,
                             const std::string& mixPath = "");
    int32_t PlayInnerGamePrioritySfx(const std::string& soundName, EAudioCategory category, int32_t priority,
                                     bool isLoop = false, float scaler = 1, const std::string& mixPath = "");
    bool StopInnerGameSfx(int32_t playingId);
    void StopAllInnerGameSfx() { StopRestInnerGameSfx(kNoPlay); }
    void StopRestInnerGameSfx(int32_t sfx); // all but this one
    void PauseAllInnerGameSfx() { m_Sounds.PauseInGame(); }
    void UnpauseAllSfx() { m_Sounds.UnPause(); }
    bool IsInnerSfxPlaying(int32_t idx) const { return m_Sounds.IsInGamePlaying(idx); }
    bool HasInnerSfxEnded(int32_t idx) const { return m_Sounds.HasInGameEnded(idx); } // a paused one has not
    float InnerGameSoundPlaySpeed() const { return mInnerGameSoundPlaySpeed; }
    void SetInnerGameSoundPlaySpeed(float speed);

    // Voices: clips/audio_manager_voices.cpp.
    void RequestUIVoice(const std::string& res);
    void ReleaseUIVoice(const std::string& res);
    int32_t PlayUIVoice(const std::string& res, bool autoRelease = false);
    int32_t RequestAndPlayUIVoiceAutoRelease(const std::string& res);
    void StopUIVoice(int32_t playingID, float fadeOutTime = 0); // in ms
    void StopAllUIVoice();                                      // the in-game ones too
    bool CheckUIVoicePlaying(int32_t playingID) const { return m_Voices.Find(playingID) != nullptr; }
    float GetPlayingVoiceSecLength(int32_t playingID) const;                                         // seconds, or -1
    float GetVoiceSecLength(const std::string& res) const { return m_UIVoiceClips.Length(res, -1); } // the same

    void RequestInnerGameVoice(const std::string& voiceRes);
    int32_t PlayInnerGameVoice(const std::string& voiceName, bool isLoop = false, float scaler = 1,
                               const std::string& mixPath = "");
    int32_t PlayInnerGamePriorityVoice(const std::string& voiceName, EAudioCategory category, int32_t priority,
                                       bool isLoop = false, float scaler = 1,
                                       const std::string& mixPath = ""); // voices are not limited
    bool StopInnerGameVoice(int32_t playingId);
    void StopAllInnerGameVoice() { StopRestInnerGameVoice(kNoPlay); }
    void StopRestInnerGameVoice(int32_t sfx);
    void PauseAllInnerGameVoice() { m_Voices.PauseInGame(); }
    void UnpauseAllVoice() { m_Voices.UnPause(); }
    bool IsInnerVoicePlaying(int32_t idx) const { return m_Voices.IsInGamePlaying(idx); }

    void ClearInnerGameAudio(); // in-game sounds and voices, and their clips

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

    // From the scene. Each may be none.
    tessel::Ref<tessel::AudioSource> bgmPlayer, uiSfxPlayer;
    tessel::Ref<tessel::SceneObject> SoundPlayerRoot, VoicePlayerRoot;
    bool AutoCreateSoundPlayer = false, AutoCreateVoicePlayer = false;
    float fadeSpeed = 1; // of the music's fade scale, a second

private:
    friend void DescribeAudioManager();
    enum class BgmFadingState { None, FadingOff, FadingIn };
    static constexpr size_t kSoundLimit = 2; // of one name, and in one category

    void Init();
    void StepBringUp();
    void Apply(Change change) override;
    SfxPool::Making MakingUnder(tessel::Ref<tessel::SceneObject>& root, float volume, bool mute);
    static tessel::AudioClip* FindInGameClip(const ClipTable& table, const std::string& name, const char* notLoaded);

    tessel::Routine CrossBgmInernal(std::string name);
    void UpdateBgmFade(float delta);
    void OnFadeOffComplete();
    void PlayNext();
    void ClearBgm();
    void ApplyBgmVolume();

    tessel::Routine LoadDefaultButtonSound(std::string name);
    void Button_OnClickAudioCallback(tessel::AudioClip* clip);
    void PlayUISfx(tessel::AudioClip* clip);
    tessel::Routine PlayUISoundOnce(std::string res);
    tessel::Routine PlayLoadingSound(std::string res, int32_t playingId, bool loop);
    int32_t PlayInnerGameClip(tessel::AudioClip* clip, bool isLoop, float scaler, const std::string& mixPath);
    SimpleSfxPlayer* GetFreeSoundSfxPlayer(bool isInGame);
    void FreeSoundSfxPlayer(SimpleSfxPlayer& toFree);
    void UpdateActiveSoundPlayer(float delta);

    tessel::Routine PlayLoadingVoice(std::string res, int32_t playingId, bool autoRelease);
    SimpleSfxPlayer* GetFreeVoiceSfxPlayer(bool isInGame);
    void FreeVoiceSfxPlayer(SimpleSfxPlayer& toFree, float fadeOutTime = 0);
    void UpdateActiveVoicePlayer(float delta);

    inline static tessel::Ref<AudioManager> mInstance;
    bool mInited = false, mIsInitMiddlewareHandlerComponent = false, mInitLoginInfo = false;
    bool m_bIsStopMiddlewareBgm = false;

    tessel::Ref<tessel::AudioMixer> m_Mixer;
    std::map<std::string, tessel::Ref<tessel::AudioGroup>> cachedAudioMixerGroup;

    bool mPlaying = false;      // music is wanted
    bool m_IsBgmPaused = false; // also what is still to come
    BgmFadingState mFadingState = BgmFadingState::None;
    float mBgmFadeScaler = 1;
    std::string mBgmResName;
    ResRequestPtr mCurBgmRequest, mNextBgmRequest; // on the source, and waiting for its fade-out
    tessel::Turns m_BgmLoads;

    ResRequestPtr mDefaultButtonSoundRes;
    tessel::Turns m_ButtonSoundLoads;
    ClipTable m_UISoundClips{ClipTable::Kind::UISound}, m_InnerSoundClips{ClipTable::Kind::InnerSound};
    SfxPool m_Sounds;
    float mInnerGameSoundPlaySpeed = 1;
    PlayingAudioLimitCtrl mInnerPlayingAudioLimitCtrl{*this, kSoundLimit};
    PlayingAudioLimitByCategoryAndPriority m_InnerAudioByCategoryAndPriorityCtrl{kSoundLimit};

    ClipTable m_UIVoiceClips{ClipTable::Kind::UIVoice}, m_InnerVoiceClips{ClipTable::Kind::InnerVoice};
    SfxPool m_Voices;
    struct FadingVoice {
        SimpleSfxPlayer* m_Player;
        float m_RemainingMs;
    };
    std::vector<FadingVoice> mFadingOutPlayer;

    OwnedTasks m_Tasks;
};

void DescribeAudioManager();
