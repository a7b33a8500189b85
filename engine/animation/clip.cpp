#include "engine/animation/clip.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

namespace tessel {

namespace {

std::vector<ClipPlayer*> s_Running;

void Fire(const ClipEvent& event, SceneObject& object)
{
    std::vector<Ref<Component>> components(object.Components().begin(), object.Components().end());
    for (auto& component : components) {
        const Type* type = component ? Type::Of(*component) : nullptr;
        const Procedure* procedure = type ? type->FindProcedure(event.Function) : nullptr;
        if (!procedure)
            continue;
        try {
            const bool takesValue = procedure->m_Overloads.front().m_Most > 0;
            CallByName(*component, event.Function, takesValue ? List{event.Value} : List());
        } catch (...) {
            Log::CurrentException("the clip event " + event.Function + " on \"" + object.GetName() + "\"");
        }
    }
}

} // namespace

void ClipPlayer::AddClip(Clip* clip, const std::string& name)
{
    if (clip)
        m_States.push_back({clip, name.empty() ? clip->GetName() : name});
}

ClipState* ClipPlayer::Find(const std::string& name)
{
    for (ClipState& state : m_States)
        if (state.m_Name == name && state.m_Clip)
            return &state;
    if (!m_DefaultClip || m_DefaultClip->GetName() != name)
        return nullptr;
    AddClip(m_DefaultClip.Get());
    return &m_States.back();
}

void ClipPlayer::Play(const std::string& name)
{
    ClipState* state = Find(name);
    if (state && state != m_Playing)
        state->m_Time = 0;
    m_Playing = state;
}

bool ClipPlayer::IsPlaying(const std::string& name) const
{
    return m_Playing && (name.empty() || m_Playing->m_Name == name);
}

std::vector<Ref<Clip>> ClipPlayer::GetClips() const
{
    std::vector<Ref<Clip>> clips;
    for (const ClipState& state : m_States)
        clips.push_back(state.m_Clip);
    return clips;
}

void ClipPlayer::SetClips(const std::vector<Ref<Clip>>& clips)
{
    m_Playing = nullptr;
    m_States.clear();
    for (auto& clip : clips)
        AddClip(clip.Get());
}

void ClipPlayer::OnCreate()
{
    if (m_DefaultClip && m_PlayAutomatically)
        Play(m_DefaultClip->GetName());
}

void ClipPlayer::OnEnable()
{
    s_Running.push_back(this);
}
void ClipPlayer::OnDisable()
{
    std::erase(s_Running, this);
}

void ClipPlayer::Step()
{
    if (!m_Playing || !m_Playing->m_Clip || m_Playing->m_Speed == 0)
        return;
    const Ref<Clip> clip = m_Playing->m_Clip;
    const float from = m_Playing->m_Time, to = from + Time::Delta() * m_Playing->m_Speed;
    const bool ends = to >= clip->GetLength();
    m_Playing->m_Time = ends ? clip->GetLength() : to;
    if (ends)
        m_Playing = nullptr;
    const auto events = clip->GetEvents(); // what they call may end everything here
    for (const ClipEvent& event : events)
        if (event.Time >= from && (event.Time < to || (ends && event.Time <= clip->GetLength())))
            Fire(event, *GetOwner());
}

void ClipPlayer::StepAll()
{
    const std::vector<Ref<ClipPlayer>> players(s_Running.begin(), s_Running.end());
    for (auto& player : players)
        if (player && player->IsRunning())
            player->Step();
}

void DescribeClips()
{
    Describe<ClipEvent>("ClipEvent")
        .Data("Time", &ClipEvent::Time)
        .Data("Function", &ClipEvent::Function)
        .Data("Value", &ClipEvent::Value);
    Describe<Clip, Asset>("Clip")
        .Stored("Length", &Clip::GetLength, &Clip::SetLength)
        .Stored("FrameRate", &Clip::GetFrameRate, &Clip::SetFrameRate)
        .Stored("Events", &Clip::GetEvents, &Clip::SetEvents);
    Describe<ClipPlayer, Component>("ClipPlayer")
        .Stored("Clips", &ClipPlayer::GetClips, &ClipPlayer::SetClips)
        .Stored("DefaultClip", &ClipPlayer::GetDefaultClip, &ClipPlayer::SetDefaultClip)
        .Stored("PlayAutomatically", &ClipPlayer::GetPlayAutomatically, &ClipPlayer::SetPlayAutomatically);
    Assets::SetMaker(AssetKind::Clip, MakeDescribed<Clip>);
}

} // namespace tessel
