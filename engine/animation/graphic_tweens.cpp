// The tweens of graphics and texts.
#include "engine/animation/tween.h"
#include "engine/ui/text.h"

namespace tessel {

namespace {

// Where a text may be cut: at its begin and behind each character, never inside a tag or a pair.
std::vector<size_t> CutsOf(std::u16string_view text)
{
    std::vector<size_t> cuts{0};
    for (size_t i = 0; i < text.size(); ++i) {
        // A '<' opens a tag only if a '>' comes before the next '<'; otherwise it counts as a
        // character.
        const size_t close = text[i] == '<' ? text.find_first_of(u"<>", i + 1) : text.npos;
        // For a tag the index jumps to its '>' without a cut, so "<b>x" is cut at 0 and 4. The
        // first half of a surrogate pair gets no cut either; the one behind its second half serves
        // both.
        if (close != text.npos && text[close] == '>')
            i = close;
        else if ((text[i] & 0xFC00) != 0xD800)
            cuts.push_back(i + 1);
    }
    return cuts;
}

} // namespace

std::shared_ptr<Tween> Tween::TextOf(Text* text, std::u16string end, float seconds)
{
    const std::u16string start = text->GetSourceText();
    return Of(text, 0, 1, seconds, [text, start, end, old = CutsOf(start), cuts = CutsOf(end)](float part) {
        // The number of new characters shown. With four of them and a part of 0.5 it is two,
        // followed by the old text from its third character on. The cuts hold at least the 0, so
        // the subtraction can't wrap.
        const auto written = size_t(part * float(cuts.size() - 1));
        const std::u16string rest = written + 1 < old.size() ? start.substr(old[written]) : u"";
        // The end is set whole, because a closing tag behind the last character lies beyond the
        // last cut.
        text->SetText(part >= 1 ? end : end.substr(0, cuts[written]) + rest);
    });
}

std::shared_ptr<Tween> Tween::ColorOf(Graphic* graphic, Color end, float seconds)
{
    return Of(graphic, 0, 1, seconds, [graphic, start = graphic->GetTint(), end](float part) {
        graphic->SetTint(part >= 1 ? end : Lerp(start, end, part));
    });
}

std::shared_ptr<Tween> Tween::BlendColorOf(Graphic* graphic, Color end, float seconds)
{
    return Of(graphic, 0, 1, seconds, [graphic, start = graphic->GetTint(), end, done = 0.0f](float part) mutable {
        // Adds only the share since the last call to the tint as it is now, so several such tweens
        // and other changes add up instead of overwriting each other. Going from part 0.25 to 0.5
        // adds a quarter of the difference.
        const float step = part - std::exchange(done, part);
        const Color now = graphic->GetTint();
        graphic->SetTint({now.r + (end.r - start.r) * step, now.g + (end.g - start.g) * step,
                          now.b + (end.b - start.b) * step, now.a + (end.a - start.a) * step});
    });
}

std::shared_ptr<Tween> Tween::FadeOf(Graphic* graphic, float end, float seconds)
{
    // Runs over the alpha itself. The other channels are read anew on each call, so they may
    // change meanwhile.
    return Of(graphic, graphic->GetTint().a, end, seconds, [graphic](float alpha) {
        const Color now = graphic->GetTint();
        graphic->SetTint({now.r, now.g, now.b, alpha});
    });
}

} // namespace tessel
