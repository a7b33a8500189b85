#include "src/ui/scroll/register.h"

#include "src/ui/scroll/ui_dynamic_scroll_view.h"

void RegisterUiScroll()
{
    DescribeDynamicScrollView();
}
