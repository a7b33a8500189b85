#include "src/ui/text/effects/spacing_text.h"

using namespace tessel;

namespace {
constexpr float kLeastBlank = 2; // letters that jitter move apart by less
}

void SpacingText::OnEnable()
{
    if (Text* text = TextBeside(*this)) {
        text->SetWrap(false);
        text->SetTruncate(true);
    }
    AMeshEffect::OnEnable();
}

void SpacingText::ModifyMesh(VertexList& vh)
{
    if (!IsRunning() || vh.QuadCount() == 0)
        return;
    std::vector<int> letters{0}; // of each quad: an accent lies over its letter, and goes with it
    for (int quad = 1; quad < vh.QuadCount(); ++quad) {
        const float x = vh.Get(4 * quad).m_Position.x, gap = x - vh.Get(4 * quad - 3).m_Position.x;
        // A blank counts, too, but has no quad.
        letters.push_back(letters.back() + (x != vh.Get(4 * quad - 4).m_Position.x) + (gap >= kLeastBlank));
    }
    const Rect rect = RectOf(GetTransform()->Place());
    const float left = vh.Get(0).m_Position.x, right = vh.GetQuad(vh.QuadCount() - 1)[2].m_Position.x;
    const float gap = letters.back() > 0 ? (rect.width - (right - left)) / float(letters.back()) : 0;
    for (int quad = 0; quad < vh.QuadCount(); ++quad)
        vh.MoveQuad(quad, {rect.x - left + gap * float(letters[size_t(quad)]), 0});
}

void DescribeSpacingText()
{
    Describe<SpacingText, AMeshEffect>("SpacingText");
}
