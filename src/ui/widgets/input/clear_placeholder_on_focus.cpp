/*
 * On selection, looks up the text of the field's placeholder, keeps it once found, and empties it;
 * without a field or placeholder nothing happens.
 */
#include "src/ui/widgets/input/clear_placeholder_on_focus.h"

void ClearPlaceholderOnFocus::OnPointer(tessel::PointerKind, const tessel::PointerData&)
{
    if (auto* field = GetOwner()->Get<tessel::InputField>(); !mPlaceHolder && field && field->GetPlaceholder())
        mPlaceHolder = field->GetPlaceholder()->GetOwner()->Get<tessel::Text>();
    if (mPlaceHolder)
        mPlaceHolder->SetText(u"");
}

void DescribeClearPlaceholderOnFocus()
{
    tessel::Describe<ClearPlaceholderOnFocus, tessel::Component>("ClearPlaceholderOnFocus");
}
