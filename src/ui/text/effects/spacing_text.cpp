#include "src/ui/text/effects/spacing_text.h"

using namespace tessel;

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
    const int count = vh.QuadCount();
    if (!IsRunning() || count == 0)
        return;
    const Rect rect = RectOf(GetTransform()->Place());
    const float left = vh.Get(0).m_Position.x, right = vh.GetQuad(count - 1)[2].m_Position.x;
    const float gap = count > 1 ? (rect.width - (right - left)) / float(count - 1) : 0;
    for (int quad = 0; quad < count; ++quad)
        vh.MoveQuad(quad, {rect.x - left + gap * float(quad), 0});
}

void DescribeSpacingText()
{
    Describe<SpacingText, AMeshEffect>("SpacingText");
}
