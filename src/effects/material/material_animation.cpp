/*
 * Starts, stops and advances material clips on ten layers. A play stops its layer, collects the
 * material slots anew if a flag asks for it, finds or builds the state that ties the clip to those
 * slots, and hands it to the layer's player. Changes to the clip list or a call of
 * ForceCollectRenders only set flags, which take effect at the next play. Until OnCreate has run
 * there are no players, and a play makes up for that itself.
 */
#include "src/effects/material/material_animation.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/effects/material/material_clip_player.h"
#include "src/resource/components/resource_holders.h"

#include <algorithm>

using tessel::Renderer;

void MaterialAnimation::OnCreate()
{
    if (GetOwner()->Get<UnitResourceHolder>())
        isApplyAllRenders = false;
    // OnCreate may run twice, first from PlayInternal and later when the object is shown. Counting
    // from the present size adds ten players the first time and none the second, so running clips
    // keep theirs.
    for (int layer = std::ssize(m_ClipPlayers); layer < kLayers; ++layer)
        m_ClipPlayers.push_back(std::make_shared<ClipPlayer>(*this, layer));
    ForceCollectRenders();
}

void MaterialAnimation::OnEnable()
{
    // SetClip lists its clip, but one that arrives through the data fields may be missing from
    // m_AllClips. Play then finds no state for it and fails, which this reports.
    if (playAutomatically && !Play() && m_Clip && !m_AllClips.Contains(m_Clip))
        LogFault(*this, "m_Clip plays only when it is one of m_AllClips too");
}

void MaterialAnimation::AddClips(MaterialAnimationContainer* container)
{
    if (container)
        for (const auto& added : std::vector(container->clips.Items())) // a script may have given it our own list
            if (added)
                AddClip(added.Get(), added->GetName());
}

void MaterialAnimation::AddClip(MaterialAnimationClip* added, const std::string& newName)
{
    if (!added)
        return;
    // The new name is given even when the clip is already listed; only a new entry asks for a
    // rebuild.
    added->SetName(newName);
    if (!m_AllClips.Contains(added)) {
        m_AllClips.Add(added);
        m_HaveAddOrRemoveClip = true;
    }
}

void MaterialAnimation::RemoveClip(MaterialAnimationClip* removed)
{
    // Only the list changes here. A layer that plays the clip is not stopped, as its player is not
    // touched.
    if (removed && m_AllClips.Remove(removed))
        m_HaveAddOrRemoveClip = true;
}

void MaterialAnimation::SetClip(MaterialAnimationClip* value)
{
    m_Clip = value;
    if (value)
        AddClip(value, value->GetName());
}

MaterialAnimationClip* MaterialAnimation::GetClip(const std::string& assetName) const
{
    for (const auto& listed : m_AllClips)
        if (listed && listed->GetName() == assetName)
            return listed.Get();
    return nullptr;
}

MaterialAnimation::ClipPlayer* MaterialAnimation::Layer(int layer) const
{
    return layer >= 0 && layer < std::ssize(m_ClipPlayers) ? m_ClipPlayers[layer].get() : nullptr;
}

bool MaterialAnimation::Play()
{
    return m_Clip && PlayInternal(m_Clip->GetName(), 0);
}

bool MaterialAnimation::PlayInternal(const std::string& clipName, int layer)
{
    if (m_ClipPlayers.empty())
        OnCreate(); // scripts may play a clip before they show the object
    ClipPlayer* player = Layer(layer);
    if (!player)
        return false;
    StopLayer(layer);
    // Has to come before GetClipState, which builds a new state from the units collected here. The
    // layer is already stopped by then, so it stays silent if no state is found.
    BuildInternalState();
    const auto state = GetClipState(clipName);
    if (state)
        player->Play(state, m_WarpMode);
    return state != nullptr;
}

void MaterialAnimation::Stop(const std::string& clipName)
{
    for (int layer = 0; Layer(layer); ++layer)
        if (Layer(layer)->IsPlayedClipName(clipName))
            return StopLayer(layer);
}

void MaterialAnimation::StopLayer(int layer)
{
    const ClipPlayer* stopped = Layer(layer);
    if (!stopped)
        return;
    // The others are reset so that they write again what the stopped clip covered. If layers 0 and
    // 3 drive the same property, layer 0 wins; once it stops, layer 3 has to write its value anew,
    // which the Update below brings about.
    for (const auto& player : m_ClipPlayers)
        player.get() == stopped ? player->Stop() : player->ReSetState();
    Update(); // the others show their values again
}

void MaterialAnimation::StopAll()
{
    for (const auto& player : m_ClipPlayers)
        player->Stop();
}

void MaterialAnimation::Update()
{
    // Goes from layer 9 down to 0, so that the lowest layer writes last and its value is the one
    // that stays.
    for (auto player = m_ClipPlayers.rbegin(); player != m_ClipPlayers.rend(); ++player)
        (*player)->Update();
}

bool MaterialAnimation::IsPlaying(const std::string& clipName) const
{
    return std::ranges::any_of(m_ClipPlayers, [&](const auto& player) { return player->IsPlayedClipName(clipName); });
}

float MaterialAnimation::GetPlayedTime(int layer) const
{
    return Layer(layer) ? Layer(layer)->playedTime() : 0;
}

bool MaterialAnimation::isPlaying() const
{
    return Layer(0) && Layer(0)->isPlaying();
}

