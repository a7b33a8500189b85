// Plays all sound that lives in cue sheets: music, UI and in-game sounds, voices. AudioManager makes it at boot.
//
// `acb` is the name of a sheet ("Sounds_ui_2juwai.acb"), `cue` a name in it. Plays answer a playing id, or -1.
#pragma once
#include "engine/audio/media.h"
#include "src/audio/audio_volumes.h"
#include "src/audio/cues/acb_resource_class.h"
#include "src/audio/cues/simple_cue_player.h"
#include "src/audio/player_pool.h"

#include <array>
#include <set>

namespace tessel {
class AudioClip;
}

struct SAcbCue {
    std::string m_strAcb, m_strCue;
    int32_t m_nAudioId = 0; // the caller's own
};

class MiddlewareAudioManager : public tessel::MediaDriver, public AudioVolumes {
public:
    static MiddlewareAudioManager* Instance(); // none, with a warning, until one has woken
    static bool IsInitialized() { return s_bInitialize; }
    static std::string C_ENCRYPT_KEY(); // the setting "SoundEncryptKey", unless replaced; never to be logged
    static void SetC_ENCRYPT_KEY(const std::string& key) { s_ReplacedKey = key; }
    static void ResetStatics(); // for the engine's stop

    // The first call starts the music, a later one only changes the project and the click sound.
    void Initialize(const std::string& strDefaultAcf, const std::string& strDefaultCommonAcb,
                    const std::string& strDefaultBtnCue, const std::string& strDefaultBGMAcb,
                    const std::string& DefaultBGMCue, int32_t nBGMAudioID);
    int32_t UpdateSecTick() const { return m_nUpdateSecTick; }

    // Music: cues/middleware_music.cpp. Fades are in seconds.
    void PlayBGM(int32_t nBGMId, const std::string& strAcb, const std::string& strCue, float fadeTime = 1);
    void StopBGM(float fadeTime = 1);
    void PauseBGM(), UnpauseBGM();
    void SetBGMControlValue(const std::string& name, float value);
    bool BGMPlayerIsPlaying() const { return m_pBGMPlayer && m_pBGMPlayer->IsPlaying(); }
    int32_t GetBGMAudioId() const { return m_pBGMInfo.m_nAudioId; }
    int64_t GetPlayingBGMTimeSyncedWithAudio() const; // ms; -1 without music
    int64_t GetPlayingBGMTotalTimeMs() const;

    // Sounds: cues/middleware_sounds.cpp.
    int32_t RequestUICueSheetSync(const std::string& acb); // 0, or -1
    void RequestUICueSheetAsync(const std::string& acb);
    void SetAutoReleaseUICueSheet(const std::string& acb);
    void PlayUIAcbCueAutoRelease(const std::string& acb, const std::string& cue); // loads the sheet; cannot be stopped
    void PlayUIAcbCueDontRelease(const std::string& acb, const std::string& cue); // the same
    int32_t PlayUICue(const std::string& acb, const std::string& cue, bool isLoop = false, float scaler = 1);
    bool StopUICue(int32_t playingId);
    bool StopUIPlayer(int32_t playingId) { return StopUICue(playingId); }

    void RequestInnerGameSoundSync(const std::vector<std::string>& acbs, int32_t perFrameLoadCount = 0);
    void RequestInnerGameSoundASync(const std::string& acb);
    int32_t PlayInnerCue(const std::string& acb, const std::string& cue, bool isLoop = false, float scaler = 1);
    bool StopInnerGameSfx(int32_t playingId); // frees the player; a sound that has an end rings out
    bool StopInnerSfxCue(int32_t playingId, const std::string& cue);
    void StopAllInnerGameSound(), PauseAllInnerGameSfx(), UnpauseAllSfx();
    float InnerGameSoundPlaySpeed() const { return mInnerGameSoundPlaySpeed; }
    void SetInnerGameSoundPlaySpeed(float speed);
    void ClearInnerGameAudio(); // in-game sounds and voices, and their sheets

    // Voices: cues/middleware_voices.cpp.
    void RequestUIVoice(const std::string& acb, bool bAutoRelease = false);
    void ReleaseUIVoice(const std::string& acb, bool bForceRelease = false);
    int32_t PlayUIVoiceCue(const std::string& acb, const std::string& cue, bool bAutoRelease = false);
    int32_t PlayRandomUIVoiceCue(const std::string& acb);
    void RequestInnerGameVoice(const std::string& acb);
    int32_t PlayCueInnerVoice(const std::string& acb, const std::string& cue, bool isLoop = false, float scaler = 1);
    void StopVoice(int32_t playingId, float fadeOutTime = 0); // in ms
    void StopAllVoice();
    bool CheckUIVoicePlaying(int32_t playingId) const { return m_VoicePlayers.Find(playingId) != nullptr; }
    float GetPlayingVoiceSecLength(int32_t playingId) const; // whole seconds, or -1; so are the next two
    float GetVoiceSecLength(const std::string& acb, const std::string& cue) const;
    float GetVoiceSecLengthSyncReq(const std::string& acb, const std::string& cue);

    std::array<const AcbResourceClass*, 5> Caches() const; // to look at; that of the music first

    void OnCreate() override;
    void OnDestroy() override { InternalFinalize(); }
    void InternalUpdate() override;
    void InternalLateUpdate() override;
    virtual void InternalInitialize();
    virtual void InternalFinalize();

    bool mInited = false;
    bool AutoCreateSoundPlayer = false, AutoCreateVoicePlayer = false; // an empty pool grows; never for UI voices

private:
    using Pool = PlayerPool<SimpleCuePlayer>;
    using Sheet = SimpleCuePlayer::Sheet;

