/*
 * Turns render records into text and textures into notes. A TextureNote copies name, id and size,
 * so a record can still be printed after its texture has changed or gone. Brief and ToText share
 * Described for the command itself; ToText puts the place before it and the values and keywords
 * after it, and Dump joins those lines.
 */
#include "engine/render/render_log.h"

#include "engine/data/text.h"
#include "engine/device/screen.h"
#include "engine/render/render_texture.h"

namespace tessel {

namespace {

// Indexed by the value of CameraEvent, so order and number must match the enumeration.
// DescribeRenderLog also takes the constants' values from the positions.
constexpr const char* kEventNames[] = {"None",
                                       "AfterShadowMap",
                                       "BeforeReflections",
                                       "BeforeForwardOpaque",
                                       "AfterForwardOpaque",
                                       "BeforeImageEffectsOpaque",
                                       "BeforeForwardAlpha",
                                       "AfterForwardAlpha",
                                       "BeforeImageEffects",
                                       "ImageEffects"};
// Must follow the order of RenderCommand in the same way: Blit has the value 7 and finds the
// eighth text.
constexpr const char* kCommandNames[] = {"Camera",      "ShadowMap",     "TakeTexture", "GiveBack",  "SetTarget",
                                         "ClearTarget", "Discard",       "Blit",        "Draw",      "DrawMany",
                                         "SetView",     "SetProjection", "SetViewport", "SetGlobal", "SetKeyword",
                                         "BeginSample", "EndSample",     "ReadPixels"};

// Parts that are not set are left out: a texture without width, a pass below 0, an empty subject.
// The material is named only when there is no shader name. A DrawMany with three matrices gets "
// x3".
std::string Described(const RenderRecord& record, bool withSizes)
{
    auto texture = [&](const TextureNote& note) {
        return withSizes ? Format("{0} {1}x{2}", note.m_Name, note.m_Width, note.m_Height) : note.m_Name;
    };
    std::string text = NameOf(record.m_Command);
    if (!record.m_Subject.empty())
        text += " " + record.m_Subject;
    if (record.m_Command == RenderCommand::DrawMany)
        text += Format(" x{0}", record.m_Matrices.size());
    if (record.m_Source.m_Width > 0)
        text += " " + texture(record.m_Source);
    if (record.m_Target.m_Width > 0)
        text += " -> " + texture(record.m_Target);
    if (const std::string& with = record.m_Shader.empty() ? record.m_Material : record.m_Shader; !with.empty())
        text += " with " + with;
    if (record.m_Pass >= 0)
        text += Format(" pass {0}", record.m_Pass);
    return text;
}

} // namespace

const char* NameOf(CameraEvent event)
{
    return kEventNames[static_cast<int>(event)];
}

const char* NameOf(RenderCommand command)
{
    return kCommandNames[static_cast<int>(command)];
}

TextureNote TextureNote::Of(const Texture* texture)
{
    if (!texture)
        return {};
    TextureNote note{texture->GetName(), texture->Id(), texture->GetWidth(), texture->GetHeight()};
    // Depth and format exist only for render textures; others keep 0 bits and Default.
    if (auto* drawn = dynamic_cast<const RenderTexture*>(texture)) {
        note.m_DepthBits = drawn->GetDepthBits();
        note.m_Format = drawn->GetFormat();
    }
    return note;
}

TextureNote TextureNote::OfScreen()
{
    return {"Screen", 0, Screen::GetWidth(), Screen::GetHeight()};
}

std::string RenderRecord::Brief() const
{
    return Described(*this, false);
}

// Frame 12, camera Main, event BeforeImageEffects and list Blur give "12 Main BeforeImageEffects
// [Blur]: " and then the command. Globals, global keywords and the submesh are not printed.
std::string RenderRecord::ToText() const
{
    std::string text = std::to_string(m_Frame);
    if (!m_Camera.empty())
        text += " " + m_Camera;
    if (m_Event != CameraEvent::None)
        text += std::string(" ") + NameOf(m_Event);
    if (!m_List.empty())
        text += " [" + m_List + "]";
    text += ": " + Described(*this, true);
    if (!m_Value.IsNone())
        text += " = " + m_Value.ToText();
    for (auto& [name, value] : m_Values.Entries())
        text += " " + name.Text() + "=" + value.ToText();
    for (const std::string& keyword : m_Keywords)
        text += " +" + keyword;
    return text;
}

// Leaves the records in place, unlike Take, which empties the log.
std::string RenderLog::Dump()
{
    std::string text;
    for (const RenderRecord& record : s_Records)
        text += record.ToText() + "\n";
    return text;
}

void DescribeRenderLog()
{
    auto events = Describe<CameraEvent>("CameraEvent");
    for (int i = 0; i < std::ssize(kEventNames); ++i)
        events.Constant(kEventNames[i], i);
    Describe<RenderLog>("RenderLog")
        .StaticData("On", &RenderLog::s_On)
        .Static("Dump", &RenderLog::Dump)
        .Static(
            "Clear", +[] { RenderLog::s_Records.clear(); });
}

} // namespace tessel
