// Plays material clips on the renderers of an object, one clip on each of ten layers. Values go into property blocks;
// keywords, shaders and render controls into the renderers' own materials. All of it ends with the clip, whatever else
// changes the actor meanwhile. Where layers write the same property, the lowest wins.
#pragma once
#include "engine/render/renderer.h"
#include "src/effects/material/material_animation_clip.h"

enum class ClipRunWrapMode { Defulat = 0, Once = 1, Loop = 2, ClampForever = 4 }; // the first: as the clip says

class MaterialAnimation : public tessel::Component {
public:
    static constexpr int kLayers = 10;
    using Clips = tessel::SharedList<tessel::Ref<MaterialAnimationClip>>;
    class MaterialState; // these two in material_clip_state.h
    class ClipState;
    class ClipPlayer; // in material_clip_player.h

    void AddClips(MaterialAnimationContainer* container);
    void AddClip(MaterialAnimationClip* added, const std::string& newName); // renames the shared asset
    void RemoveClip(MaterialAnimationClip* removed);
    void RemoveClip(const std::string& assetName) { RemoveClip(GetClip(assetName)); }
    MaterialAnimationClip* clip() const { return m_Clip.Get(); } // the default one
    void SetClip(MaterialAnimationClip* value);                  // lists it too
    const Clips& allClips() const { return m_AllClips; }
    void ForceCollectRenders() { m_isForceCollectRenders = true; } // at the next play

    // The layer stops first, also when the answer is false: no such clip or nothing to drive. Each start and stop gives
    // the other layers one more frame's time.
    bool Play();
    bool Play(const std::string& clipName, int layer = 0) { return PlayInternal(clipName, layer); }
    void Stop() { StopLayer(0); }
    void Stop(const std::string& clipName); // the lowest layer that plays it
    void StopLayer(int layer);
    void StopAll();
    void Update(); // one pass from the highest layer down

    bool IsPlaying(const std::string& clipName) const;
    float GetPlayedTime(int layer) const; // seconds, with the delay
    bool isPlaying() const;               // of layer 0, as playedTime
    float playedTime() const { return GetPlayedTime(0); }
    const std::vector<std::shared_ptr<ClipPlayer>>& clipPlayers() const { return m_ClipPlayers; }

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override { Update(); }
    void OnDisable() override { StopAll(); }

    bool isApplyAllRenders = true; // else only those right below the child "Root", as actors have it
    ClipRunWrapMode m_WarpMode = ClipRunWrapMode::Defulat;
    bool playAutomatically = true;
    bool m_isForceCollectRenders = true;

protected:
    virtual std::vector<tessel::Renderer*> GetAllNeedApplyRenders();

private:
    friend void DescribeMaterialAnimation();
    struct MaterialUnit {                       // one slot of a renderer
        tessel::Ref<tessel::Material> material; // the renderer's own
        int materialIndex = 0;
        std::string shaderName; // of the material's own shader, when the renderers were collected
        tessel::Ref<tessel::Renderer> render;
    };
    ClipPlayer* Layer(int layer) const; // none outside 0…9, and before the first play or show
    MaterialAnimationClip* GetClip(const std::string& assetName) const;
    bool PlayInternal(const std::string& clipName, int layer);
    void BuildInternalState();
    std::shared_ptr<ClipState> GetClipState(const std::string& clipName);

    tessel::Ref<MaterialAnimationClip> m_Clip;
    Clips m_AllClips;
    bool m_HaveAddOrRemoveClip = false;
    std::vector<MaterialUnit> m_MaterialUnits;
    // Of the clips that were played since the last build; the layers play on across a build.
    std::vector<std::shared_ptr<ClipState>> m_ClipStates;
    std::vector<std::shared_ptr<ClipPlayer>> m_ClipPlayers; // scripts may hold them
};

void DescribeMaterialAnimation();
