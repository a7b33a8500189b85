// Where commands run: it knows the camera, the list and the temporary textures of the moment, checks what it is asked
// for, and writes the records. For this folder only. What cannot be done throws, before anything has changed.
#pragma once
#include "engine/render/material.h"
#include "engine/render/pooled_texture.h"
#include "engine/render/render_log.h"
#include "engine/render/render_target.h"

#include <span>

namespace tessel {

class Camera;
class Renderer;

struct Gpu {
    // One for each camera that is rendering, the outermost first, and one below them for all else.
    struct Pass {
        Camera* m_Camera = nullptr;
        Ref<RenderTexture> m_Image; // what the camera draws into; none: the screen
        CameraEvent m_Event = CameraEvent::None;
        std::string m_List;
        bool m_HasLostTarget = false; // what a list draws next was meant for one that could not be set
        std::vector<std::pair<PropertyName, PooledTexture>> m_Temporaries;
    };
    static Pass& Now();
    static void BeginPass(Camera& camera);
    static void EndPass();  // its temporary textures go back
    static void EndFrame(); // and here those that were taken outside every camera

    static RenderRecord* Record(RenderCommand command, const std::string& subject = ""); // none while the log is off

    static void TakeTexture(PropertyName name, const TextureDescription& description);
    static void GiveBack(PropertyName name);
    static Texture* Resolve(const RenderTarget& target); // none: none, or the screen
    static void Activate(const RenderTarget& target);
    static TextureNote NoteOfActive();

    static void Blit(const RenderTarget& from, const RenderTarget& to, const Material* material, int pass,
                     const PropertyBlock& block);
    static void Draw(RenderCommand command, const std::string& subject, std::span<const Matrix> places,
                     const Material& material, int subMesh, int pass, const PropertyBlock& block);
    static void Draw(const Renderer& renderer, const Material& material, int subMesh, int pass,
                     const PropertyBlock& block);
};

} // namespace tessel
