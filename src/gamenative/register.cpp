/*
 * Makes the plugin's data, its events, its window components and its widgets known to the engine,
 * and ties the end of the plugin and of the runtime to the engine's stop, so that no observer or
 * start outlives a run.
 */
#include "src/gamenative/register.h"

#include "engine/scene/engine.h"
#include "src/gamenative/orrinvale.h"
#include "src/gamenative/panel_event_params.h"
#include "src/gamenative/runtime/panel_components.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/widgets/hyperlink_text.h"
#include "src/gamenative/widgets/radar_map.h"
#include "src/gamenative/widgets/waterfall_scroll_view_helper.h"

void RegisterGameNative()
{
    DescribeQovaUserData();
    DescribePanelEventParams();
    DescribeOrrinvale();
    DescribePanelComponents();
    DescribeHyperlinkText();
    DescribeRadarMap();
    DescribeWaterfallScrollViewHelper();
    tessel::Engine::AtStop(Orrinvale::EndOfRun);
    tessel::Engine::AtStop(QOVAGameNative::EndOfRun);
}