std::vector<Renderer*> MaterialAnimation::GetAllNeedApplyRenders()
{
    if (isApplyAllRenders)
        return GetOwner()->AllInChildren<Renderer>(true);
    std::vector<Renderer*> renderers;
    // Only direct children of Root count, and particle renderers are left out. Without a Root the
    // list is empty, so that no unit is collected and a play answers false.
    const tessel::Transform* root = GetTransform()->Find("Root");
    for (int i = 0; root && i < root->ChildCount(); ++i)
        if (auto* renderer = root->Child(i)->GetOwner()->Get<Renderer>();
            renderer && !dynamic_cast<tessel::ParticleRenderer*>(renderer))
            renderers.push_back(renderer);
    return renderers;
}

void MaterialAnimation::BuildInternalState()
{
    // With no clips the flags stay set, and the collecting is put off until there is one.
    // Otherwise the units are kept from play to play: a renderer added later is noticed only after
    // ForceCollectRenders or a change of the clip list.
    if (m_AllClips.Count() == 0 || !(m_isForceCollectRenders || m_HaveAddOrRemoveClip))
        return;
    m_isForceCollectRenders = m_HaveAddOrRemoveClip = false;
    m_ClipStates.clear();
    m_MaterialUnits.clear();
    for (Renderer* renderer : GetAllNeedApplyRenders()) {
        const auto materials = renderer ? renderer->Materials() : std::vector<tessel::Material*>();
        // Slots without a material or without a shader of its own are skipped, but the index stays
        // that of the renderer: with slot 1 empty, the units carry 0 and 2.
        for (int slot = 0; slot < std::ssize(materials); ++slot)
            if (const auto* own = materials[slot] ? MaterialWishes::OwnShader(*materials[slot]) : nullptr)
                m_MaterialUnits.push_back({materials[slot], slot, own->GetName(), renderer});
    }
}

std::shared_ptr<MaterialAnimation::ClipState> MaterialAnimation::GetClipState(const std::string& clipName)
{
    const auto listed = std::ranges::find_if(m_AllClips, [&](auto& one) { return one && one->clipName() == clipName; });
    if (listed == m_AllClips.end() || m_MaterialUnits.empty())
        return nullptr;
    // States are told apart by the clip object and not by its name, so playing a clip again reuses
    // its state until the next rebuild clears the list.
    for (const auto& state : m_ClipStates)
        if (*listed == state->clip())
            return state;
    return m_ClipStates.emplace_back(std::make_shared<ClipState>(**listed, m_MaterialUnits));
}

void DescribeMaterialAnimation()
{
    using M = MaterialAnimation;
    using Layers = tessel::SharedList<std::shared_ptr<M::ClipPlayer>>;
    tessel::Describe<ClipRunWrapMode>("ClipRunWrapMode")
        .Constant("Defulat", ClipRunWrapMode::Defulat)
        .Constant("Once", ClipRunWrapMode::Once)
        .Constant("Loop", ClipRunWrapMode::Loop)
        .Constant("ClampForever", ClipRunWrapMode::ClampForever);
    // A pointer to a member function carries no default arguments, so the layer 0 of the second
    // Play has to be given again through Defaults. The casts pick one of the overloads.
    tessel::Describe<M, tessel::Component>("MaterialAnimation")
        .Data("isApplyAllRenders", &M::isApplyAllRenders)
        .Data("m_Clip", &M::m_Clip)
        .Data("m_AllClips", &M::m_AllClips)
        .Data("playAutomatically", &M::playAutomatically)
        .Property("clip", &M::clip, &M::SetClip)
        .Property("allClips", &M::allClips)
        .Property("isPlaying", &M::isPlaying)
        .Property("playedTime", &M::playedTime)
        .Property(
            "warpMode", +[](M& self) { return self.m_WarpMode; },
            +[](M& self, ClipRunWrapMode mode) { self.m_WarpMode = mode; })
        .Property(
            "isForceCollectRenders", +[](M& self) { return self.m_isForceCollectRenders; },
            +[](M& self, bool force) { self.m_isForceCollectRenders = force; })
        .Property( // counted from 0 like the layers; the list is a copy, the players are not
            "clipPlayers",
            +[](M& self) { return self.Layer(0) ? std::optional(Layers(self.clipPlayers())) : std::nullopt; })
        .Method("AddClips", &M::AddClips)
        .Method("AddClip", &M::AddClip)
        .Method<void, M, MaterialAnimationClip*>("RemoveClip", &M::RemoveClip)
        .Method<void, M, const std::string&>("RemoveClip", &M::RemoveClip)
        .Method("ForceCollectRenders", &M::ForceCollectRenders)
        .Method("Play", static_cast<bool (M::*)()>(&M::Play))
        .Method("Play", &M::PlayInternal, tessel::Defaults(0))
        .Method("Update", &M::Update)
        .Method("Stop", static_cast<void (M::*)()>(&M::Stop))
        .Method("Stop", static_cast<void (M::*)(const std::string&)>(&M::Stop))
        .Method("StopAll", &M::StopAll)
        .Method("StopLayer", &M::StopLayer)
        .Method("IsPlaying", &M::IsPlaying)
        .Method("GetPlayedTime", &M::GetPlayedTime);
    DescribeMaterialClipPlayer();
    tessel::DescribeSharedList<std::shared_ptr<M::ClipPlayer>>("MaterialClipPlayerList");
}
