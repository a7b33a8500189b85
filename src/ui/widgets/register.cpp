/*
 * Makes the UI widgets known to the engine under the names that scenes and scripts use. One call
 * runs the describe functions of the widgets in turn, and these register the types with their
 * bases and members. UIEffect is the exception and is described right here.
 */
#include "src/ui/widgets/register.h"

#include "src/ui/widgets/graphics/ui_circle_mask.h"
#include "src/ui/widgets/graphics/ui_circle_mask_loader.h"
#include "src/ui/widgets/graphics/ui_effect.h"
#include "src/ui/widgets/graphics/ui_material_property.h"
#include "src/ui/widgets/graphics/ui_mesh.h"
#include "src/ui/widgets/graphics/ui_raw_image.h"
#include "src/ui/widgets/input/clear_placeholder_on_focus.h"
#include "src/ui/widgets/input/click_select_input_field.h"
#include "src/ui/widgets/input/emoji_filtered_input_field.h"
#include "src/ui/widgets/input/polygon_image_collider.h"
#include "src/ui/widgets/input/ui_input_field_validator_tmp.h"
#include "src/ui/widgets/input/ui_rotater.h"
#include "src/ui/widgets/selection/k4v_toggle.h"
#include "src/ui/widgets/selection/smelt_dropdown.h"
#include "src/ui/widgets/selection/ui_select_item.h"
#include "src/ui/widgets/selection/ui_select_one_comp.h"
#include "src/ui/widgets/selection/ui_style_state_item.h"
#include "src/ui/widgets/ui_select_object_path.h"

void RegisterUiWidgets()
{
    DescribeCircleMask();
    DescribeCircleMaskLoader();
    DescribeUIMaterialProperty();
    DescribeUIMesh();
    DescribeUIRawImage();
    DescribeClearPlaceholderOnFocus();
    DescribeClickSelectInputField();
    DescribeEmojiFilteredInputField();
    DescribePolygonImageCollider();
    DescribeInputFieldValidator();
    DescribeRotater();
    DescribeK4VToggle();
    DescribeSmeltDropdown();
    // Registers the State enum too, so that scripts can write UISelectItem.State.disable.
    DescribeSelectItem();
    DescribeSelectOneComp();
    // One call for the style structs, the base UIStyleStateItem and UISelectItemState.
    DescribeStyleStateItems();
    DescribeSelectObjectPath();
    // Name and base alone, with no members for scripts.
    tessel::Describe<UIEffect, tessel::Component>("UIEffect");
}
