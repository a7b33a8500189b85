/*
 * Names the fields of the panel events for the engine's type descriptions, which turn the scripts'
 * JSON into these structs and back. The names are the keys in that JSON, so renaming one here cuts
 * it off from the scripts.
 */
#include "src/gamenative/panel_event_params.h"

#include "engine/core/type.h"

void DescribePanelEventParams()
{
    using tessel::Describe;
    Describe<GNPanelReadyEventExtraParam>("GNPanelReadyEventExtraParam")
        .Data("asset_version", &GNPanelReadyEventExtraParam::asset_version)
        .Data("is_cdn_asset", &GNPanelReadyEventExtraParam::is_cdn_asset);
    Describe<GNPanelReadyEventParam>("GNPanelReadyEventParam")
        .Data("module", &GNPanelReadyEventParam::module)
        .Data("isPopPanel", &GNPanelReadyEventParam::isPopPanel)
        .Data("extraParams", &GNPanelReadyEventParam::extraParams);
    Describe<GNPanelCreatedEventExtraParam>("GNPanelCreatedEventExtraParam")
        .Data("panel_name", &GNPanelCreatedEventExtraParam::panel_name);
    // GNPanelCloseEventExtraParam is an alias of the created event's extra struct, so the
    // description above serves both.
    Describe<GNPanelCreatedEventParam>("GNPanelCreatedEventParam")
        .Data("module", &GNPanelCreatedEventParam::module)
        .Data("extraParams", &GNPanelCreatedEventParam::extraParams);
    Describe<GNPanelCloseEventParam>("GNPanelCloseEventParam")
        .Data("module", &GNPanelCloseEventParam::module)
        .Data("isPopPanel", &GNPanelCloseEventParam::isPopPanel)
        .Data("isInsertPanel", &GNPanelCloseEventParam::isInsertPanel)
        .Data("extraParams", &GNPanelCloseEventParam::extraParams);
}
