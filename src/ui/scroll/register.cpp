/*
 * Calls the Describe functions of the scroll views and their helpers, so that templates and
 * scripts can then use these types and their members by name.
 */
#include "src/ui/scroll/register.h"

#include "src/ui/scroll/grid/k4v_scroll_view.h"
#include "src/ui/scroll/list/swipe_snap_views.h"
#include "src/ui/scroll/pass_event_component.h"
#include "src/ui/scroll/scalable_scroll_rect.h"
#include "src/ui/scroll/tower_scroll_view.h"
#include "src/ui/scroll/ui_drag.h"

void RegisterUiScroll()
{
    DescribeListItem();
    DescribeItemPrefabConfData();
    DescribeDynamicScrollView();
    DescribeSwipeSnapViews();
    DescribeK4VScrollView();
    DescribeScalableScrollRect();
    DescribeTowerScrollView();
    DescribeUIDrag();
    DescribePassEventComponent();
}
