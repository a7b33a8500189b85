// Selects the input field before it on its object anew after each click, and keeps caret and selection where the click
// put them.
#pragma once
#include "engine/ui/widgets/input_field.h"

class ClickSelectInputField : public tessel::EventTrigger {
public:
    void OnStart() override;
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;

private:
    tessel::Routine SelectAnew();
    tessel::Routine PutCaretBack();

    tessel::Ref<tessel::EventSystem> eventSystem;
    tessel::Ref<tessel::InputField> inputField;
    int32_t selectionFocusPosition = 0, selectionAnchorPosition = 0, caretPosition = 0; // at the last click
    int32_t caretWidth = 0;                                                             // at the start
};

void DescribeClickSelectInputField();
