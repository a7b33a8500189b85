/*
 * Carries out what command lists and cameras ask for: keeps a stack of passes with their temporary
 * textures, turns targets into textures, switches the active one and writes render records. Draws
 * and blits end in a record while the log is on; their checks and target changes happen either
 * way. Each BeginPass needs its EndPass, and the outermost pass stays for work outside cameras.
 * Faults are thrown as std::invalid_argument, which a running command list catches for each
 * command.
 */
#include "engine/render/gpu.h"

#include "engine/data/text.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

#include <algorithm>
#include <deque>
#include <stdexcept>

namespace tessel {

namespace {

// Starts with one pass, so Now always finds one. A deque keeps references to the others valid when
// its end grows or shrinks; a vector would not.
std::deque<Gpu::Pass> s_Passes(1); // a pass stays where it is while inner ones come and go

bool ReturnFrom(Gpu::Pass& pass, PropertyName name)
{
    // Erasing the entry destroys its PooledTexture, which gives the texture back.
    return std::erase_if(pass.m_Temporaries, [&](const auto& taken) { return taken.first == name; }) > 0;
}

RenderTexture* Temporary(PropertyName name)
{
    // From the innermost pass outwards: a camera's list can use a texture taken before the camera
    // began, and a newer one of the same name hides it.
    for (auto pass = s_Passes.rbegin(); pass != s_Passes.rend(); ++pass)
        for (auto& [known, texture] : pass->m_Temporaries)
            if (known == name)
                return texture.Get();
    throw std::invalid_argument("There is no temporary texture \"" + name.Text() +
                                "\": it was not taken, or was given back.");
}

void CheckPass(const Material& material, int pass)
{
    const Shader* shader = material.GetShader();
    // With two passes, -1 (all), 0 and 1 are accepted and 2 throws. A material without a shader,
    // or a shader without passes, takes any number.
    if (shader && !shader->GetPasses().empty() && (pass < -1 || pass >= material.PassCount()))
        throw std::invalid_argument(Format("Shader \"{0}\" has no pass {1}.", shader->GetName(), pass));
}

void NoteMaterial(RenderRecord& record, const Material& material, int pass, const PropertyBlock& block)
{
    record.m_Material = material.GetName();
    record.m_Pass = pass;
    if (const Shader* shader = material.GetShader()) {
        record.m_Shader = shader->GetName();
        // Later layers win: shader defaults, then the material, then the block. A _Size of 9 in
        // the material and 1 in the block is recorded as 1.
        record.m_Values = shader->GetProperties();
    }
    record.m_Values.SetAll(material.GetValues());
    record.m_Values.SetAll(block);
    for (std::string& keyword : material.GetKeywords())
        record.m_Keywords.insert(std::move(keyword));
    record.m_Globals = Shader::GetGlobals();
    record.m_GlobalKeywords = Shader::GetKeywords();
}

} // namespace

Gpu::Pass& Gpu::Now()
{
    return s_Passes.back();
}

void Gpu::BeginPass(Camera& camera)
{
    s_Passes.push_back({&camera, camera.GetTarget()});
}

void Gpu::EndPass()
{
    // The temporary textures of the pass go back with it.
    s_Passes.pop_back();
}

void Gpu::EndFrame()
{
    // Only the outermost pass is emptied here; a camera's own pass gives its textures back when it
    // ends.
    s_Passes.front().m_Temporaries.clear();
}

// Null while the log is off, so callers must test the result before they fill in the rest.
RenderRecord* Gpu::Record(RenderCommand command, const std::string& subject)
{
    if (!RenderLog::s_On)
        return nullptr;
    RenderRecord& record = RenderLog::s_Records.emplace_back();
    const Pass& pass = Now();
    record.m_Frame = Time::Frame();
    record.m_Camera = pass.m_Camera ? pass.m_Camera->GetOwner()->GetName() : "";
    record.m_Event = pass.m_Event;
    record.m_List = pass.m_List;
    record.m_Command = command;
    record.m_Subject = subject;
    return &record;
}

void Gpu::TakeTexture(PropertyName name, const TextureDescription& description)
{
    // A texture already taken under this name in this pass goes back first, so a pass holds at
    // most one for each name. One in an outer pass is merely hidden.
    ReturnFrom(Now(), name);
    RenderTexture* texture =
        Now().m_Temporaries.emplace_back(name, PooledTexture(description, name.Text())).second.Get();
    // Set only after the old texture has gone, because one that goes back also leaves the globals.
    Shader::SetGlobal(name, texture);
    if (RenderRecord* record = Record(RenderCommand::TakeTexture))
        record->m_Target = TextureNote::Of(texture);
}

void Gpu::GiveBack(PropertyName name)
{
    // Throws when no pass has the name, so the loop below is sure to find it and stop. The record
    // is written while the texture is still taken.
    const RenderTexture* texture = Temporary(name);
    if (RenderRecord* record = Record(RenderCommand::GiveBack))
        record->m_Source = TextureNote::Of(texture);
    auto pass = s_Passes.rbegin();
    while (!ReturnFrom(*pass, name))
        ++pass;
}

// A null result is no error: it stands for the screen, for a camera that draws to it, or for no
// texture at all.
Texture* Gpu::Resolve(const RenderTarget& target)
{
    switch (target.m_Kind) {
    case RenderTarget::Kind::Camera:
        return Now().m_Image.Get();
    case RenderTarget::Kind::Current:
        return RenderTexture::GetActive();
    case RenderTarget::Kind::Temporary:
        return Temporary(target.m_Name);
    case RenderTarget::Kind::Texture:
        if (!target.m_Texture)
            throw std::invalid_argument("A texture that a command names was destroyed.");
        return target.m_Texture.Get();
    default:
        return nullptr;
    }
}

void Gpu::Activate(const RenderTarget& target)
{
    // Set before anything can throw. If resolving or creating fails, the flag stays and later
    // draws are left out instead of landing in the target that is still active.
    Now().m_HasLostTarget = true; // until it is there
    Texture* texture = Resolve(target);
    // A null texture is the screen and passes both tests below; only a real texture of another
    // type is refused.
    auto* drawn = dynamic_cast<RenderTexture*>(texture);
    if (texture && !drawn)
        throw std::invalid_argument("Texture \"" + texture->GetName() +
                                    "\" cannot be drawn into: it is no render texture.");
    if (drawn && !drawn->Create())
        throw std::invalid_argument("Texture \"" + texture->GetName() +
                                    "\" cannot be drawn into: the device lacks its format.");
    RenderTexture::SetActive(drawn);
    Now().m_HasLostTarget = false;
}

TextureNote Gpu::NoteOfActive()
{
    const RenderTexture* active = RenderTexture::GetActive();
    return active ? TextureNote::Of(active) : TextureNote::OfScreen();
}

void Gpu::Blit(const RenderTarget& from, const RenderTarget& to, const Material* material, int pass,
               const PropertyBlock& block)
{
    // Resolved before the target changes: a source of Current means the target that was active
    // until now, not the one being drawn into.
    const Texture* source = Resolve(from);
    if (material)
        CheckPass(*material, pass);
    Activate(to);
    RenderRecord* record = Record(RenderCommand::Blit);
    if (!record)
        return;
    // A null source is noted as the screen, unless the target was of kind None and so names no
    // texture at all.
    record->m_Source =
        source || from.m_Kind == RenderTarget::Kind::None ? TextureNote::Of(source) : TextureNote::OfScreen();
    record->m_Target = NoteOfActive();
    if (material)
        NoteMaterial(*record, *material, pass, block);
}

void Gpu::Draw(RenderCommand command, const std::string& subject, std::span<const Matrix> places,
               const Material& material, int subMesh, int pass, const PropertyBlock& block)
{
    // Comes before the test for a lost target, so a wrong pass is reported even when the draw
    // itself is left out.
    CheckPass(material, pass);
    RenderRecord* record = Now().m_HasLostTarget ? nullptr : Record(command, subject);
    if (!record)
        return;
    record->m_Target = NoteOfActive();
    record->m_SubMesh = subMesh;
    record->m_Matrices.assign(places.begin(), places.end());
    NoteMaterial(*record, material, pass, block);
}

void Gpu::Draw(const Renderer& renderer, const Material& material, int subMesh, int pass, const PropertyBlock& block)
{
    // Without a log the properties and the place need not be gathered, but a wrong pass must still
    // throw.
    if (!RenderLog::s_On)
        return CheckPass(material, pass);
    PropertyBlock values = renderer.PropertiesForDraw(subMesh);
    // The block goes over the renderer's own values, and both together go over those of the
    // material.
    values.SetAll(block);
    const Matrix place = renderer.GetTransform()->GetLocalToWorld();
    Draw(RenderCommand::Draw, renderer.GetOwner()->GetName(), {&place, 1}, material, subMesh, pass, values);
}

} // namespace tessel
