#include "src/boot/terminal_screen.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"
#include "engine/scene/time.h"
#include "engine/ui/text.h"

#include <algorithm>
#include <cstdio>

namespace {

std::u16string WithoutTags(const tessel::Text& text) // a box stands for each picture
{
    using Kind = tessel::MarkedText::Kind;
    const auto marked = tessel::MarkedText::Read(text.GetText(), {}, text.GetMarkup());
    std::u16string plain;
    for (size_t i = 0; i < marked.m_Units.size(); ++i)
        if (const Kind kind = marked.m_Units[i].m_Kind; kind != Kind::Hidden)
            plain += kind == Kind::Mark ? u'□' : text.GetText()[i];
    return plain;
}

} // namespace

void TerminalScreen::Update()
{
    constexpr double kPause = 0.25; // seconds between lines: sizes and speeds change in every frame
    const double now = tessel::Time::SinceStart();
    if (m_ShownAt >= 0 && now < m_ShownAt + kPause)
        return;
    std::string texts;
    for (tessel::SceneObject* root : tessel::Scenes::Roots())
        for (tessel::Text* text : root->AllInChildren<tessel::Text>())
            if (!text->GetText().empty())
                texts += (texts.empty() ? "" : "  ") + tessel::ToUtf8(WithoutTags(*text));
    std::ranges::replace(texts, '\n', ' ');
    if (texts == m_Shown)
        return;
    m_Shown = texts;
    m_ShownAt = now;
    std::printf("%6.1f s  %s\n", now, texts.c_str());
    std::fflush(stdout);
}