    // Seconds between the checks of a cache, and the age from which it lets go of a sheet.
    static constexpr int32_t BGM_ACB_AUTO_RELEASE_DELTA_SEC = 1, BGM_ACB_LOAD_CAN_RELEASE_SEC = 3;
    static constexpr int32_t SOUND_ACB_AUTO_RELEASE_DELTA_SEC = 1, SOUND_ACB_LOAD_CAN_RELEASE_SEC = 5;
    static constexpr int32_t VOICE_ACB_AUTO_RELEASE_DELTA_SEC = 1, VOICE_ACB_LOAD_CAN_RELEASE_SEC = 5;

    static void RegisterProject(const std::string& path);
    static bool CheckCue(const Sheet& sheet, const std::string& acb, const std::string& cue,
                         const char* caller = ""); // false with an error line
    static int32_t NextId(int32_t& counter);
    void Apply(Change change) override;
    void ApplyOneShotVolume();

    void InitializeAndPlayBGM(const std::string& acb, const std::string& cue, int32_t id);
    void LoadDefaultBGMCue(const std::string& acb, const std::string& cue, int32_t id);
    tessel::Routine BeginPlayBGM(std::string acb, std::string cue, float fadeTime);
    void LateUpdateBGMPlayer();

    void MakePlayers();
    void LoadDefaultButtonSoundCue(const std::string& acb, const std::string& cue);
    void DisposeDefaultSound();
    bool IsDefaultAcb(const std::string& acb) const { return m_DefaultAcbRes && acb == m_strDefaultAcb; }
    void Button_OnClickAudioCallback(tessel::AudioClip* clip);
    tessel::Routine BeginPlayCue(std::string acb, std::string cue);
    int32_t PlayCueByPlayer(bool bIsInnerPlayer, const std::string& acb, const std::string& cue, bool isLoop,
                            float scaler);
    Sheet FindSoundSheet(bool bIsInnerPlayer, const std::string& acb);
    Pool& SoundPlayers(bool bIsInnerPlayer) { return bIsInnerPlayer ? m_InnerPlayers : m_UIPlayers; }
    void AddSoundPlayer(bool bIsInnerPlayer);
    SimpleCuePlayer* GetFreeSoundSfxPlayer(bool autoCreate, bool bIsInnerPlayer);
    void FreeSoundSfxPlayer(bool bIsInnerPlayer, SimpleCuePlayer& player);
    void PeekActivePlayer(bool bIsInnerPlayer);
    void LateUpdateSoundPlayer();

    SimpleCuePlayer* GetFreeVoiceSfxPlayer(bool autoCreate);
    void FreeVoiceSfxPlayer(SimpleCuePlayer& player);
    int32_t BeginUIVoice(const std::string& acb, const std::string& cue, bool bAutoRelease); // no cue: a random one
    bool StartUIVoice(SimpleCuePlayer& player, const Sheet& sheet, const std::string& acb, const std::string& cue);
    tessel::Routine PlayUIVoiceCueTask(std::string acb, std::string cue, bool bAutoRelease, int32_t playingId);
    void ClearInnerVoice();
    void LateUpdateVoicePlayer();

    inline static tessel::Ref<MiddlewareAudioManager> mInstance;
    inline static std::optional<std::string> s_ReplacedKey;
    inline static bool s_bInitialize = false;
    inline static std::string s_strAcfAllPath; // of the registered project

    float m_fUpdateDeltaTime = 0;
    int32_t m_nUpdateSecTick = 0;

    bool m_bStarted = false;                       // by Initialize
    std::unique_ptr<SimpleCuePlayer> m_pBGMPlayer; // from the wake-up on
    AcbResourceClass m_pBGMAcbResClass{BGM_ACB_AUTO_RELEASE_DELTA_SEC, BGM_ACB_LOAD_CAN_RELEASE_SEC};
    SAcbCue m_pBGMInfo;        // last asked for; its sheet is held with one reference
    bool mPlaying = false;     // music is wanted
    bool m_bBGMPaused = false; // also what is still to come
    tessel::Turns m_BGMLoads;

    tessel::CuePlayer m_pOneShotPlayer;
    bool m_bPlayerNeedToUpAll = false;
    ResRequestPtr m_DefaultAcbRes; // the default UI sheet lies outside the caches
    std::string m_strDefaultAcb, m_strDefaultCue;
    AcbResourceClass pUISoundAcbResClass{SOUND_ACB_AUTO_RELEASE_DELTA_SEC, SOUND_ACB_LOAD_CAN_RELEASE_SEC};
    AcbResourceClass pInnerSoundAcbResClass{AcbResourceClass::kNever, AcbResourceClass::kNever};
    Pool m_UIPlayers, m_InnerPlayers;
    std::vector<SimpleCuePlayer*> m_PlayerToPause;
    int32_t mLastUsedSoundSfxPlayerIdx = 0;
    float mInnerGameSoundPlaySpeed = 1.2f;

    AcbResourceClass m_pUIVoiceAcbResClass{VOICE_ACB_AUTO_RELEASE_DELTA_SEC, VOICE_ACB_LOAD_CAN_RELEASE_SEC};
    AcbResourceClass m_pInnerVoiceAcbResClass{AcbResourceClass::kNever, AcbResourceClass::kNever};
    Pool m_VoicePlayers;
    std::set<int32_t> m_InnerActiveVoicePlayerIdSet;
    int32_t mLastUsedVoiceSfxPlayerIdx = 1;

    OwnedTasks m_Tasks;
};

void DescribeMiddlewareAudioManager();
