// What Unicode says of the letters of a text: their room, and where a line may end. Positions count UTF-16 units.
#pragma once
#include <cstddef>
#include <string_view>
#include <vector>

namespace tessel {

bool IsSecondHalf(std::u16string_view text, size_t at); // of a pair of surrogates
// What stands there joins what is before it: half a pair, an accent, the rest of an emoji. Main thread.
bool IsInsideLetter(std::u16string_view text, size_t at);
char32_t LetterAt(std::u16string_view text, size_t at); // 0 at such a half

// None: it joins the letter before it, as accents do, or is not seen. Wide: Chinese, Japanese, Korean, emoji.
enum class LetterRoom { None, Half, Wide };
LetterRoom RoomOf(char32_t letter);

// Where a line may begin, but for the text's start: behind blanks and hyphens, between Chinese signs, not inside a
// word. Main thread.
std::vector<size_t> FindLineBreaks(std::u16string_view text);

} // namespace tessel
