#include "src/ui/text/register.h"

#include "src/ui/text/localized_image.h"
#include "src/ui/text/ui_localization_text.h"
#include "src/ui/text/ui_localized_tmp.h"

void RegisterUiText()
{
    DescribeUIFont();
    DescribeUILocalizationText();
    DescribeUILocalizedTMP();
    DescribeLocalizedImage();
}
