// For tests and measurements: the patterns that the scans stand for, and markup as a hostile player would write it.
#pragma once
#include "engine/data/pattern.h"

#include <random>

// Each instance compiles its patterns anew, so keep one for many texts.
struct ReferencePatterns {
    static tessel::Pattern Of(std::u16string_view text)
    {
        return tessel::Pattern::Compile(text, tessel::Pattern::SingleLine).value();
    }
    // For "<sprite=coin size=32 />" the groups are "coin", " size=32" and "32"; without a size the
    // last two stay unmatched.
    tessel::Pattern s_InputImageRegex = Of(uR"(<sprite=(.+?)( size=(\d*\.?\d+%?))? />)");
    // A number needs a digit at its end: "30", ".5" and "50%" match, "1." does not.
    tessel::Pattern s_ImageRegex = Of(uR"(<quad material=(\d*\.?\d+%?) size=(\d*\.?\d+%?) width=(\d*\.?\d+%?) />)");
    // The address ends at a blank or ">", and the text at the first closing tag, so links do not
    // nest.
    tessel::Pattern s_HrefRegex = Of(uR"(<a href=([^>\n\s]+)>(.*?)(</a>))");
    tessel::Pattern s_AnimationRegex = Of(uR"(<anim type=(.*?)>(.*?)(</anim>))");
    // Matches opening and closing tags alike, but hexadecimal colours alone: "<color=red>" is left
    // out.
    tessel::Pattern s_ColorRegex = Of(uR"(</?color=?#?[A-Fa-f0-9]*>)");
    tessel::Pattern s_SizeRegex = Of(uR"(</?size=?\d*>)");
};

// Unclosed, crossed and hand-written tags, in pieces and whole.
inline std::u16string RandomMarkup(std::mt19937& random)
{
    // clang-format off
    static constexpr const char16_t* kPieces[] = {
        u"<sprite=", u"<sprite=coin />", u"<sprite=coin size=", u" size=", u" />", u" />", u"1", u"30", u".", u".5", u"%",
        u"<a href=", u"<a href=x>", u"</a>", u"</a>", u"<anim type=", u"<anim type=Wave>", u"<anim type=1>", u"</anim>",
        u"<quad material=", u"<quad material=1 size=", u" width=1 />", u"<quad material=1 size=20 width=1 />",
        u"<color=#FF0000>", u"<color", u"</color>", u"<size=", u"<size=0>", u"</size>", u"<b>", u"<link=a>", u"<", u">",
        u"=", u"#", u"/", u" ", u"\n", u"\r", u"\t", u"\u3000", u"\u00A0", u"word", u"数", u"\U0001F600", u"\xD83D",
        u"99999999999999999999999999999999999999999", u".0000000000000000000000000000000000000000001"};
    // clang-format on
    std::u16string text;
    // Takes 0 to 29 pieces, so the text may be empty. The remainder of the generator's own numbers
    // is used, which keeps a seed's text the same on every platform.
    for (size_t count = random() % 30; count > 0; --count)
        text += kPieces[random() % std::size(kPieces)];
    return text;
}
