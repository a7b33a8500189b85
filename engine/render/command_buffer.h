// A list of drawing commands that runs at once, or in every pass of the cameras and lights that it was added to.
//
// It runs with the values that its materials have then: a value that changes between commands is a global or stands in
// the command's block, which is copied here and goes before the material's values. What is wrong already while a
// command is added throws; what is wrong when it runs is an error entry, and the other commands still run. Only what
// was meant for a target that cannot be set is drawn nowhere.
#pragma once
#include "engine/render/render_target.h"
#include "engine/render/render_texture.h"

#include <span>

namespace tessel {

class Material;
class Mesh;
class Renderer;

enum class LoadAction { Load, DontCare };
enum class StoreAction { Store, DontCare };

// Owned by whoever made it, in any way. When it ends, it is gone from all cameras and lights.
class CommandBuffer : public std::enable_shared_from_this<CommandBuffer> {
public:
    static constexpr int kMostInstances = 1023;

    explicit CommandBuffer(std::string name = "");
    CommandBuffer(const CommandBuffer&) = delete;
    CommandBuffer& operator=(const CommandBuffer&) = delete;
    ~CommandBuffer();

    const std::string& GetName() const;
    void SetName(std::string name);
    int Count() const; // of commands
    void Clear();
    void ExecuteNow() const; // afterwards the active target is what it was before

    // While it is taken, it is also the global of that name. One that is not given back returns when the camera has
    // ended, or at the end of the frame when no camera was rendering.
    void TakeTexture(PropertyName name, const TextureDescription& description);
    void GiveBack(PropertyName name);

    void SetTarget(RenderTarget target, LoadAction load = LoadAction::Load, StoreAction store = StoreAction::Store);
    void ClearTarget(bool depth, bool color, Color value = Color::Clear());
    void SetView(const Matrix& worldToCamera);
    void SetProjection(const Matrix& projection);
    void SetViewport(Rect pixels);

    // Material none: a plain copy. Pass -1: all of them. `to` is the current target afterwards.
    void Blit(RenderTarget from, RenderTarget to, Material* material = nullptr, int pass = -1,
              PropertyBlock block = {});
    // A draw whose mesh, renderer or material has been destroyed is left out.
    void Draw(Mesh* mesh, const Matrix& place, Material* material, int subMesh = 0, int pass = -1,
              PropertyBlock block = {});
    void Draw(Renderer* renderer, Material* material, int subMesh = 0, int pass = -1, PropertyBlock block = {});
    // The first `count` places, 1 to kMostInstances of them.
    void DrawMany(Mesh* mesh, int subMesh, Material* material, int pass, std::span<const Matrix> places, int count);

    void SetGlobal(PropertyName name, ShaderValue value);
    void SetGlobalTexture(PropertyName name, RenderTarget target);
    void SetKeyword(std::string keyword, bool on);
    void BeginSample(std::string name);
    void EndSample(std::string name);

private:
    friend class CommandLists;
    struct Content;
    void Add(std::function<void()> command);

    std::shared_ptr<Content> m_Content;
};

// The lists at one point of a pass, in the order of their adding. Added twice, a list runs twice.
class CommandLists {
public:
    void Add(CommandBuffer* list);    // one that is held by a shared_ptr, as those of scripts are, is held here too
    void Remove(CommandBuffer* list); // wherever it stands; harmless when it is absent
    std::vector<CommandBuffer*> All() const;
    void Execute() const;

private:
    struct Entry {
        std::shared_ptr<CommandBuffer::Content> m_Content;
        std::shared_ptr<CommandBuffer> m_Held;
    };
    std::vector<Entry> m_Entries;
};

void DescribeCommandBuffer();

} // namespace tessel
