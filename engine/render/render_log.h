// What cameras and command lists did, as records, in place of a GPU that does it.
#pragma once
#include "engine/render/property_block.h"

namespace tessel {

// Where in a camera's pass something runs, in this order. A camera takes lists for those from BeforeReflections to
// BeforeImageEffects; the lists of lights run at AfterShadowMap.
enum class CameraEvent {
    None,
    AfterShadowMap,
    BeforeReflections,
    BeforeForwardOpaque,
    AfterForwardOpaque,
    BeforeImageEffectsOpaque,
    BeforeForwardAlpha,
    AfterForwardAlpha,
    BeforeImageEffects,
    ImageEffects
};

enum class RenderCommand {
    Camera,    // one begins to draw
    ShadowMap, // of a light
    TakeTexture,
    GiveBack,
    SetTarget,
    ClearTarget,
    Discard,
    Blit,
    Draw,
    DrawMany,
    SetView,
    SetProjection,
    SetViewport,
    SetGlobal,
    SetKeyword,
    BeginSample,
    EndSample,
    ReadPixels
};

// A texture as it was at that moment. The screen is named "Screen"; none has no name and no size.
struct TextureNote {
    static TextureNote Of(const Texture* texture);
    static TextureNote OfScreen();

    std::string m_Name;
    int32_t m_Id = 0; // of the texture
    int m_Width = 0, m_Height = 0, m_DepthBits = 0;
    RenderTextureFormat m_Format = RenderTextureFormat::Default;
};

struct RenderRecord {
    std::string Brief() const;  // "Blit Screen -> still with K4V/UI/K4VUIBlur pass 0"
    std::string ToText() const; // with its place, sizes, values and keywords

    int m_Frame = 0;
    std::string m_Camera; // the name of its object; empty outside every camera
    CameraEvent m_Event = CameraEvent::None;
    std::string m_List; // its name; empty outside every list
    RenderCommand m_Command = RenderCommand::Camera;
    std::string m_Subject; // the camera, light, renderer or mesh; the name of the global, keyword or sample
    TextureNote m_Source, m_Target;

    // Of blits and draws. The values are the shader's start values, then the material's, then those of the block.
    std::string m_Material, m_Shader;
    int m_Pass = -1, m_SubMesh = 0;
    PropertyBlock m_Values, m_Globals;
    Keywords m_Keywords, m_GlobalKeywords;
    std::vector<Matrix> m_Matrices; // one for each instance that is drawn

    // What is set: a global, 1 or 0 for a keyword, a matrix, a rectangle as a vector. SetTarget has "Load" and "Store"
    // among m_Values, ClearTarget "Depth" and "Color".
    ShaderValue m_Value;
};

struct RenderLog {
    static std::vector<RenderRecord> Take() { return std::exchange(s_Records, {}); }
    static std::string Dump(); // one line a record

    inline static bool s_On = false; // until the engine stops
    inline static std::vector<RenderRecord> s_Records;
};

const char* NameOf(CameraEvent event);
const char* NameOf(RenderCommand command);

void DescribeRenderLog();

} // namespace tessel
