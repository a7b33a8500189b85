/*
 * Prints what a player would read or hear, with the time in front. Update compares the texts drawn
 * now with those of its last look and prints the new ones on one line; masked texts are left out
 * and markup is removed first. Sounds take another path, through a listener on the media log, and
 * share just the printing.
 */
#include "src/boot/terminal_screen.h"

#include "engine/audio/media_log.h"
#include "engine/scene/time.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/mask.h"
#include "engine/ui/text.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace {

std::u16string WithoutTags(const tessel::Text& text) // a box stands for each picture
{
    using Kind = tessel::MarkedText::Kind;
    const std::u16string& shown = text.GetShownText();
    const auto marked = tessel::MarkedText::Read(shown, {}, text.GetMarkup());
    std::u16string plain;
    for (size_t i = 0; i < marked.m_Units.size(); ++i)
        if (const Kind kind = marked.m_Units[i].m_Kind; kind != Kind::Hidden)
            plain += kind == Kind::Mark ? u'□' : shown[i];
    return plain;
}

// The centre decides, against the nearest mask above: a text from (0, 0) with the size 100 × 20
// counts as seen while the mask's rectangle contains (50, 10).
bool IsCutAway(const tessel::DrawnGraphic& drawn) // by a mask
{
    const tessel::Rect rect = tessel::ScreenRect(drawn.m_Place, drawn.m_Camera);
    auto* mask = drawn.m_Graphic->GetOwner()->GetInParents<tessel::Mask>();
    return mask && !tessel::ScreenRect(mask->GetTransform()->Place(), drawn.m_Camera)
                        .Contains(tessel::Vec2(rect.x, rect.y) + rect.Size() / 2.0f);
}

std::vector<std::u16string> TextsOnScreen()
{
    std::vector<std::u16string> texts;
    for (const tessel::DrawnGraphic& drawn : tessel::DrawnGraphics())
        if (const auto* text = dynamic_cast<tessel::Text*>(drawn.m_Graphic); text && !IsCutAway(drawn))
            texts.push_back(WithoutTags(*text));
    return texts;
}

// A line of 111 units becomes its first 109 and the ellipsis, 110 in all.
std::string Shortened(std::u16string line)
{
    constexpr size_t kLongest = 110; // units
    std::ranges::replace(line, u'\n', u' ');
    return tessel::ToUtf8(line.size() > kLongest ? line.substr(0, kLongest - 1) + u"…" : line);
}

void Tell(const std::string& line)
{
    std::printf("%6.1f s  %s\n", tessel::Time::SinceStart(), line.c_str());
    std::fflush(stdout);
}

} // namespace

// A name waits in the set from its start until its first audible record, or any record for a
// movie, and is then erased, so later changes of volume print nothing.
void TerminalScreen::TellSounds()
{
    // Music begins in silence and fades in, and a muted movie is still seen.
    tessel::MediaLog::s_OnRecord.Add([untold = std::set<std::string>()](const tessel::MediaRecord& record) mutable {
        if (record.m_Kind == tessel::MediaRecord::Start)
            untold.insert(record.m_Name);
        const bool isHeard = record.m_Volume > 0, isMovie = record.m_Name.ends_with(".usme");
        if (record.m_Kind == tessel::MediaRecord::Stop || !(isHeard || isMovie) || !untold.erase(record.m_Name))
            return;
        const std::string name = record.m_Name.substr(record.m_Name.rfind('@') + 1); // in front, a file has its digest
        Tell("♪ " + name + (isHeard ? "" : ", muted"));
    });
}

void TerminalScreen::Update()
{
    constexpr double kPause = 0.25; // seconds between lines: sizes and speeds change in every frame
    const double now = tessel::Time::SinceStart();
    if (m_ShownAt >= 0 && now < m_ShownAt + kPause)
        return;
    // The memory is replaced even if nothing is new, so a text that goes away and returns is told
    // again. The pause counts from the last printed line: after one at 10.0 the next look is at
    // 10.25.
    const auto before = std::exchange(m_Shown, TextsOnScreen());
    std::u16string line;
    for (const std::u16string& text : m_Shown)
        if (!text.empty() && std::ranges::find(before, text) == before.end())
            line += (line.empty() ? u"" : u"  ") + text;
    if (line.empty())
        return;
    m_ShownAt = now;
    Tell(Shortened(line));
}
