/*
 * Reveals a text by cutting its mesh. RefreshText sets idx back to zero and hands the text over,
 * OnFrame raises idx once stepTime has passed and marks the mesh, and ModifyMesh keeps that many
 * quads.
 */
#include "src/ui/text/effects/typewriter_text.h"

#include "engine/device/application.h"
#include "engine/scene/time.h"
#include "src/ui/text/ui_localization_text.h"

void TypewriterText::RefreshText(const std::u16string& content)
{
    tessel::Text* text = TextBeside(*this);
    if (!text)
        return;
    if (!content.empty()) {
        // Counts the units of the content as passed: 2 seconds for 8 units give 0.25 a step.
        if (FixedTime && Duration > 0)
            stepTime = Duration / float(content.size());
        idx = 0;
        typing = true;
        timer = 0;
        text->SetVerticesDirty(); // the same text again begins anew too
    }
    UILocalizationText::SetTextOf(*text, content);
}

void TypewriterText::OnFrame()
{
    if (!typing)
        return;
    timer += tessel::Time::Delta();
    if (timer < stepTime)
        return;
    timer = 0;
    ++idx;
    SetVerticesDirty();
}

void TypewriterText::ModifyMesh(tessel::VertexList& vh)
{
    if (!tessel::Application::IsPlaying())
        return;
    // The end is found here because the number of quads is known from the mesh, not from the
    // content.
    if (idx >= vh.QuadCount())
        typing = false;
    vh.KeepQuads(idx);
}

void DescribeTypewriterText()
{
    // A UIRichText with pictures is typed by its ShowCharCount instead.
    tessel::Describe<TypewriterText, AMeshEffect>("TypewriterText")
        .Data("FixedTime", &TypewriterText::FixedTime)
        .Data("Duration", &TypewriterText::Duration)
        .Data("stepTime", &TypewriterText::stepTime)
        .Method("RefreshText", &TypewriterText::RefreshText, tessel::Defaults(nullptr));
}
