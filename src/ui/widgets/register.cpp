#include "src/ui/widgets/register.h"

#include "src/ui/widgets/ui_input_field_validator_tmp.h"
#include "src/ui/widgets/ui_select_item.h"

void RegisterUiWidgets()
{
    DescribeSelectItem();
    DescribeInputFieldValidator();
}
