// The passes that turn an author's markup into the engine's. Players write it too, so each is one linear scan; they
// find exactly what these patterns would, with a dot that takes line breaks and digits that are 0 to 9:
//
//   picture      <sprite=(.+?)( size=(\d*\.?\d+%?))? />
//   placeholder  <quad material=(\d*\.?\d+%?) size=(\d*\.?\d+%?) width=(\d*\.?\d+%?) />
//   link         <a href=([^>\n\s]+)>(.*?)(</a>)
//   animation    <anim type=(.*?)>(.*?)(</anim>)
//   colour       </?color=?#?[A-Fa-f0-9]*>
//   size         </?size=?\d*>
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace RichTextMarkup {

struct Tag {
    size_t m_Begin = 0, m_End = 0; // the whole match
    std::u16string_view m_Name;    // the sprite, the link's target, the animation's type
    std::u16string_view m_Body;    // the sprite's size, or the text between the tags
    bool operator==(const Tag&) const = default;
};

std::vector<Tag> FindSprites(std::u16string_view text);
std::vector<Tag> FindPlaceholders(std::u16string_view text);
std::vector<Tag> FindLinks(std::u16string_view text);
std::vector<Tag> FindAnimations(std::u16string_view text);
std::vector<std::u16string_view> FindOwnTags(std::u16string_view text); // the brackets of all but the engine's
std::u16string PureText(std::u16string_view text);                      // without colour tags, then without size tags

// Builds the output of one pass, and knows afterwards where the units of its input went.
class TextBuilder {
public:
    explicit TextBuilder(std::u16string_view input) : m_Input(input) { m_Text.reserve(input.size()); }

    void CopyUpTo(size_t end); // from where the last copy or skip ended
    void SkipTo(size_t begin) { m_Read = begin; }
    void CopyBodyOf(const Tag& tag); // and skips the tags around it
    void Append(std::u16string_view text) { m_Text += text; }
    size_t Length() const { return m_Text.size(); }
    const std::u16string& Finish(); // with the rest of the input

    size_t PlaceOf(size_t inputPosition) const; // of one that was skipped: where the gap is

private:
    struct Piece {
        size_t m_From, m_To, m_Length;
    };
    std::u16string_view m_Input;
    size_t m_Read = 0;
    std::u16string m_Text;
    std::vector<Piece> m_Pieces; // the copied ones
};

} // namespace RichTextMarkup
