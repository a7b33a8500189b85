/*
 * Records drawing commands as closures and runs them later, in the order of their adding. A
 * recording method checks what can be known at once, captures its arguments by value and appends
 * one closure. Both ExecuteNow and CommandLists::Execute end in Content::Run, where the closures
 * act on the state shared through Gpu, Shader and RenderTexture: the current pass, the active
 * target and the globals. The content is shared between a list and the entries of CommandLists, so
 * an entry can find out that its list has ended.
 */
#include "engine/render/command_buffer.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/render/gpu.h"
#include "engine/render/renderer.h"

#include <stdexcept>

namespace tessel {

// Outlives its list for as long as a camera or a run still points to it, and is empty then.
struct CommandBuffer::Content {
    void Run() const;

    // Null once the list has ended. CommandLists goes by it to drop ended entries and to find the
    // one to remove.
    CommandBuffer* m_List;
    std::string m_Name;
    std::vector<std::function<void()>> m_Commands;
};

namespace {

// Gpu::Record gives null while the render log is off, and the value is then dropped.
void Note(RenderCommand command, const std::string& subject, const ShaderValue& value = {})
{
    if (RenderRecord* record = Gpu::Record(command, subject))
        record->m_Value = value;
}

// The global is set whether or not the log is on; only the note depends on it.
void SetAndNoteGlobal(PropertyName name, const ShaderValue& value)
{
    Shader::SetGlobal(name, value);
    Note(RenderCommand::SetGlobal, name.Text(), value);
}

// Checked while recording, because the closures hold a Ref and leave out a draw whose object is
// gone. A null passed by mistake would otherwise look like a destroyed object and vanish without a
// word.
void Need(const void* object, const char* what, const CommandBuffer& list)
{
    if (!object)
        throw std::invalid_argument(Format("Command list \"{0}\": a draw needs a {1}.", list.GetName(), what));
}

} // namespace

void CommandBuffer::Content::Run() const
{
    // Held as a Ref, since a command may destroy this texture before it is made active again
    // below.
    const Ref<RenderTexture> active = RenderTexture::GetActive();
    // Records take the list's name from the pass. The name and the flag of an outer run are put
    // back at the end, so a list that runs inside another neither renames the outer one's later
    // records nor changes whether its target counts as lost.
    const std::string outer = std::exchange(Gpu::Now().m_List, m_Name);
    const bool outerHasLost = std::exchange(Gpu::Now().m_HasLostTarget, false);
    // Index and size are read anew on each turn: an added command may move the storage of the
    // vector, and a Clear simply ends the loop.
    for (size_t i = 0; i < m_Commands.size(); ++i) { // whoever hears of an error may change the list
        try {
            m_Commands[i]();
        } catch (const std::invalid_argument& fault) {
            // Numbered from 1, so the command at i = 0 is reported as command 1. The loop then
            // goes on with the next.
            Log::Error(Format("Command list \"{0}\", command {1}: {2}", m_Name, i + 1, fault.what()));
        }
    }
    Gpu::Now().m_List = outer;
    Gpu::Now().m_HasLostTarget = outerHasLost;
    RenderTexture::SetActive(active.Get());
}

// The content keeps this address, which stays right because a list can be neither copied nor
// moved.
CommandBuffer::CommandBuffer(std::string name) : m_Content(new Content{this, std::move(name), {}}) {}

CommandBuffer::~CommandBuffer()
{
    // Entries that still share the content see the null and find no commands to run. Clearing also
    // lets go of what the closures captured now, not when the last entry goes.
    m_Content->m_List = nullptr;
    Clear();
}

const std::string& CommandBuffer::GetName() const
{
    return m_Content->m_Name;
}

void CommandBuffer::SetName(std::string name)
{
    m_Content->m_Name = std::move(name);
}

int CommandBuffer::Count() const
{
    return static_cast<int>(m_Content->m_Commands.size());
}

void CommandBuffer::Clear()
{
    m_Content->m_Commands.clear();
}

void CommandBuffer::ExecuteNow() const
{
    // The extra shared_ptr keeps the content alive to the end of the run, even if someone who
    // hears of an error ends the list meanwhile.
    std::shared_ptr<Content>(m_Content)->Run();
}

void CommandBuffer::Add(std::function<void()> command)
{
    m_Content->m_Commands.push_back(std::move(command));
}

void CommandBuffer::TakeTexture(PropertyName name, const TextureDescription& description)
{
    // Throws to the caller who records, so a size such as -1 x 1 never becomes a command.
    Texture::CheckSize(description.m_Width, description.m_Height);
    Add([=] { Gpu::TakeTexture(name, description); });
}

void CommandBuffer::GiveBack(PropertyName name)
{
    Add([=] { Gpu::GiveBack(name); });
}

void CommandBuffer::SetTarget(RenderTarget target, LoadAction load, StoreAction store)
{
    Add([=] {
        // Throws when the target cannot be set. Nothing is recorded then, and the pass keeps its
        // lost flag until a later target succeeds.
        Gpu::Activate(target);
        if (RenderRecord* record = Gpu::Record(RenderCommand::SetTarget)) {
            record->m_Target = Gpu::NoteOfActive();
            record->m_Values.Set("Load", load == LoadAction::Load);
            record->m_Values.Set("Store", store == StoreAction::Store);
        }
    });
}

void CommandBuffer::ClearTarget(bool depth, bool color, Color value)
{
    Add([=] {
        // After a failed SetTarget the active texture is still the earlier one, and the clear
        // would be noted against that.
        if (Gpu::Now().m_HasLostTarget)
            return;
        if (RenderRecord* record = Gpu::Record(RenderCommand::ClearTarget)) {
            record->m_Target = Gpu::NoteOfActive();
            record->m_Value = value;
            record->m_Values.Set("Depth", depth);
            record->m_Values.Set("Color", color);
        }
    });
}

// The view, the projection and the viewport only leave a record; with the log off these commands
// do nothing.
void CommandBuffer::SetView(const Matrix& worldToCamera)
{
    Add([=] { Note(RenderCommand::SetView, "", worldToCamera); });
}

void CommandBuffer::SetProjection(const Matrix& projection)
{
    Add([=] { Note(RenderCommand::SetProjection, "", projection); });
}

void CommandBuffer::SetViewport(Rect pixels)
{
    Add([=] { Note(RenderCommand::SetViewport, "", Vec4(pixels.x, pixels.y, pixels.width, pixels.height)); });
}

void CommandBuffer::Blit(RenderTarget from, RenderTarget to, Material* material, int pass, PropertyBlock block)
{
    Add([=, held = Ref<Material>(material), block = std::move(block)] {
        // An Id of 0 means that no material was given, which is a plain copy. A material destroyed
        // since the recording has an Id but no object, and would pass for a plain copy without
        // this test.
        if (held.Id() != 0 && !held)
            throw std::invalid_argument("The material of a blit was destroyed.");
        Gpu::Blit(from, to, held.Get(), pass, block);
    });
}

void CommandBuffer::Draw(Mesh* mesh, const Matrix& place, Material* material, int subMesh, int pass,
                         PropertyBlock block)
{
    Need(mesh, "mesh", *this);
    Need(material, "material", *this);
    // The matrix is copied into the closure, and the span handed to Gpu::Draw points at that copy,
    // which lives through the call.
    Add([=, shape = Ref<Mesh>(mesh), held = Ref<Material>(material), block = std::move(block)] {
        if (shape && held)
            Gpu::Draw(RenderCommand::Draw, shape->GetName(), {&place, 1}, *held, subMesh, pass, block);
    });
}

void CommandBuffer::Draw(Renderer* renderer, Material* material, int subMesh, int pass, PropertyBlock block)
{
    Need(renderer, "renderer", *this);
    Need(material, "material", *this);
    // Unlike the draw of a mesh, this one reads the place and the properties of the renderer when
    // it runs, so movement after the recording counts.
    Add([=, drawn = Ref<Renderer>(renderer), held = Ref<Material>(material), block = std::move(block)] {
        if (drawn && held)
            Gpu::Draw(*drawn, *held, subMesh, pass, block);
    });
}

void CommandBuffer::DrawMany(Mesh* mesh, int subMesh, Material* material, int pass, std::span<const Matrix> places,
                             int count)
{
    Need(mesh, "mesh", *this);
    Need(material, "material", *this);
    // Two instances from one matrix are refused here, and so are 0 instances: the copy below
    // relies on count lying within places.
    if (count < 1 || count > kMostInstances || count > std::ssize(places))
        throw std::invalid_argument(
            Format("Command list \"{0}\": cannot draw {1} instances from {2} matrices; 1 to {3} can be drawn at once.",
                   GetName(), count, places.size(), kMostInstances));
    // The span may view memory of the caller that is gone by the time of the run, so the first
    // count matrices are copied.
    Add([=, shape = Ref<Mesh>(mesh), held = Ref<Material>(material),
         copies = std::vector(places.begin(), places.begin() + count)] {
        if (shape && held)
            Gpu::Draw(RenderCommand::DrawMany, shape->GetName(), copies, *held, subMesh, pass, {});
    });
}

void CommandBuffer::SetGlobal(PropertyName name, ShaderValue value)
{
    Add([name, value = std::move(value)] { SetAndNoteGlobal(name, value); });
}

void CommandBuffer::SetGlobalTexture(PropertyName name, RenderTarget target)
{
    // Resolved when the command runs: the current target is the one active at that moment, and a
    // temporary texture must have been taken by then.
    Add([=] { SetAndNoteGlobal(name, Gpu::Resolve(target)); });
}

void CommandBuffer::SetKeyword(std::string keyword, bool on)
{
    // The keyword changes with the run, not with the recording, and nothing here puts it back
    // afterwards.
    Add([on, keyword = std::move(keyword)] {
        Shader::SetKeyword(keyword, on);
        Note(RenderCommand::SetKeyword, keyword, on);
    });
}

void CommandBuffer::BeginSample(std::string name)
{
    Add([name = std::move(name)] { Note(RenderCommand::BeginSample, name); });
}

void CommandBuffer::EndSample(std::string name)
{
    Add([name = std::move(name)] { Note(RenderCommand::EndSample, name); });
}

void CommandLists::Add(CommandBuffer* list)
{
    if (!list)
        throw std::invalid_argument("There is no command list to add.");
    // A list that ends does not take its entries out itself; they are swept here, at the next
    // adding.
    std::erase_if(m_Entries, [](const Entry& entry) { return !entry.m_Content->m_List; });
    // For a list that no shared_ptr owns, lock gives null: the entry then does not keep it alive,
    // and its owner decides when it ends.
    m_Entries.push_back({list->m_Content, list->weak_from_this().lock()});
}

void CommandLists::Remove(CommandBuffer* list)
{
    // The pointer is only compared, not followed. A list that was added twice loses both entries.
    std::erase_if(m_Entries, [&](const Entry& entry) { return entry.m_Content->m_List == list; });
}

std::vector<CommandBuffer*> CommandLists::All() const
{
    std::vector<CommandBuffer*> all;
    for (const Entry& entry : m_Entries)
        if (entry.m_Content->m_List)
            all.push_back(entry.m_Content->m_List);
    return all;
}

void CommandLists::Execute() const
{
    // Runs over a copy, since a command or an error handler may add or remove lists. The copy also
    // keeps each content alive, and a list removed meanwhile still has its turn in this round.
    for (const Entry& entry : std::vector(m_Entries))
        entry.m_Content->Run();
}

void DescribeCommandBuffer()
{
    Describe<LoadAction>("LoadAction").Constant("Load", LoadAction::Load).Constant("DontCare", LoadAction::DontCare);
    Describe<StoreAction>("StoreAction")
        .Constant("Store", StoreAction::Store)
        .Constant("DontCare", StoreAction::DontCare);
    using C = CommandBuffer;
    Describe<RenderTarget>("RenderTarget")
        .StaticProperty("Screen", &RenderTarget::Screen)
        .StaticProperty("Camera", &RenderTarget::Camera)
        .StaticProperty("Current", &RenderTarget::Current);
    // Default arguments are not part of a member function pointer, so they are repeated here and
    // must be kept in step with the header. Draw is described twice under one name, with the
    // parameter types spelled out to pick the overload. DrawMany takes a vector from scripts, and
    // its matrices are copied during the recording.
    Describe<C>("CommandBuffer")
        .New<std::string>(Defaults(""))
        .Property("Name", &C::GetName, &C::SetName)
        .Property("Count", &C::Count)
        .Method("Clear", &C::Clear)
        .Method("ExecuteNow", &C::ExecuteNow)
        .Method("TakeTexture", &C::TakeTexture)
        .Method("GiveBack", &C::GiveBack)
        .Method("SetTarget", &C::SetTarget, Defaults(LoadAction::Load, StoreAction::Store))
        .Method("ClearTarget", &C::ClearTarget, Defaults(Color::Clear()))
        .Method("SetView", &C::SetView)
        .Method("SetProjection", &C::SetProjection)
        .Method("SetViewport", &C::SetViewport)
        .Method("Blit", &C::Blit, Defaults(nullptr, -1, nullptr))
        .Method<void, C, Mesh*, const Matrix&, Material*, int, int, PropertyBlock>("Draw", &C::Draw,
                                                                                   Defaults(0, -1, nullptr))
        .Method<void, C, Renderer*, Material*, int, int, PropertyBlock>("Draw", &C::Draw, Defaults(0, -1, nullptr))
        .Method(
            "DrawMany",
            +[](C& self, Mesh* mesh, int subMesh, Material* material, int pass, const std::vector<Matrix>& places,
                int count) { self.DrawMany(mesh, subMesh, material, pass, places, count); })
        .Method("SetGlobal", &C::SetGlobal)
        .Method("SetGlobalTexture", &C::SetGlobalTexture)
        .Method("SetKeyword", &C::SetKeyword)
        .Method("BeginSample", &C::BeginSample)
        .Method("EndSample", &C::EndSample);
}

} // namespace tessel
