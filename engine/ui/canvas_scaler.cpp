/*
 * Divides the canvas's pixel size by a scale and gives the canvas the quotient as its reference
 * size, once on being enabled and then whenever Rebuild is called with the Before stage.
 */
#include "engine/ui/canvas_scaler.h"

#include "engine/ui/canvas.h"

#include <algorithm>

namespace tessel {

float CanvasScaler::GetScaleFactor() const
{
    const auto* canvas = GetOwner()->Get<Canvas>();
    // Negated, so that a NaN size is turned down along with zero and negative ones.
    if (!canvas || !(m_ReferenceSize.x > 0 && m_ReferenceSize.y > 0))
        return 1;
    // 1920 x 1080 pixels over a reference size of 960 x 1080 give scales 2 and 1: Larger makes the
    // canvas 960 x 540 units, Smaller 1920 x 1080.
    const Vec2 scales = canvas->GetPixelRect().Size() / m_ReferenceSize;
    switch (m_Match) {
    case ScreenMatch::Larger:
        return std::max(scales.x, scales.y);
    case ScreenMatch::Width:
        return scales.x;
    case ScreenMatch::Height:
        return scales.y;
    default:
        return std::min(scales.x, scales.y);
    }
}

void CanvasScaler::OnEnable()
{
    LayoutQueue::Keep(this);
    Rebuild(LayoutStage::Before);
}

void CanvasScaler::Rebuild(LayoutStage stage)
{
    auto* canvas = stage == LayoutStage::Before ? GetOwner()->Get<Canvas>() : nullptr;
    // A canvas without width or height can give scale 0; it then keeps its reference size.
    if (const float scale = canvas ? GetScaleFactor() : 0; scale > 0)
        canvas->SetReferenceSize(canvas->GetPixelRect().Size() / scale);
}

void DescribeCanvasScaler()
{
    Describe<ScreenMatch>("ScreenMatch")
        .Constant("Smaller", ScreenMatch::Smaller)
        .Constant("Larger", ScreenMatch::Larger)
        .Constant("Width", ScreenMatch::Width)
        .Constant("Height", ScreenMatch::Height);
    Describe<CanvasScaler, Component>("CanvasScaler")
        .Stored("ReferenceSize", &CanvasScaler::GetReferenceSize, &CanvasScaler::SetReferenceSize)
        .Stored("Match", &CanvasScaler::GetMatch, &CanvasScaler::SetMatch)
        .Property("ScaleFactor", &CanvasScaler::GetScaleFactor);
}

} // namespace tessel
