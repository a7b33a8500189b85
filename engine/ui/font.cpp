/*
 * Finds fonts by name, measures letters from the text and the size alone, and makes a font's
 * material on first demand.
 */
#include "engine/ui/font.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/data/letters.h"
#include "engine/render/material.h"

namespace tessel {

Font* Font::Find(const std::string& name)
{
    if (name == kBuiltin) {
        static Ref<Font> s_Builtin;
        // Made at the first request, and again if the Ref has become empty.
        if (!s_Builtin) {
            s_Builtin = new Font;
            s_Builtin->SetName(kBuiltin);
        }
        return s_Builtin.Get();
    }
    for (Asset* asset : Asset::All())
        if (auto* font = dynamic_cast<Font*>(asset); font && font->Alive() && font->GetName() == name)
            return font;
    return nullptr;
}

int Font::Advance(std::u16string_view text, size_t at, int size)
{
    // The second half of a pair gets 0, so that adding up all units counts the pair once.
    const LetterRoom room = IsSecondHalf(text, at) ? LetterRoom::None : RoomOf(LetterAt(text, at));
    // At size 15 a wide letter takes 15 and another 15 - 7 = 8; subtracting the half is what
    // rounds up.
    return room == LetterRoom::None ? 0 : room == LetterRoom::Wide ? size : size - size / 2;
}

Material* Font::GetMaterial()
{
    if (!m_Material) {
        auto* glyphs = new Texture;
        glyphs->SetName(GetName() + " Glyphs");
        m_Material = new Material;
        m_Material->SetName(GetName() + " Material");
        m_Material->SetMainTexture(glyphs);
    }
    return m_Material.Get();
}

void DescribeFont()
{
    Describe<FontStyle>("FontStyle")
        .Constant("Normal", FontStyle::Normal)
        .Constant("Bold", FontStyle::Bold)
        .Constant("Italic", FontStyle::Italic)
        .Constant("BoldItalic", FontStyle::BoldItalic);
    Describe<Font, Asset>("Font").Static("Find", &Font::Find);
    Assets::SetMaker(AssetKind::Font, MakeDescribed<Font>);
}

} // namespace tessel
