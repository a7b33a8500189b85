/*
 * Describes the types of the interface's texts, with their effects, links and images, to the
 * engine in one call, so that templates and scripts can use them by name. The engine's own types
 * come first: LocalizedImage, for one, names tessel::Image as its base.
 */
#include "src/ui/text/register.h"

#include "src/ui/text/effects/animation_text.h"
#include "src/ui/text/effects/art_font.h"
#include "src/ui/text/effects/extend_text.h"
#include "src/ui/text/effects/revolving_text.h"
#include "src/ui/text/effects/rolling_text.h"
#include "src/ui/text/effects/scroll_fade_image.h"
#include "src/ui/text/effects/spacing_text.h"
#include "src/ui/text/effects/typewriter_text.h"
#include "src/ui/text/effects/ui_no_break_space.h"
#include "src/ui/text/effects/ui_text_width_limit.h"
#include "src/ui/text/localized_image.h"
#include "src/ui/text/rich/ui_rich_text.h"
#include "src/ui/text/ui_link_selector_tmp.h"
#include "src/ui/text/ui_localized_tmp.h"

void RegisterUiText()
{
    DescribeUIFont();
    DescribeUILocalizationText();
    DescribeUILocalizedTMP();
    DescribeUILinkSelectorTMP();
    DescribeLocalizedImage();
    DescribeUIRichText();
    // Comes before the effects that name AMeshEffect as their base, such as TypewriterText.
    DescribeAMeshEffect();
    DescribeScrollFadeImage();
    DescribeRollingText();
    DescribeTypewriterText();
    DescribeRevolvingTexts();
    DescribeArtFont();
    DescribeAnimationText();
    DescribeSpacingText();
    DescribeUINoBreakSpace();
    DescribeUITextWidthLimit();
    DescribeExtendText();
}
