// Empties the placeholder of the input field on its object, for good, when the field is selected.
#pragma once
#include "engine/ui/widgets/input_field.h"

class ClearPlaceholderOnFocus : public tessel::Component, public tessel::IPointerHandler {
public:
    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Select); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData&) override;

private:
    tessel::Ref<tessel::Text> mPlaceHolder;
};

void DescribeClearPlaceholderOnFocus();
